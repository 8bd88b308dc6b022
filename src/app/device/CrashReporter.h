#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/events/Event.h"
#include "core/threading/DdMonitor.h"
#include "logging/EngineLog.h"

namespace BX::Analytics::Client {

/// Sends crash reports to the makers of the game. Analytics registers itself in SingletonManual<ICrashReportSender>.
struct ICrashReportSender {
    virtual ~ICrashReportSender() = default;
    virtual bool IsConnected() const = 0;
    /// The text of a report, and the file that it comes from. Throws when it can't be sent.
    virtual void Send(const std::string& path, const std::string& report) = 0;
};

/// Writes a report of each error that nobody caught, and ends the program: after such an error nobody knows what state
/// the game is in. Reports wait in their folder until they are sent. The template decides which class of reporter it
/// is, so that the game can add what it knows.
class CrashReporter : public BX::Core::Engine::SingletonSceneObject<CrashReporter> {
public:
    static constexpr const char* CrashPrefix = "crash_report";
    /// Ends each entry of the log in a report.
    static constexpr const char* Separator =
        "------------------------------------------------------------------------------";

    /// The universal time, as it stands in the names of files.
    static std::string CurrentTime();

    /// Writes a report about something that went wrong and doesn't end the game. Any thread.
    void SaveClientCrashLog(const std::string& log);
    /// Sends what waits, and deletes it. Does nothing as long as nobody can send.
    void CheckForNewCrashLogs();
    /// Ends the program from any thread, with the next frame at the latest.
    static void ApplicationQuit();

    const std::string& CrashFolder() const noexcept { return m_crashFolder; }
    /// In bytes: how much of the log a report holds. The oldest lines give way.
    void SetMaximumLogLength(int32_t length) { m_maximumLengthLog = length; }
    RECORD(CrashReporter)

protected:
    void Init() override;
    void OnDestroyed() override;
    /// Lines about the device and the game for a report. May come on any thread.
    virtual void AppendExtraInformation(std::string& builder) {}

private:
    void OnLog(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void Collect(const std::string& message, const std::string& stackTrace, engine::LogType type);
    void SaveCrashReport();

    bool m_collectFullLog = false; // or nothing but what reports are about
    bool m_autoCheckForNewCrashLogs = false;
    std::atomic<int32_t> m_maximumLengthLog = 64'000;

    std::string m_crashFolder;

    BX::Core::DdMonitor m_locker{"CrashReporter"};
    std::string m_crashLog;
    bool m_needQuit = false; // an error has ended the game
};

}
