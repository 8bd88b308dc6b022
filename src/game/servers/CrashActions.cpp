/*
 * Sends crash reports to the log and manages extra log files. EnableFileLogs connects a filtered
 * logger to Logger::EventLog and stores it under its file name, and Close disconnects and disposes
 * of all of them; both hold m_lock meanwhile. LogsFolder must be set before a file is opened, or
 * OpenFile throws.
 */
#include "game/servers/CrashActions.h"

#include "base/Clock.h"
#include "logging/AotLog.h"
#include "logging/FileUtils.h"
#include "logging/FilteredLogger.h"
#include "logging/LoggerFile.h"

namespace ZR_Core {

using Aldermoor::Logging::AotLog;
using BX::Core::FilteredLogger;
using BX::Core::Logger;
using BX::Core::LoggerFile;

std::string CrashReporter::CurrentUniversalTime() {
    // Dots separate the parts of the time because Windows doesn't allow colons in file names.
    return base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss fff");
}

void CrashReporter::SaveCrashLog(const std::string& msg) { AotLog::Error("Crash report: {Msg}", msg); }

bool CrashReporter::SaveClientCrashLog(int32_t accountID, const std::string& msg) {
    AotLog::Error("Crash report (accountId: {AccountId}): {Msg}", accountID, msg);
    return true;
}

static base::Ref<LoggerFile> OpenFile(const std::string& fileName) {
    if (CrashReporter::LogsFolder.empty()) throw base::Exception("Please init CrashReporter.LogsFolder before");
    const std::string name = fileName + "_" + CrashReporter::CurrentUniversalTime();
    const std::string path = BX::Core::Utils::FileUtils::GeneratePath(CrashReporter::LogsFolder, name, ".txt",
                                                                      CrashReporter::MaxSameFileNameCrashLogCount);
    return base::Make<LoggerFile>(path, LoggerFile::Mode::UseSyncContext | LoggerFile::Mode::FlushImmediate);
}

void CrashActions::EnableFileLogs(const std::string& fileName, LogType stackTrace, LogType enabledLogTypes,
                                  const std::vector<Layer>& layers) {
    CrashActions& self = Instance();
    const auto lock = self.m_lock.Lock();
    // The key is the name without the time, so a second call with other filters changes nothing
    // until the logs are closed.
    if (self.m_filteredLoggers.ContainsKey(fileName)) return;
    const auto filter = base::Make<BX::Core::DefaultLogFilter>();
    filter->EnabledLogTypes = enabledLogTypes;
    for (const Layer& layer : layers) filter->EnableLayer(layer.Name, layer.EnabledLogTypes);
    // Opened before anything is registered, so an exception here leaves neither a subscription nor
    // an entry behind.
    const auto file = OpenFile(fileName);
    file->EnableStackTrace = stackTrace;
    const auto logger = base::Make<FilteredLogger>(filter, base::Ref<BX::Core::ILogger>(file));
    Logger::EventLog += OwningMethod<&FilteredLogger::Log>(logger);
    self.m_filteredLoggers.Add(fileName, logger);
}

void CrashActions::CloseFileLogs() { Instance().Close(); }

void CrashActions::Close() {
    const auto lock = m_lock.Lock();
    for (const auto& [name, logger] : m_filteredLoggers) {
        // Unsubscribing comes first, so that no further entries, such as the error below, go to a
        // logger that is being disposed of.
        Logger::EventLog -= OwningMethod<&FilteredLogger::Log>(logger);
        // A logger that fails to close must not keep the remaining ones open.
        try {
            logger->Dispose();
        } catch (...) {
            Logger::LogError("Exception while logger.Flush: " + base::ErrorText(std::current_exception()));
        }
    }
    m_filteredLoggers.Clear();
}

}
