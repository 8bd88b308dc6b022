#pragma once

#include "core/collections/BXDictionary.h"
#include "core/threading/DdMonitor.h"
#include "core/utils/Singleton.h"
#include "logging/Logger.h"

#include <vector>

namespace BX::Core {
class FilteredLogger;
}

namespace ZR_Core {

using BX::Core::LogType;

/// Holds the folders for the crash reports and logs of this process, and writes crash reports to the log.
struct CrashReporter {
    static constexpr int32_t MaxSameFileNameCrashLogCount = 1000; ///< used for log files

    // Set once at start-up.
    static inline std::string CrashLogsFolder; ///< not used by this class, whose reports go to the log
    static inline std::string LogsFolder;

    // The types of log entries to collect for a report. Nothing reads these settings at the moment.
    static inline std::atomic<LogType> CollectLog = LogType::None;
    static inline std::atomic<LogType> CollectStackTraces = LogType::None; ///< those that include a stack trace
    static void SetCollectFullLog(bool isFull) {
        CollectLog = isFull ? LogType::All : RemoveFlag(LogType::All, LogType::Info);
    }
    [[clang::no_destroy]] static constinit inline ActionNative<> EventFinally; ///< nothing raises it at the moment

    /// In the format used in file names.
    static std::string CurrentUniversalTime();
    static void SaveCrashLog(const std::string& msg);
    /// Writes the report of a client to the log. Always returns true.
    static bool SaveClientCrashLog(int32_t accountID, const std::string& msg);
};

/// Log files that a server can open to examine a specific problem. None does so at the moment.
class CrashActions : public BX::Core::Singleton<CrashActions> {
public:
    struct Layer {
        std::string Name;
        LogType EnabledLogTypes;
    };

    /// Writes all entries of these types to a new file in LogsFolder from now on; the named layers use their own types.
    /// Entries of the types in `stackTrace` include the caller's stack. Has no effect if the file is already open.
    /// Thread-safe.
    static void EnableFileLogs(const std::string& fileName, LogType stackTrace, LogType enabledLogTypes,
                               const std::vector<Layer>& layers = {});
    static void CloseFileLogs();
    /// Writes an entry to the game's log, and so to these files.
    static void Log(std::string_view layer, const std::string& message) { BX::Core::Logger::Log(layer, message); }

private:
    void DeInit() override { Close(); }
    void Close();

    BX::Core::DdMonitor m_lock{"CrashActions"};
    BXDictionary<std::string, base::Ref<BX::Core::FilteredLogger>> m_filteredLoggers;
};

}
