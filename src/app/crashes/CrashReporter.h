#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "async/Task.h"
#include "base/RareErrors.h"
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

/// The analytics service, which listens at the host of the village. Who speaks with that registers himself in
/// SingletonManual<IAnalyticsService>.
struct IAnalyticsService {
    virtual ~IAnalyticsService() = default;
    /// Never before the player has accepted that data leaves his machine.
    virtual bool IsConnected() const = 0;
    /// Ends when the service has the message, and fails when the connection ends before that.
    virtual Duskel::Async::Task<> SendAsync(base::Ref<Network::CmdDesc> message) = 0;
};

/// Writes a report of each error that nobody caught, and ends the program: after such an error nobody knows what state
/// the game is in. Only what shows something may fail without that. Reports wait in their folder until they are sent.
/// The template decides which class of reporter it is, so that the game can add what it knows.
class CrashReporter : public BX::Core::Engine::SingletonSceneObject<CrashReporter> {
public:
    static constexpr const char* CrashPrefix = "crash_report";
    /// Ends each entry of the log in a report.
    static constexpr const char* Separator =
        "------------------------------------------------------------------------------";

    /// Raised when the game ends by an error, after its report is written. Any thread.
    ActionNative<> EventFinaly;
    [[clang::no_destroy]] static inline ActionNative<> EventFinallyStatic;

    /// The universal time, as it stands in the names of files.
    static std::string CurrentTime();

    /// Writes a report about something that went wrong and doesn't end the game. Any thread.
    void SaveClientCrashLog(const std::string& log);
    /// Ends the program from any thread, with the next frame at the latest.
    static void ApplicationQuit();
    /// Loads the web page anew in which the game runs. Where it runs by itself this does nothing, or throws
    /// NotSupportedException.
    virtual void ReloadWebApplication() { throw base::NotSupportedException(); }
    /// Where such a game would send its reports.
    virtual std::string GetWebPlayerCrashReporterUrl() const;
    static void Log(const std::string& message);

    // ---- What waits

    /// Sends it, and deletes each report as soon as the service has it. Does nothing as long as nobody can send.
    void CheckForNewCrashLogs();
    enum class Sent : uint8_t { Deleted, Renamed };
    /// A report that can't be read or sent stays, and holds up no other.
    Duskel::Async::Task<> SendCrashLogs(BXList<std::string> paths, Sent sent = Sent::Renamed);
    /// Reports and the files of the log.
    BXList<std::string> GetAllLogsAndCrashes() const;
    void DeleteLogs();
    /// How many bytes they take.
    uint64_t CheckLogs() const;
    const std::string& CrashFolder() const noexcept { return m_crashFolder; }
    const std::string& LogsFolder() const noexcept { return m_logsFolder; }

    // ---- The log for the next report

    std::string CrashLog();
    /// All of the log, or nothing but what reports are about.
    bool CollectFullLog() const { return m_collectFullLog; }
    void SetCollectFullLog(bool collects) {
        const auto lock = m_locker.Lock();
        m_collectFullLog = collects;
    }
    /// What waits is sent as soon as there is a reporter.
    bool AutoCheckForNewCrashLogs() const { return m_autoCheckForNewCrashLogs; }
    void SetAutoCheckForNewCrashLogs(bool checks) { m_autoCheckForNewCrashLogs = checks; }
    /// In bytes: how much of the log a report holds. The oldest lines give way.
    void SetMaximumLogLength(int32_t length) { m_maximumLengthLog = length; }
    RECORD(CrashReporter)

protected:
    void Init() override;
    void OnDestroyed() override;
    /// Lines about the device and the game for a report. May come on any thread.
    virtual void AppendExtraInformation(std::string& builder) {}
    /// Takes version and time of the crash from its report. What isn't there stays as it is.
    virtual void ParseCrashLog(const std::string& path, std::string_view report, CmdSendCrashLogDesc& message) const;

private:
    void OnLog(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void Collect(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void SaveCrashReport();
    void TellOfTheEnd();

    Duskel::Async::FireAndForget SendWaitingAsync();
    Duskel::Async::Task<bool> SendCrashLog(std::string path);
    base::Ref<CmdSendCrashLogDesc> ReadCrashLog(const std::string& path) const;

    bool m_collectFullLog = false;
    bool m_autoCheckForNewCrashLogs = false;
    std::atomic<int32_t> m_maximumLengthLog = 64'000;

    std::string m_crashFolder, m_logsFolder;
    bool m_isSending = false, m_isAskedToSend = false;
    std::set<std::string> m_sent; // by this run; the disk may not let go of them

    BX::Core::DdMonitor m_locker{"CrashReporter"};
    std::string m_crashLog;
    bool m_needQuit = false; // an error has ended the game

    base::RareErrors m_shownErrors;
    base::Unhandled::Subscription m_unhandled;
};

}
