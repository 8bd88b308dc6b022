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

/// Where the process keeps its crash reports and logs, and reports that reach it from others.
struct CrashReporter {
    static constexpr int32_t MaxSameFileNameCrashLogCount = 1000;

    // Set once at the start.
    static inline std::string CrashLogsFolder;
    static inline std::string LogsFolder;

    // What collects entries of the log for a report.
    static inline std::atomic<LogType> CollectLog = LogType::None;
    static inline std::atomic<LogType> CollectStackTraces = LogType::None; ///< which of them come with the stack
    static void SetCollectFullLog(bool isFull) {
        CollectLog = isFull ? LogType::All : RemoveFlag(LogType::All, LogType::Info);
    }
    [[clang::no_destroy]] static constinit inline ActionNative<> EventFinally;

    /// As it stands in the names of files.
    static std::string CurrentUniversalTime();
    static void SaveCrashLog(const std::string& msg);
    /// True once it is saved.
    static bool SaveClientCrashLog(int32_t accountID, const std::string& msg);
};

/// Log files that a server opens when somebody wants to see more of one thing.
class CrashActions : public BX::Core::Singleton<CrashActions> {
public:
    struct Layer {
        std::string Name;
        LogType EnabledLogTypes;
    };

    /// From now on all entries of these types go to a new file in LogsFolder, those of the named layers by types of
    /// their own. Entries of the types `stackTrace` come with the caller's stack. Nothing changes for a file that is
    /// open already. Any thread.
    static void EnableFileLogs(const std::string& fileName, LogType stackTrace, LogType enabledLogTypes,
                               const std::vector<Layer>& layers = {});
    static void CloseFileLogs();
    /// A line for them.
    static void Log(std::string_view layer, const std::string& message) { BX::Core::Logger::Log(layer, message); }

private:
    void DeInit() override { Close(); }
    void Close();

    BX::Core::DdMonitor m_lock{"CrashActions"};
    BXDictionary<std::string, base::Ref<BX::Core::FilteredLogger>> m_filteredLoggers;
};

}
