#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "async/Task.h"
#include "base/ErrorThrottle.h"
#include "base/Unhandled.h"
#include "core/events/Event.h"
#include "core/threading/DdMonitor.h"
#include "logging/EngineLog.h"

#include <set>

namespace BX::Network {
class CmdDesc;
}
namespace BX::Analytics {
struct CmdSendCrashLogDesc;
}

namespace BX::Analytics::Client {

/// The connection to the analytics service, which runs on the same host as the village. The implementation registers
/// itself as SingletonManual<IAnalyticsService>.
struct IAnalyticsService {
    virtual ~IAnalyticsService() = default;
    /// False until the player has agreed that data may be sent.
    virtual bool IsConnected() const = 0;
    /// Completes when the service has received the message. Fails if the connection is closed before that.
    virtual Duskel::Async::Task<> SendAsync(base::Ref<Network::CmdDesc> message) = 0;
};

/// Writes a report about each unhandled exception and ends the program, since the state of the game is unknown then.
/// Exceptions in code that only affects the display don't end the program, and those of tasks that weren't awaited are
/// only logged. Reports are kept in a folder until they have been sent. The instance is a ZRCrashReporter, which adds
/// information about the device and the game.
class CrashReporter : public BX::Core::Engine::SingletonSceneObject<CrashReporter> {
public:
    static constexpr const char* CrashPrefix = "crash_report";
    /// Separates the entries of the log in a report.
    static constexpr const char* Separator =
        "------------------------------------------------------------------------------";

    /// Both are raised when an error ends the game, after the report was written. This can happen on any thread.
    ActionNative<> EventFinaly;
    [[clang::no_destroy]] static inline ActionNative<> EventFinallyStatic;

    /// The time in UTC, formatted for file names.
    static std::string CurrentTime();

    /// Writes a report about an error that doesn't end the game. Thread-safe.
    void SaveClientCrashLog(const std::string& log);
    /// Ends the program with the next frame at the latest. Thread-safe.
    static void ApplicationQuit();
    /// Would reload the web page if the game ran in a browser. ZRCrashReporter overrides this to do nothing.
    virtual void ReloadWebApplication() { throw base::NotSupportedException(); }
    /// The URL to which a game in a browser would send its reports.
    virtual std::string GetWebPlayerCrashReporterUrl() const;
    static void Log(const std::string& message);

    // ---- Pending reports

    /// Sends the pending reports, and deletes each one after the service has received it. Does nothing without a
    /// connection.
    void CheckForNewCrashLogs();
    enum class AfterSending : uint8_t { Delete, Rename };
    /// A report that can't be read or sent is kept. The other reports are sent anyway.
    Duskel::Async::Task<> SendCrashLogs(BXList<std::string> paths, AfterSending afterSending = AfterSending::Rename);
    /// Returns the paths of all reports and log files.
    BXList<std::string> GetAllLogsAndCrashes() const;
    void DeleteLogs();
    /// Returns the total size of all reports and log files in bytes.
    uint64_t CheckLogs() const;
    const std::string& CrashFolder() const noexcept { return m_crashFolder; }
    /// For the logs that the game logic writes on request. The program's own log is in the folder "logs".
    const std::string& LogsFolder() const noexcept { return m_logsFolder; }

    // ---- The log for the next report

    std::string CrashLog();
    /// True if reports contain the full log, false if they contain only the errors that caused reports.
    bool CollectFullLog() const { return m_collectFullLog; }
    void SetCollectFullLog(bool collects) {
        const auto lock = m_locker.Lock();
        m_collectFullLog = collects;
    }
    /// If set, pending reports are sent when the reporter starts.
    bool AutoCheckForNewCrashLogs() const { return m_autoCheckForNewCrashLogs; }
    void SetAutoCheckForNewCrashLogs(bool checks) { m_autoCheckForNewCrashLogs = checks; }
    /// The maximum size of the log in a report, in bytes, not counting the last entry. The oldest lines are dropped.
    void SetMaximumLogLength(int32_t length) { m_maximumLengthLog = length; }
    RECORD(CrashReporter)

protected:
    void Init() override;
    void OnDestroyed() override;
    /// Adds information about device and game to a report. May be called on any thread.
    virtual void AppendExtraInformation(std::string& builder) {}
    /// Sets version and time of the crash from a report. Missing values are left unchanged.
    virtual void ParseCrashLog(const std::string& path, std::string_view report, CmdSendCrashLogDesc& message) const;

private:
    void OnLog(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void Collect(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void SaveCrashReport();
    void ReportShutdown();

    Duskel::Async::FireAndForget SendPendingAsync();
    Duskel::Async::Task<bool> SendCrashLog(std::string path);
    base::Ref<CmdSendCrashLogDesc> ReadCrashLog(const std::string& path) const;

    bool m_collectFullLog = false;
    bool m_autoCheckForNewCrashLogs = false;
    std::atomic<int32_t> m_maximumLengthLog = 64'000;

    std::string m_crashFolder, m_logsFolder;
    bool m_isSending = false, m_isSendRequested = false;
    std::set<std::string> m_sentReports; // in this run, in case the files can't be deleted

    BX::Core::DdMonitor m_locker{"CrashReporter"};
    std::string m_crashLog;
    bool m_needQuit = false; // set when an error has ended the game

    base::ErrorThrottle m_screenErrorThrottle;
    base::Unhandled::Subscription m_unhandled;
};

}
