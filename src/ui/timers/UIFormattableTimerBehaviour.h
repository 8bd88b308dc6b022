#pragma once

#include "ui/texts/ZRText.h"
#include "ui/timers/UITimerBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// ConvertTimeSpan shows the two largest units, such as days and hours.
ENUM(OutputTimeFormat, int32_t, Undefined, Seconds, Minutes, MinutesAndSeconds, HoursAndMinutes, ConvertTimeSpan = 10)

/// A countdown with a custom format.
class UIFormattableTimerBehaviour : public UITimerBehaviour {
public:
    RECORD(UIFormattableTimerBehaviour)

protected:
    static constexpr int32_t TimeSpanAccuracy = 2;
    std::string GetTimeText(base::TimeSpan remaining) const override;
    bool HasSameTimeText(base::TimeSpan remaining) const override;

    OutputTimeFormat m_formatType = OutputTimeFormat::Undefined;
    std::string m_formatString = "F0"; // the format of the numbers
    std::string m_localizationString;  // the localisation key of a text with a placeholder for the time; can be empty

private:
    std::string FormattedTime(base::TimeSpan remaining) const;
};

/// A countdown with a custom format on a canvas.
class UIFormattableCanvasTimerBehaviour : public UIFormattableTimerBehaviour {
public:
    RECORD(UIFormattableCanvasTimerBehaviour)

protected:
    void SetTimerLabelActivity(bool isActive) override { m_canvasTimerLabel->GetObject().SetActive(isActive); }
    void UpdateTimerLabel(base::TimeSpan remaining) override { m_canvasTimerLabel->SetText(GetTimeText(remaining)); }

    engine::Handle<ZRText> m_canvasTimerLabel;
};

/// Uses the clock of the battle, which can be paused.
class UIFormattableScalableTimerBehaviour : public UIFormattableCanvasTimerBehaviour {
public:
    class TimeManagerTimerProvider final : public ITimerTimeProvider {
    public:
        base::TimeSpan RemainingTime() const override;
        void UpdateFinishTime(float remainingSeconds) override;
        bool IsFinished() const override;

    private:
        float _finishTime = 0;
    };
    RECORD(UIFormattableScalableTimerBehaviour)

protected:
    ITimerTimeProvider& TimerTimeProvider() override { return m_battleTime; }

private:
    TimeManagerTimerProvider m_battleTime;
};

}

using BX::Core::Engine::UILegacy::UIFormattableTimerBehaviour;
