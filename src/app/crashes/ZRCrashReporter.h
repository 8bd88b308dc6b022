#pragma once

#include "app/crashes/CrashReporter.h"
#include "base/DateTime.h"

/// The crash reporter of the game. Its reports tell about device and application. It also remembers when the game was
/// last in the foreground: a run that ends there without a word was killed, mostly for want of memory, and the next
/// start takes note of it.
class ZRCrashReporter : public BX::Analytics::Client::CrashReporter {
public:
    static ZRCrashReporter& Instance();

    /// Takes note when the last run ended in the foreground. Each start calls it before it makes the reporter, and
    /// after it has opened the settings of the device (engine::DeviceStore).
    static void HandleMemoryCrashReport();

    /// What the player did stands in the crash reports of debug builds; others take no note. Any thread.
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
    void StoreState();
    void SaveState();

    base::DateTime m_lastSaveTime;
    void WriteCrashActions(std::string& builder) const;

    mutable std::mutex m_actionsMutex;
    std::vector<std::string> m_actions;
    bool m_hasFocus = false;
    bool m_isPaused = false;
};
