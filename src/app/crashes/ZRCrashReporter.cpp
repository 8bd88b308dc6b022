/*
 * Keeps two local settings current while the game runs, the foreground flag and the time of its
 * last update, and at the next start turns what they still hold into a numbered record. Focus,
 * pause and quit events change the flag and save at once, while frames refresh the time about once
 * a second. For reports, the base class collects the log and calls AppendExtraInformation, which
 * adds device facts and, in debug builds, the player's actions.
 */
#include "app/crashes/ZRCrashReporter.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Secrets.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "engine/app/Application.h"
#include "engine/device/DeviceStore.h"
#include "game/servers/CrashActions.h"
#include "logging/Debug.h"

using BX::Core::Engine::LocalPrefs;

DESCRIBE(ZRCrashReporter, Base<BX::Analytics::Client::CrashReporter>)

static constexpr const char* ApplicationIsPlayingString = "ZRCrashReporterApplicationIsPlaying";
static constexpr const char* LastSaveTimeString = "ZRCrashReporterLastSaveGeneralTime";

// Throws std::bad_cast if the template has created another class of reporter.
ZRCrashReporter& ZRCrashReporter::Instance() { return dynamic_cast<ZRCrashReporter&>(CrashReporter::Instance()); }

/// When the previous run was last in the foreground.
static base::DateTime ReadLastSaveTime() {
    const std::string text = LocalPrefs().GetString(LastSaveTimeString);
    // SetStatePrefs writes this text, so the two formats must change together. An empty setting
    // gives MinValue silently; an unreadable one is logged first.
    const auto time = base::DateTime::TryParse(text, base::DateTime::General);
    if (!time && !text.empty()) Debug::LogError("'" + text + "' in " + LastSaveTimeString + " isn't a valid time.");
    return time.value_or(base::DateTime::MinValue);
}

void ZRCrashReporter::HandleMemoryCrashReport() {
    // Losing focus, pausing and quitting store 0, so a leftover 1 means that the previous run
    // ended without any of them.
    if (LocalPrefs().GetInt(ApplicationIsPlayingString) != 1) return;
    // The old count is the new record's index: with 2 records stored, both keys end in 2 and the
    // count becomes 3.
    const int32_t count = LocalPrefs().GetInt(EngineStaticSettings::ReportsCountString);
    const auto storeTime = [&](const char* key, base::DateTime time) {
        LocalPrefs().SetString(key + base::ToText(count), time.ToString());
    };
    storeTime(EngineStaticSettings::ReportTimeHasFocusString, base::Clock::Device().UtcNow()); // the start of this run
    storeTime(EngineStaticSettings::ReportLastSaveTimeString, ReadLastSaveTime());
    LocalPrefs().SetInt(EngineStaticSettings::ReportsCountString, count + 1);
}

/// The game logic writes its own logs to the same folders.
static void ShareFolders(const std::string& crashFolder, const std::string& logsFolder) {
    using Shared = ZR_Core::CrashReporter;
    // Folders that are already set are reported, but still replaced.
    if (!Shared::CrashLogsFolder.empty() || !Shared::LogsFolder.empty())
        BX::Core::Logger::LogError("ZR_Core.CrashReporter: folders for logs and crashes already inited!");
    Shared::CrashLogsFolder = crashFolder;
    Shared::LogsFolder = logsFolder;
}

void ZRCrashReporter::Init() {
    // Sets the crash folder, so it must run before ShareFolders copies that.
    CrashReporter::Init();
    ShareFolders(CrashFolder(), LogsFolder());
    // The flag starts as false; without this, the game would count as not playing until the next
    // OnFocus.
    m_hasFocus = engine::Application::HasFocus();
    SaveState();
}

void ZRCrashReporter::OnFrame() {
    // After 0.9 seconds this returns, after 1.1 it goes on. Saves by events restart the interval
    // too, because SetStatePrefs sets m_lastSaveTime.
    if (!IsPlaying() || base::Clock::Device().UtcNow() - m_lastSaveTime <= base::TimeSpan::FromSeconds(1)) return;
    SetStatePrefs();
    engine::DeviceStore::Current().SaveInBackground(); // a frame must not wait for the disk
    RememberSecrets();                                 // to mask them in reports
}

void ZRCrashReporter::OnPause(bool isPaused) {
    m_isPaused = isPaused;
    SaveState();
}

void ZRCrashReporter::OnFocus(bool hasFocus) {
    m_hasFocus = hasFocus;
    SaveState();
}

// Stores 0 through IsPlaying, so that a normal quit isn't recorded as a kill at the next start.
void ZRCrashReporter::OnQuit() { OnFocus(false); }

void ZRCrashReporter::SaveState() {
    SetStatePrefs();
    LocalPrefs().Save();
}

void ZRCrashReporter::SetStatePrefs() {
    m_lastSaveTime = base::Clock::Device().UtcNow();
    LocalPrefs().SetInt(ApplicationIsPlayingString, IsPlaying());
    LocalPrefs().SetString(LastSaveTimeString, m_lastSaveTime.ToString());
}

#ifdef NDEBUG
void ZRCrashReporter::OnGameAction(const std::string&) {}
void ZRCrashReporter::WriteCrashActions(std::string&) const {}
#else
void ZRCrashReporter::OnGameAction(const std::string& action) {
    // A report may be written on one thread while another adds an action.
    std::lock_guard guard(m_actionsMutex);
    m_actions.push_back(CurrentTime() + " : " + action);
}

void ZRCrashReporter::WriteCrashActions(std::string& builder) const {
    std::lock_guard guard(m_actionsMutex);
    builder += "\nPlayer actions:\n";
    if (m_actions.empty()) builder += "No actions detected\n";
    for (size_t i = 0; i < m_actions.size(); ++i) builder += base::Format("{0}) {1}\n", i + 1, m_actions[i]);
}
#endif

void ZRCrashReporter::AppendExtraInformation(std::string& builder) {
    builder += "DeviceInfo:\n";
    const auto append = [&builder](const char* label, const auto& value) {
        builder += label + base::Format("{0}\n", value);
    };
    append("UTC Time: ", base::Clock::Device().UtcNow());
    append("GameName: ", BXInfoHelperCombo::GameName);
    append("BuildVersion: ", BXInfoHelperCombo::BundleVersion());
    ZRApplication::AppendInfo(builder);
    append("OperationSystem: ", BXInfoHelperCombo::OperationSystem());
    append("DeviceModel: ", BXInfoHelperCombo::DeviceModel());
    append("CPU: ", BXInfoHelperCombo::CPU());
    append("FreeInternalMemorySize: ", BXInfoHelperCombo::FreeInternalMemory());
    append("FreeSystemMemorySize: ", BXInfoHelperCombo::FreeSystemMemorySize());
    append("SystemMemory: ", BXInfoHelperCombo::SystemMemory());
    WriteCrashActions(builder);
}
