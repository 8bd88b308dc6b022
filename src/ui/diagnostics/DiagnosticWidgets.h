#pragma once

#include "app/utils/FPSCounter.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

// What developers see on their panel.

/// The connection in use. Whoever keeps it registers itself as SingletonManual.
struct IPingSource {
    virtual ~IPingSource() = default;
    /// In milliseconds; none without a connection, and before it was measured.
    virtual std::optional<int32_t> CurrentPing() const = 0;
};

/// The developers' menu, as far as it rules the stopwatch. It registers itself as SingletonManual.
struct ITimerSwitches {
    ActionNative<bool> EventTimerEnable;
    ActionNative<> EventTimerReset;

    virtual ~ITimerSwitches() = default;
    virtual bool TimerPause() const = 0;
};

class DebugInfoBehaviour final : public UIBehaviourBase {
public:
    void Tick() override;
    /// Empty when there is none.
    static std::string GetPing();
    RECORD(DebugInfoBehaviour)

private:
    engine::Handle<ZRText> m_text;
    float m_pingUpdateDelta = 0.3f; // seconds
    float m_currentTime = 0;        // since the last update
};

/// Frames a second, over one second and over three.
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

/// A stopwatch, which the developers' menu switches on.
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
