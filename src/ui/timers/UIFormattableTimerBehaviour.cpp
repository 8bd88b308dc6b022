/*
 * Formats a countdown in a chosen unit and decides when its text has to be rewritten. The base
 * class asks HasSameTimeText first, and gets to GetTimeText only if the answer is false, so a new
 * format needs a case in both switches. The scalable variant replaces the device's clock with a
 * provider that reads the battle's.
 */
#include "ui/timers/UIFormattableTimerBehaviour.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "game/battle/session/TimeManager.h"
#include "game/data/util/TimeSpanExtensions.h"

namespace BX::Core::Engine::UILegacy {

using base::TimeSpan;
using ZR_Core::Managers::TimeManager;

DESCRIBE(UIFormattableTimerBehaviour, Base<UITimerBehaviour>, m_formatType, m_formatString, m_localizationString)
DESCRIBE(UIFormattableCanvasTimerBehaviour, Base<UIFormattableTimerBehaviour>, m_canvasTimerLabel)
DESCRIBE(UIFormattableScalableTimerBehaviour, Base<UIFormattableCanvasTimerBehaviour>)

std::string UIFormattableTimerBehaviour::GetTimeText(TimeSpan remaining) const {
    const std::string time = FormattedTime(remaining);
    return m_localizationString.empty() ? time
                                        : StringExt::SetMessageArgs(StringExt::Translate(m_localizationString), time);
}

std::string UIFormattableTimerBehaviour::FormattedTime(TimeSpan remaining) const {
    const auto write = [this](auto number) { return base::ToText(number, m_formatString); };
    switch (m_formatType) {
    case OutputTimeFormat::Seconds: return write(remaining.TotalSeconds());
    case OutputTimeFormat::Minutes: return write(remaining.TotalMinutes());
    case OutputTimeFormat::MinutesAndSeconds:
        // The cast drops the fraction before formatting: 1 minute 45 seconds is 1.75 minutes,
        // which "F0" would round to 2, but the result is "1:45".
        return write(int64_t(remaining.TotalMinutes())) + ":" + write(remaining.Seconds());
    case OutputTimeFormat::HoursAndMinutes:
        // Total hours go on past a day, so 25 hours 30 minutes gives "25:30".
        return write(int64_t(remaining.TotalHours())) + ":" + write(remaining.Minutes());
    case OutputTimeFormat::ConvertTimeSpan:
        return ZR_Client::Utils::StringUtils::ConvertTimeSpan(remaining, TimeSpanAccuracy);
    default: Assert::Throw("Unknown OutputTimeFormat: " + base::EnumText(m_formatType)); return "N/A";
    }
}

// Compares whole units by integer division: for Seconds, 61.9 and 61.2 both give 61 and count as
// the same, while 60.9 gives 60 and causes an update.
bool UIFormattableTimerBehaviour::HasSameTimeText(TimeSpan remaining) const {
    // LastUpdateTime is the remaining time that the label shows.
    const auto isSame = [&](int64_t ticks) { return remaining.Ticks() / ticks == LastUpdateTime.Ticks() / ticks; };
    switch (m_formatType) {
    case OutputTimeFormat::Seconds:
    case OutputTimeFormat::MinutesAndSeconds: return isSame(TimeSpan::TicksPerSecond);
    case OutputTimeFormat::Minutes:
    case OutputTimeFormat::HoursAndMinutes: return isSame(TimeSpan::TicksPerMinute);
    case OutputTimeFormat::ConvertTimeSpan: {
        using ZR_Core::Utils::TimeSpanExtensions;
        // The accuracy must match the one in FormattedTime, so that parts too small to be shown
        // cause no update.
        return TimeSpanExtensions::Floor(remaining, TimeSpanAccuracy) ==
               TimeSpanExtensions::Floor(LastUpdateTime, TimeSpanAccuracy);
    }
    // Never the same, so that the update goes on to FormattedTime, which reports the unknown
    // format.
    default: return false;
    }
}

TimeSpan UIFormattableScalableTimerBehaviour::TimeManagerTimerProvider::RemainingTime() const {
    // Rounds to the nearest second: 2.4 gives 2. With 0.4 seconds left this is already zero,
    // although IsFinished is still false.
    return TimeSpan::FromSeconds(std::nearbyint(_finishTime - TimeManager::BattleHostTime()));
}

void UIFormattableScalableTimerBehaviour::TimeManagerTimerProvider::UpdateFinishTime(float remainingSeconds) {
    _finishTime = TimeManager::BattleHostTime() + remainingSeconds;
}

bool UIFormattableScalableTimerBehaviour::TimeManagerTimerProvider::IsFinished() const {
    return TimeManager::BattleHostTime() >= _finishTime;
}

}
