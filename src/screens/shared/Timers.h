#pragma once

#include "base/DateTime.h"
#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "ui/bars/StretchingProgressBar.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/ZRText.h"

// They go by the clock of the game, which follows the village host.

namespace ZR_Client::UI::Village {

/// Counts down to a time, or up from one. Its text is only written when it changes.
///
///     m_left->SetFinishTime(process.FinishTime());
class VillageTimerBehaviour : public UIBehaviourBase {
public:
    /// How many units are shown: two, the largest alone, or all.
    INNER_ENUM(OutputTimeFormat, int32_t, ConvertTimeSpan, ConvertTimeSpanMaxNumber, All)

    ActionNative<> EventTimerFinished;              ///< once, when it has counted down to nothing
    ActionNative<base::TimeSpan> EventTimerUpdated; ///< with each new text: how long exactly

    void SetFinishTime(base::DateTime finishTime) { Start(finishTime, false); }
    void StartIncreasingTimer(base::DateTime startTime) { Start(startTime, true); }
    bool IsEnabled() const noexcept { return m_isEnabled; }
    /// The text stays when the timer is switched off.
    void SetIsEnabled(bool isEnabled) noexcept { m_isEnabled = isEnabled; }

    /// The name of a text with a place for the time: "Ready in {0}".
    const std::string& LabelID() const noexcept { return m_labelID; }
    void SetLabelID(std::string id);
    int32_t Accuracy() const;

    // Without a label they report it.
    std::string Text() const;
    void SetText(std::string text);
    engine::Handle<engine::SceneObject> TimerLabel() const;
    void SetLabel(const engine::Handle<engine::Component>& label) { m_timerLabel.SetComponent(label); }

    void Tick() override;
    virtual void UpdateValue();
    RECORD(VillageTimerBehaviour)

private:
    void Start(base::DateTime time, bool isIncreasing);
    std::string TextOf(base::TimeSpan shown) const;
    bool HasLabel() const;

    TextAdapter m_timerLabel;
    std::string m_labelID;
    std::string m_customFormat; // with places for days, hours, minutes and seconds: "{1:D2}:{2:D2}:{3:D2}"
    OutputTimeFormat m_format{};

    bool m_isEnabled = false, m_isIncreasing = false;
    base::DateTime m_targetTime; // its end, or its start
    base::DateTime m_updateTime; // when its text changes
    base::DateTime m_now;        // in the last frame
};

/// A countdown with a bar that gets empty.
class TimerWithProgressBehaviour : public UIBehaviourBase {
public:
    void SetTime(base::DateTime finishTime, int32_t durationInSeconds);
    void Tick() override;
    RECORD(TimerWithProgressBehaviour)

private:
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;
    base::DateTime m_finishTime;
    int32_t m_durationInSeconds = 0; // none: the bar stays as it is
};

/// How long ago a message came: it stands at the end of the message's last line, or below when that has no room.
class TimeStampBehaviour : public UIBehaviourBase {
public:
    base::DateTime Time() const noexcept { return m_time; }
    /// Also when the message has another text.
    void SetTime(base::DateTime time);
    void Tick() override;
    RECORD(TimeStampBehaviour)

private:
    std::string TextOf(base::TimeSpan elapsed) const;
    void MakeRoom() const;

    engine::Handle<ZRText> m_label;
    engine::Handle<ZRText> m_messageLabel; // none: it stands alone
    std::string m_timeTemplateID;          // of a text with a place for the time; may be empty

    base::DateTime m_time, m_updateTime;
};

/// Glides to each new value.
class SmoothProgressBar : public StretchingProgressBar {
public:
    void OnInit() override;
    /// Where it goes. Value() is what it shows.
    void SetValue(float share) override;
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
