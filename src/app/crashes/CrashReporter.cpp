/*
 * Gathers log messages in memory, writes them to a report file when an exception is logged, ends
 * the program, and sends the files to the analytics service in this or a later run. OnLog and
 * SaveClientCrashLog both call Collect and then SaveCrashReport while holding m_locker, which
 * guards the log text and m_needQuit. Sending works on the files alone: each is read, parsed, rid
 * of secrets, sent, and then deleted or renamed. Init must have set the folders before a report is
 * saved.
 */
#include "app/crashes/CrashReporter.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Secrets.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "core/utils/Singleton.h"
#include "engine/app/Application.h"
#include "engine/device/Folders.h"
#include "engine/routine/MainThread.h"
#include "logging/Debug.h"
#include "logging/FileUtils.h"
#include "logging/Logger.h"
#include "protocol/services/AnalyticsCommands.h"

namespace BX::Analytics::Client {

using BX::Core::Utils::FileUtils;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using engine::IEngineLog;
using engine::LogType;

DESCRIBE(CrashReporter, Base<engine::Component>, m_collectFullLog, m_autoCheckForNewCrashLogs)

void CrashReporter::Init() {
    SingletonSceneObject::Init();
    m_crashFolder = engine::Folders::PersistentData / "Crashes";
    m_logsFolder = engine::Folders::PersistentData / "Logs";
    std::error_code ignored; // without the folder, SaveCrashReport logs an error
    for (const std::string& folder : {m_crashFolder, m_logsFolder})
        std::filesystem::create_directories(folder, ignored);
    IEngineLog::EventMessageReceived += OwningMethod<&CrashReporter::OnLog>(base::Ref(this));
    m_unhandled = base::Unhandled::Subscribe([this](base::UnhandledKind kind, const std::exception_ptr& error) {
        if (kind == base::UnhandledKind::Screen && m_screenErrorThrottle.IsNew(error))
            SaveClientCrashLog(base::ErrorText(error));
    });
    if (m_autoCheckForNewCrashLogs) CheckForNewCrashLogs();
}

void CrashReporter::OnDestroyed() {
    m_unhandled.Dispose();
    IEngineLog::EventMessageReceived -= OwningMethod<&CrashReporter::OnLog>(base::Ref(this));
    SingletonSceneObject::OnDestroyed();
}

std::string CrashReporter::CurrentTime() { return base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss fff"); }

void CrashReporter::OnLog(const std::string& message, const std::string& stackTrace, LogType type) {
    const auto lock = m_locker.Lock();
    if (m_needQuit) return;
    // Set before anything is written, so a message that gets the lock later returns above, and
    // only the first exception writes a report and quits here. LogType::Error doesn't end the
    // game.
    m_needQuit = type == LogType::Exception;
    if (m_collectFullLog || m_needQuit) Collect(message, stackTrace, type);
    if (!m_needQuit) return;
    SaveCrashReport();
    ReportShutdown();
    ApplicationQuit();
}

void CrashReporter::ReportShutdown() {
    // A handler that throws must not keep OnLog from reaching ApplicationQuit.
    try {
        EventFinaly.SafeInvoke();
        EventFinallyStatic.SafeInvoke();
    } catch (...) {
        Debug::LogError("EventFinaly is failed. Ex: " + base::ErrorText(std::current_exception()));
    }
}

std::string CrashReporter::CrashLog() {
    const auto lock = m_locker.Lock();
    return m_crashLog;
}

void CrashReporter::SaveClientCrashLog(const std::string& log) {
    const auto lock = m_locker.Lock();
    Collect(log, base::StackTrace::Capture().ToString(), LogType::Error);
    SaveCrashReport();
}

void CrashReporter::Collect(const std::string& message, const std::string& stackTrace, LogType type) {
    const size_t limit = m_maximumLengthLog;
    // Trims before appending, so the newest entry stays whole even if it is longer than the limit.
    if (m_crashLog.size() > limit) {
        // The search starts one character before the part to keep, in case a line ends exactly
        // there. With a limit of 64000 and a log of 64500 bytes it starts at 499: a line end at
        // 499 leaves 64000 bytes, one at 520 leaves 63979. Without a line end, everything is
        // erased.
        const size_t lineEnd = m_crashLog.find('\n', m_crashLog.size() - limit - 1);
        m_crashLog.erase(0, lineEnd == std::string::npos ? lineEnd : lineEnd + 1);
    }
    const base::DateTime now = base::Clock::Device().UtcNow();
    m_crashLog += base::Format("Log:\n{0} at {1}\n{2}\n{3}\n{4}\n\n", type, now, message, stackTrace, Separator);
}

void CrashReporter::SaveCrashReport() {
    try {
        // Works on a copy, so the device information doesn't end up in the log of the next report.
        // Secrets are removed last, which covers the appended information as well.
        std::string report = m_crashLog;
        AppendExtraInformation(report);
        const std::string name = std::string(CrashPrefix) + "_" + CurrentTime();
        const std::string path = FileUtils::GeneratePath(m_crashFolder, name, ".log", /*maxAttempts*/ 1000);
        base::WriteFile(path, base::AsBytes(WithoutSecrets(std::move(report))));
    } catch (...) {
        Debug::LogError("Failed on saving error log: " + base::ErrorText(std::current_exception()));
    }
}

void CrashReporter::ApplicationQuit() {
    if (engine::MainThread::IsCurrent())
        engine::Application::Quit();
    else
        engine::MainThread::Post(&engine::Application::Quit);
}

std::string CrashReporter::GetWebPlayerCrashReporterUrl() const {
    return engine::Folders::Content.string() + "/crash_report.php";
}

void CrashReporter::Log(const std::string& message) { Core::Logger::Log("CrashReporter: " + message); }

// ---- Sending

/// Returns no files if the folder can't be read, since the game can continue without them.
static BXList<std::string> FilesIn(const std::string& folder, const std::string& pattern) {
    try {
        return FileUtils::GetFiles(folder, pattern);
    } catch (const base::IOException& error) {
        Debug::LogWarning(error.Message());
        return {};
    }
}

// Marked files keep prefix and extension, as in crash_report_x_sended.log, so the search for
// pending reports still finds them. SendCrashLogs recognizes them by this ending and deletes them
// without sending them again.
static constexpr const char* MarkSuffix = "_sended";

void CrashReporter::CheckForNewCrashLogs() {
    m_isSendRequested = true;
    if (!m_isSending) SendPendingAsync();
}

/// If CheckForNewCrashLogs is called while this runs, tries to send the remaining reports once more: a lost connection
/// may have been restored.
FireAndForget CrashReporter::SendPendingAsync() {
    m_isSending = true;
    // The request is cleared before the folder is listed, so a call that comes in during the
    // sending leads to another pass.
    while (std::exchange(m_isSendRequested, false))
        co_await SendCrashLogs(FilesIn(m_crashFolder, std::string(CrashPrefix) + "*.log"), AfterSending::Delete);
    m_isSending = false;
}

static bool CanSend() {
    const auto service = BX::Core::SingletonManual<IAnalyticsService>::Instance();
    return service && service->IsConnected();
}

/// If the file can't be deleted, logs an error and returns false.
static bool DeleteFile(const std::string& path) {
    std::error_code error;
    std::filesystem::remove(path, error);
    if (error) Debug::LogError("Can't delete file:[" + path + "]; exception:" + error.message());
    return !error;
}

static void MarkAsSent(const std::string& path) {
    const std::filesystem::path file = path;
    std::error_code error;
    std::filesystem::rename(file, file.parent_path() / (file.stem().string() + MarkSuffix + file.extension().string()),
                            error);
    if (error) Debug::LogError("Can't rename file " + path + ": " + error.message());
}

Task<> CrashReporter::SendCrashLogs(BXList<std::string> paths, AfterSending afterSending) {
    for (const std::string& path : paths) {
        if (!CanSend()) co_return;
        const bool isMarked = path.ends_with(std::string(MarkSuffix) + ".log");
        // Marked files and those already sent in this run skip the sending, but are still deleted
        // or renamed below.
        if (!isMarked && !m_sentReports.contains(path) && !co_await SendCrashLog(path)) continue;
        // Recorded before the file is touched: if deleting or renaming fails, a later pass doesn't
        // send the report twice.
        m_sentReports.insert(path);
        if (afterSending == AfterSending::Delete)
            DeleteFile(path);
        else if (!isMarked)
            MarkAsSent(path);
    }
}

Task<bool> CrashReporter::SendCrashLog(std::string path) {
    try {
        // An empty file gives null. Nothing is sent then, but the result is true, so the file is
        // deleted or marked like a sent one.
        if (auto message = ReadCrashLog(path))
            co_await BX::Core::SingletonManual<IAnalyticsService>::Instance()->SendAsync(std::move(message));
        co_return true;
    } catch (...) {
        Debug::LogError("Error while trying to send crash log.\n" + base::ErrorText(std::current_exception()));
    }
    co_return false;
}

static base::DateTime LastWriteTime(const std::string& path) {
    // The file clock may count from another epoch than the system clock, so the time is converted
    // before it is added to the Unix epoch.
    const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path));
    return base::DateTime::UnixEpoch + base::TimeSpan(std::chrono::nanoseconds(time.time_since_epoch()));
}

/// Overwrites the report with the text that is sent, from which passwords have been removed. If sending fails, the next
/// run tries again, but may not know these passwords.
static void OverwriteReport(const std::string& path, const std::string& report) {
    try {
        // Writing changes the modification time, which ReadCrashLog uses as the time of the crash
        // if the text has none. It is restored in case the report must be read again.
        const auto modificationTime = std::filesystem::last_write_time(path);
        base::WriteFile(path, base::AsBytes(report));
        std::filesystem::last_write_time(path, modificationTime);
    } catch (const std::exception& error) { // for example, if the disk is full
        Debug::LogWarning(error.what());
    }
}

/// Returns null if the file is empty.
base::Ref<CmdSendCrashLogDesc> CrashReporter::ReadCrashLog(const std::string& path) const {
    std::string report = base::ReadTextFile(path);
    if (report.empty()) return nullptr;
    // Only files that the game hasn't written itself exceed this limit.
    if (report.size() > base::Limits::CrashReport) report.resize(base::Limits::CrashReport);
    auto message = Network::CmdDesc::Get<CmdSendCrashLogDesc>();
    // Version and time start with fallbacks, the version of the running game and the time of the
    // file. ParseCrashLog replaces them with what the report says.
    message->ClientVersion = BXInfoHelperCombo::BundleVersion();
    message->UtcTime = LastWriteTime(path);
    ParseCrashLog(path, report, *message);
    message->Message = WithoutSecrets(base::ToValidUtf8(report));
    if (message->Message.size() > base::Limits::CrashReport) // replacing invalid UTF-8 can lengthen the text
        message->Message = base::ToValidUtf8(message->Message.substr(0, base::Limits::CrashReport));
    if (message->Message != report) OverwriteReport(path, message->Message);
    message->GameName = BXInfoHelperCombo::GameName;
    message->UUID = BXInfoHelperCombo::DeviceUID();
    message->Language = base::EnumText(BXInfoHelperCombo::SystemLanguage());
    message->OSVersion = BXInfoHelperCombo::OperationSystem();
    message->DevicePlatform = BXInfoHelperCombo::DevicePlatform();
    // In this message, the two names are swapped: the first is the free memory, the second the free storage.
    message->FreeDriveSpace = BXInfoHelperCombo::FreeSystemMemorySize();
    message->FreeMemory = BXInfoHelperCombo::FreeInternalMemory();
    message->Sender = "Client";
    return message;
}

/// Returns the rest of the line that starts with `beginning`, or nullopt if there is none.
static std::optional<std::string_view> FindLine(std::string_view text, const std::string& beginning) {
    // The line break in the search keeps a match inside a line from counting. In "x\nBuildVersion:
    // 1.2\n" it is found at 1, so 1 + 1 + 14 characters are removed and "1.2" is returned. The
    // result points into the caller's text, which must outlive it.
    const size_t found = text.find("\n" + beginning);
    if (found == text.npos) return {};
    text.remove_prefix(found + 1 + beginning.size());
    return text.substr(0, text.find('\n'));
}

/// The information about device and game follows the log. Without a log, the report contains only this information.
/// Reports about signals are different: they begin with the name and version of the game.
void CrashReporter::ParseCrashLog(const std::string& path, std::string_view report,
                                  CmdSendCrashLogDesc& message) const {
    const auto logMissing = [&](const std::string& what) {
        Debug::LogError("'" + what + "' is missed in crashreport " + path);
    };
    const std::string name = std::string(BXInfoHelperCombo::GameName) + " ";
    if (report.starts_with(name)) {
        // If the name with its space has 5 characters and the next space is at 8, the version is
        // the 3 characters from 5 on. If nothing follows the version, the count is too large and
        // substr stops at the end.
        message.ClientVersion = report.substr(name.size(), report.find_first_of(" \n", name.size()) - name.size());
        return;
    }
    // Each log entry ends with the separator, so the last one marks where the facts begin, and a
    // logged message that contains "DeviceInfo:" isn't mistaken for them. The separator stays in
    // the view, so the facts after it still have the line break that FindLine needs.
    const size_t logEnd = report.rfind(Separator);
    const std::string_view facts = report.substr(logEnd == report.npos ? 0 : logEnd);
    if (facts.find("DeviceInfo:") == facts.npos) return logMissing("DeviceInfo:");
    if (const auto version = FindLine(facts, "BuildVersion: "))
        message.ClientVersion = *version;
    else
        logMissing("BuildVersion: ");
    // For 10:00 in the report and a device two hours ahead of UTC, the message gets 12:00. Without
    // a valid time, the fallback from ReadCrashLog stays.
    const auto text = FindLine(facts, "UTC Time: ");
    if (!text) return logMissing("UTC Time: ");
    // The service has always received a local time here, and converts it back to UTC.
    if (const auto time = base::DateTime::TryParse(*text, base::DateTime::General))
        message.UtcTime = time->WithKind(base::DateTimeKind::Utc).ToLocalTime();
    else
        Debug::LogError("'UTC Time: ' '" + std::string(*text) + "' is incorrect in crashreport " + path);
}

// ---- All files

BXList<std::string> CrashReporter::GetAllLogsAndCrashes() const {
    BXList<std::string> files = FilesIn(m_crashFolder, "*.log");
    files.AddRange(FilesIn(m_logsFolder, "*.txt"));
    return files;
}

void CrashReporter::DeleteLogs() {
    // Pending reports are deleted too, without being sent. If one file can't be deleted, the
    // others still are.
    for (const std::string& path : GetAllLogsAndCrashes()) DeleteFile(path);
}

uint64_t CrashReporter::CheckLogs() const {
    uint64_t size = 0;
    for (const std::string& path : GetAllLogsAndCrashes()) {
        std::error_code error; // the file may have been deleted in the meantime
        const uint64_t fileSize = std::filesystem::file_size(path, error);
        // On an error, file_size returns the largest value of its type. Adding that would wrap
        // around and turn a sum of 500 into 499.
        if (!error) size += fileSize;
    }
    return size;
}

}
