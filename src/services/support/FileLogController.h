#pragma once

#include "core/collections/BXList.h"
#include "engine/routine/Routine.h"
#include "logging/LoggerFile.h"

/// Writes the game's log to a file, which the next run sends to the support service.
class FileLogController : public base::Object {
public:
    static constexpr const char* LogPrefix = "client_log_";

    /// If no file can be created, the game continues without one.
    void Init(bool writeAsync);
    void DeInit();

    /// Sends the logs of earlier runs. Each file is deleted after it was sent.
    static void CheckForOldLogs();

private:
    /// Sends the files one at a time, because together they could need a lot of memory.
    static engine::Routine<> ProcessOldFileLogs(BXList<std::string> paths);
    static void LogError(const std::string& message);

    base::Ref<BX::Core::LoggerFile> m_fileLogger; // null while the file is closed
};
