#pragma once

#include "base/DateTime.h"
#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "ui/bars/StretchingProgressBar.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/ZRText.h"

// These widgets use the game's clock, which is synchronised with the village host.

namespace ZR_Client::UI::Village {

/// Counts down to a time, or up from one. Updates its text only when it changes.
///
///     m_left->SetFinishTime(process.FinishTime());
class VillageTimerBehaviour : public UIBehaviourBase {
public:
    /// The number of displayed units: the two largest, only the largest, or all.
    INNER_ENUM(OutputTimeFormat, int32_t, ConvertTimeSpan, ConvertTimeSpanMaxNumber, All)

    ActionNative<> EventTimerFinished;              ///< invoked once when the countdown reaches zero
    ActionNative<base::TimeSpan> EventTimerUpdated; ///< invoked whenever the text changes, with the exact time

    void SetFinishTime(base::DateTime finishTime) { Start(finishTime, /*isIncreasing*/ false); }
    void StartIncreasingTimer(base::DateTime startTime) { Start(startTime, /*isIncreasing*/ true); }
    bool IsEnabled() const noexcept { return m_isEnabled; }
    /// The text stays unchanged while the timer is disabled.
    void SetIsEnabled(bool isEnabled) noexcept { m_isEnabled = isEnabled; }

    /// The ID of a text with a placeholder for the time: "Ready in {0}".
    const std::string& LabelID() const noexcept { return m_labelID; }
    void SetLabelID(std::string id);
    int32_t Accuracy() const; ///< the number of displayed units

    // The first three report an error if there is no label.
    std::string Text() const;
    void SetText(std::string text);
    engine::Handle<engine::SceneObject> TimerLabel() const;
    void SetLabel(const engine::Handle<engine::Component>& label) { m_timerLabel.SetComponent(label); }

    void Tick() override;
    virtual void UpdateValue();
    RECORD(VillageTimerBehaviour)

private:
    void Start(base::DateTime time, bool isIncreasing);
    std::string FormatTime(base::TimeSpan time) const;
    bool HasLabel() const; // logs an error if there is none

    TextAdapter m_timerLabel;
    std::string m_labelID;
    std::string m_customFormat; // with placeholders for days, hours, minutes and seconds: "{1:D2}:{2:D2}:{3:D2}"
    OutputTimeFormat m_format{};

    bool m_isEnabled = false, m_isIncreasing = false;
    base::DateTime m_targetTime;    // the end of a countdown; otherwise the start
    base::DateTime m_updateTime;    // when the text changes next
    base::DateTime m_lastFrameTime; // the game's time in the last frame
};

/// A countdown with a progress bar that empties.
class TimerWithProgressBehaviour : public UIBehaviourBase {
public:
    void SetTime(base::DateTime finishTime, int32_t durationInSeconds);
    void Tick() override;
    RECORD(TimerWithProgressBehaviour)

private:
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;
    base::DateTime m_finishTime;
    int32_t m_durationInSeconds = 0; // 0 leaves the bar unchanged
};

/// Shows how long ago a message was sent, at the end of the message's last line, or below it if there isn't enough
/// space.
class TimeStampBehaviour : public UIBehaviourBase {
public:
    base::DateTime Time() const noexcept { return m_time; }
    /// Must also be called when the text of the message changes.
    void SetTime(base::DateTime time);
    void Tick() override;
    RECORD(TimeStampBehaviour)

private:
    std::string FormatTime(base::TimeSpan elapsed) const;
    void ReserveSpace() const;

    engine::Handle<ZRText> m_label;
    engine::Handle<ZRText> m_messageLabel; // optional
    std::string m_timeTemplateID;          // ID of a text with a placeholder for the time; optional

    base::DateTime m_time, m_updateTime;
};

/// Moves smoothly to each new value.
class SmoothProgressBar : public StretchingProgressBar {
public:
    void OnInit() override;
    /// Sets the target value. Value() is the displayed one.
    void SetValue(float fraction) override;
    float TargetValue() const noexcept { return m_targetValue; }
    RECORD(SmoothProgressBar)

private:
    void OnDisabled() override { StretchingProgressBar::SetValue(m_targetValue); }
    engine::Routine<> Glide();

    engine::Curve m_curve = engine::Curve::Linear(0, 0, 1, 1);
    float m_maxTime = 1; // seconds from empty to full
    float m_targetValue = 0;
};

}

using ZR_Client::UI::Village::TimerWithProgressBehaviour;
using ZR_Client::UI::Village::VillageTimerBehaviour;
