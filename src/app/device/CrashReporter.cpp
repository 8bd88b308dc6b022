/*
 * Listens to the engine's log, gathers entries in memory and, at the first exception, writes them
 * to a file and quits the program. SaveClientCrashLog also goes through Collect and
 * SaveCrashReport, but doesn't quit. Those two don't lock: their callers hold m_locker, which
 * guards m_crashLog and m_needQuit.
 */
#include "app/device/CrashReporter.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/File.h"
#include "core/utils/Singleton.h"
#include "engine/app/Application.h"
#include "engine/app/MainThread.h"
#include "engine/device/Folders.h"
#include "logging/Debug.h"
#include "logging/FileUtils.h"

namespace BX::Analytics::Client {

using BX::Core::Utils::FileUtils;
using engine::IEngineLog;
using engine::LogType;

DESCRIBE(CrashReporter, Base<engine::Component>, m_collectFullLog, m_autoCheckForNewCrashLogs)

void CrashReporter::Init() {
    SingletonSceneObject::Init();
    m_crashFolder = engine::Folders::PersistentData / "Crashes";
    std::error_code ignored; // a folder that can't be made shows when a report is written
    std::filesystem::create_directories(m_crashFolder, ignored);
    // Comes after the folder is set, because an exception logged from now on makes OnLog write a
    // report there.
    IEngineLog::EventMessageReceived += KeptMethod<&CrashReporter::OnLog>(base::Ref(this));
    if (m_autoCheckForNewCrashLogs) CheckForNewCrashLogs();
}

void CrashReporter::OnDestroyed() {
    IEngineLog::EventMessageReceived -= KeptMethod<&CrashReporter::OnLog>(base::Ref(this));
    SingletonSceneObject::OnDestroyed();
}

std::string CrashReporter::CurrentTime() { return base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss fff"); }

void CrashReporter::OnLog(const std::string& message, const std::string& stackTrace, LogType type) {
    const auto lock = m_locker.Lock();
    // Messages after the fatal one are dropped, so that OnLog writes one report at most.
    if (m_needQuit) return;
    m_needQuit = type == LogType::Exception;
    if (m_collectFullLog || m_needQuit) Collect(message, stackTrace, type);
    if (!m_needQuit) return;
    SaveCrashReport();
    ApplicationQuit();
}

void CrashReporter::SaveClientCrashLog(const std::string& log) {
    const auto lock = m_locker.Lock();
    Collect(log, base::StackTrace::Capture().ToString(), LogType::Error);
    SaveCrashReport();
}

void CrashReporter::Collect(const std::string& message, const std::string& stackTrace, LogType type) {
    const size_t limit = m_maximumLengthLog;
    // Cuts whole lines from the front. With a limit of 100 and a size of 130 the search starts at
    // index 29; a line end at 40 removes 41 bytes and leaves 89. If no line end follows,
    // everything goes. The new entry is added afterwards, so the log may exceed the limit by that
    // entry.
    if (m_crashLog.size() > limit) {
        const size_t lineEnd = m_crashLog.find('\n', m_crashLog.size() - limit - 1);
        m_crashLog.erase(0, lineEnd == std::string::npos ? lineEnd : lineEnd + 1);
    }
    const base::DateTime now = base::Clock::Device().UtcNow();
    m_crashLog += base::Format("Log:\n{0} at {1}\n{2}\n{3}\n{4}\n\n", type, now, message, stackTrace, Separator);
}

void CrashReporter::SaveCrashReport() {
    try {
        // A copy, so that the device information doesn't end up in the log of later reports.
        std::string report = m_crashLog;
        AppendExtraInformation(report);
        const std::string name = std::string(CrashPrefix) + "_" + CurrentTime();
        base::WriteFile(FileUtils::GeneratePath(m_crashFolder, name, ".log", 1000), base::AsBytes(report));
    } catch (...) {
        // Nothing is rethrown, so OnLog still reaches ApplicationQuit when the report can't be
        // written.
        Debug::LogError("Failed on saving error log: " + base::ErrorText(std::current_exception()));
    }
}

void CrashReporter::ApplicationQuit() {
    if (engine::MainThread::IsCurrent())
        engine::Application::Quit();
    else
        engine::MainThread::HandOver(&engine::Application::Quit);
}

/// A report that can't be read or sent stays, and holds up no other.
void CrashReporter::CheckForNewCrashLogs() {
    const auto sender = BX::Core::SingletonManual<ICrashReportSender>::Instance();
    if (!sender || !sender->IsConnected()) return;
    for (const std::string& path : FileUtils::GetFiles(m_crashFolder, std::string(CrashPrefix) + "*.log")) {
        try {
            sender->Send(path, base::ReadTextFile(path));
            // Must follow Send: if that throws, the deletion is skipped and a later check tries
            // again.
            std::filesystem::remove(path);
        } catch (...) {
            Debug::LogError("Error while trying to send crash log.\n" + base::ErrorText(std::current_exception()));
        }
    }
}

}
