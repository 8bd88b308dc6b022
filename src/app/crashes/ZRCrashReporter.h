#pragma once

#include "app/crashes/CrashReporter.h"
#include "base/DateTime.h"

/// The game's crash reporter. Its reports contain information about the device and the game. It also saves whether the
/// game is in the foreground, so that the next start can detect that the game was killed there, usually because of low
/// memory.
class ZRCrashReporter : public BX::Analytics::Client::CrashReporter {
public:
    static ZRCrashReporter& Instance();

    /// If the previous run was killed in the foreground, records that. Must be called at each start, after the device's
    /// settings (engine::DeviceStore) were opened, and before the reporter is created, which overwrites that run's
    /// state.
    static void HandleMemoryCrashReport();

    /// Adds a player action to the crash reports of debug builds. Does nothing in other builds. Thread-safe.
    void OnGameAction(const std::string& action);
    template <class... A>
    requires(sizeof...(A) > 0) void OnGameAction(std::string_view format, const A&... values) {
        OnGameAction(base::Format(format, values...));
    }
    void ReloadWebApplication() override {}
    RECORD(ZRCrashReporter)

protected:
    void Init() override;
    void AppendExtraInformation(std::string& builder) override;

private:
    void OnFrame() override;
    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override;

    bool IsPlaying() const noexcept { return m_hasFocus && !m_isPaused; }
    void SetStatePrefs();
    void SaveState();

    base::DateTime m_lastSaveTime;
    void WriteCrashActions(std::string& builder) const;

    mutable std::mutex m_actionsMutex;
    std::vector<std::string> m_actions;
    bool m_hasFocus = false;
    bool m_isPaused = false;
};
