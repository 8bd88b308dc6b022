#pragma once

#include "app/utils/FPSCounter.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

// Widgets of the debug panel, which the developer menu shows and hides.

/// Measures the current connection. The implementation registers itself as SingletonManual.
struct IPingSource {
    virtual ~IPingSource() = default;
    /// In milliseconds; nullopt if there is no connection or no measurement yet.
    virtual std::optional<int32_t> CurrentPing() const = 0;
};

/// The stopwatch's controls in the developer menu. The menu registers itself as SingletonManual.
struct ITimerSwitches {
    ActionNative<bool> EventTimerEnable;
    ActionNative<> EventTimerReset;

    virtual ~ITimerSwitches() = default;
    virtual bool TimerPause() const = 0;
};

/// Shows the ping.
class DebugInfoBehaviour final : public UIBehaviourBase {
public:
    void Tick() override;
    /// Empty if the ping isn't known.
    static std::string GetPing();
    RECORD(DebugInfoBehaviour)

private:
    engine::Handle<ZRText> m_text;
    float m_pingUpdateDelta = 0.3f; // seconds
    float m_currentTime = 0;        // since the last update
};

/// Shows frames per second, averaged over one and three seconds.
class FPSCountBehaviour final : public UIBehaviourBase {
public:
    ActionNative<> EventFPSChanged, EventFPSLongChanged;

    void OnInit() override;
    void Tick() override;
    std::string GetFPS() const;
    std::string GetLongFPS() const;
    RECORD(FPSCountBehaviour)

private:
    FPSCounter m_fpsCounter{1}, m_fpsCounterLong{3};
};

/// A stopwatch, which is enabled in the developer menu.
class TimerTest final : public UIBehaviourBase {
public:
    ActionNative<> EventTimeChanged;

    void OnInit() override;
    void Tick() override;
    /// "02:05"
    std::string GetTime() const;
    RECORD(TimerTest)

private:
    void OnTimerEnable(bool isEnabled) { GetObject().SetActive(isEnabled); }
    void OnTimerReset() { m_time = 0; }

    float m_time = 0; // seconds
};
