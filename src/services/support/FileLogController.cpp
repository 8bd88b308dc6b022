/*
 * Writes engine messages to a log file and uploads the files that earlier runs left behind. Init
 * opens the file and subscribes it to the engine's log, and DeInit undoes both. CheckForOldLogs is
 * independent of the instance: it lists the files and starts a routine that sends them one after
 * another.
 */
#include "services/support/FileLogController.h"

#include "app/crashes/ZRCrashReporter.h"
#include "app/singletons/RoutineRunner.h"
#include "base/File.h"
#include "base/Limits.h"
#include "engine/device/Folders.h"
#include "logging/FileUtils.h"
#include "logging/Logger.h"
#include "services/support/HTTPUtils.h"

using BX::Core::Logger;
using BX::Core::LoggerFile;
using BX::Core::LogType;
using BX::Core::Utils::FileUtils;
using engine::IEngineLog;

void FileLogController::Init(bool writeAsync) {
    using enum LoggerFile::Mode;
    try {
        // The file is created in ZRCrashReporter's LogsFolder. LoggerFile replaces "?DATE?" with the time.
        m_fileLogger = base::Make<LoggerFile>(
            FileUtils::CreateLogfilePath(engine::Folders::PersistentData, std::string(LogPrefix) + "?DATE?"),
            writeAsync ? FlushImmediate | UseSyncContext : FlushImmediate);
    } catch (...) {
        return LogError("There is no log file. Exception: " + base::ErrorText(std::current_exception()));
    }
    // The file starts with what the crash reporter has collected so far.
    m_fileLogger->Log(LogType::Info, "", ZRCrashReporter::Instance().CrashLog());
    // Subscribed after the crash log is written, so that new messages follow it in the file.
    IEngineLog::EventMessageReceived += OwningMethod<&LoggerFile::LogEngineMessage>(m_fileLogger);
}

void FileLogController::DeInit() {
    // Makes a second call, or a call after a failed Init, harmless.
    if (!m_fileLogger) return;
    // Unsubscribes before Dispose, so that no message reaches a closed logger.
    IEngineLog::EventMessageReceived -= OwningMethod<&LoggerFile::LogEngineMessage>(m_fileLogger);
    std::exchange(m_fileLogger, nullptr)->Dispose();
}

void FileLogController::CheckForOldLogs() {
    try {
        // Matches by prefix alone, so the file of the current run would be included if Init had
        // already created it. Call this before Init.
        auto paths = FileUtils::GetFiles(ZRCrashReporter::Instance().LogsFolder(), std::string(LogPrefix) + "*");
        if (!paths.empty())
            BX::Core::Engine::RoutineRunner::Instance().StartRoutine(ProcessOldFileLogs(std::move(paths)));
    } catch (...) {
        LogError("Can't process log files. Exception: " + base::ErrorText(std::current_exception()));
    }
}

/// Returns a note instead of the log if the file is too large.
static std::string ReadLog(const std::string& path) {
    // The size is checked before reading, so a huge file never gets into memory. Its note is sent
    // in place of the log, and the file is then deleted like any other.
    const uint64_t size = std::filesystem::file_size(path);
    if (size <= base::Limits::Log) return base::ReadTextFile(path);
    return base::Format("Log file '{0}' is huge ({1} bytes)! Ignored...", path, size);
}

engine::Routine<> FileLogController::ProcessOldFileLogs(BXList<std::string> paths) {
    for (const std::string& path : paths) {
        std::string log;
        try {
            log = ReadLog(path);
        } catch (...) { // the next run tries again
            continue;
        }
        if (log.empty()) continue;
        // Two levels: the optional is empty while the upload is running, and then holds a null
        // pointer for success or the exception. It is shared because the callback keeps its own
        // reference.
        const auto error = std::make_shared<std::optional<std::exception_ptr>>(); // nullopt until completion
        HTTPUtils::SendLogToServerAsync("FileLog", log,
                                        [error](const auto& failure, const auto&) { *error = failure; });
        co_await engine::Until([error] { return error->has_value(); });
        std::error_code removeError;
        // The file stays after a failure, so a later run can send it again.
        if (**error)
            LogError("Can't send log file " + path + ". Exception: " + base::ErrorText(**error));
        else if (!std::filesystem::remove(path, removeError))
            LogError("Can't delete log file " + path + ". Exception: " + removeError.message());
    }
}

void FileLogController::LogError(const std::string& message) { Logger::LogError("FileLogController: " + message); }
