#pragma once

#include "base/Clock.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/SpriteText.h"

namespace BX::Core::Engine::UILegacy {

/// The clock of a countdown.
struct ITimerTimeProvider {
    virtual ~ITimerTimeProvider() = default;
    virtual base::TimeSpan RemainingTime() const = 0;
    virtual void UpdateFinishTime(float remainingSeconds) = 0;
    virtual bool IsFinished() const = 0;
};

/// A label with a countdown of less than an hour, in minutes and seconds: "01:30". It is hidden when the time has
/// elapsed.
class UITimerBehaviour : public UIBehaviourBase {
public:
    /// Uses the clock of the device.
    class DateTimerProvider final : public ITimerTimeProvider {
    public:
        base::TimeSpan RemainingTime() const override { return _finishTime - Now(); }
        void UpdateFinishTime(float remainingSeconds) override {
            _finishTime = Now() + base::TimeSpan::FromSeconds(remainingSeconds);
        }
        bool IsFinished() const override { return Now() >= _finishTime; }

    private:
        static base::DateTime Now() { return base::Clock::Device().UtcNow(); }
        base::DateTime _finishTime;
    };

    ActionNative<> EventTimerShown, EventTimerHidden;

    void OnInit() override;
    void Tick() override;

    /// Starts and shows the countdown. The label is updated every `updateInterval` seconds.
    void SetTimer(float remainingSeconds, float updateInterval);
    /// Changes the remaining time, whether the label is visible or not.
    void UpdateTimer(float remainingSeconds);
    void ShowTimer();
    void HideTimer();
    bool IsShowing() const noexcept { return m_isShowing; }
    RECORD(UITimerBehaviour)

protected:
    virtual void SetTimerLabelActivity(bool isActive) { m_timerLabel->GetObject().SetActive(isActive); }
    virtual void UpdateTimerLabel(base::TimeSpan remaining) { m_timerLabel->SetText(GetTimeText(remaining)); }
    virtual std::string GetTimeText(base::TimeSpan remaining) const;
    /// True if the label already shows this time.
    virtual bool HasSameTimeText(base::TimeSpan remaining) const;
    virtual ITimerTimeProvider& TimerTimeProvider() { return m_deviceTime; }

    base::TimeSpan LastUpdateTime; // the remaining time that the label shows
    engine::Handle<SpriteText> m_timerLabel;

private:
    void UpdateTimer(); // shows the remaining time, or hides the label when the time has elapsed
    void OnAppearStart() override;

    DateTimerProvider m_deviceTime;
    float m_updateTimer = 0, m_updateInterval = 0; // in seconds: since the last update, and between updates
    bool m_isShowing = false;
    bool m_isStart = false; // there was time left at the last update
};

}

using BX::Core::Engine::UILegacy::UITimerBehaviour;
