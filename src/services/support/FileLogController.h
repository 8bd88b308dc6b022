#pragma once

#include "core/collections/BXList.h"
#include "engine/routine/Routine.h"
#include "logging/LoggerFile.h"

/// Writes what the game logs into a file, which the next run gives to the support service.
class FileLogController : public base::Object {
public:
    static constexpr const char* LogPrefix = "client_log_";

    /// Where no file can be written, the game plays on without it.
    void Init(bool writeAsync);
    void DeInit();

    /// Sends the logs of earlier runs. Each is deleted when the service has it.
    static void CheckForOldLogs();

private:
    /// One after the other: together they could take much memory.
    static engine::Routine<> ProcessOldFileLogs(BXList<std::string> paths);
    static void LogError(const std::string& message);

    base::Ref<BX::Core::LoggerFile> m_fileLogger; // while the file is open
};
