/*
 * Converts game times to the device's clock, tests ranges and draws random times. The conversion
 * carries over the distance from the game's present, not the time itself. The yearly test first
 * maps its three times to year 1, and both random draws share one helper.
 */
#include "app/utils/DateTimeExtensions.h"

#include "base/Clock.h"
#include "core/utils/RandomUtils.h"
#include "game/data/util/ITimeController.h"

using base::DateTime;
using BX::Core::RandomUtils;

DateTime DateTimeExtensions::UtcToLocal(DateTime utcTime) {
    const base::TimeSpan timeFromNow = utcTime - BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow();
    // By the device's clock, which may differ from the game's.
    return (base::Clock::Device().UtcNow() + timeFromNow).ToLocalTime();
}

std::string DateTimeExtensions::FormatChatDateTime(DateTime utcTime) {
    return UtcToLocal(utcTime).ToString("dd/MM/yyyy HH:mm:ss");
}

DateTime DateTimeExtensions::NormalizeYear(DateTime time) {
    // Year 1 isn't a leap year, so 29 February would be invalid there.
    const int32_t day = time.Month() == 2 ? std::min(time.Day(), 28) : time.Day();
    return DateTime(1, time.Month(), day) + time.TimeOfDay();
}

bool DateTimeExtensions::InRange(DateTime time, DateTime begin, DateTime end, bool ignoreYear) {
    if (!ignoreYear) return begin <= time && time <= end;
    time = NormalizeYear(time), begin = NormalizeYear(begin), end = NormalizeYear(end);
    // An end in an earlier month means that the range wraps: from December to February, 15 January
    // passes through `time <= end`.
    return end.Month() >= begin.Month() ? begin <= time && time <= end : time <= end || time >= begin;
}

bool DateTimeExtensions::InRangeDaily(DateTime time, DateTime begin, DateTime end) {
    const auto secondOfDay = [](DateTime dateTime) {
        return dateTime.TimeOfDay().Ticks() / base::TimeSpan::TicksPerSecond;
    };
    // Compares whole seconds, so a time of 12:00:00.5 is already outside if `end` is at
    // 12:00:00.9.
    const bool isInDay = secondOfDay(begin) <= secondOfDay(time) && secondOfDay(time) < secondOfDay(end);
    return isInDay || (begin <= time && time < end);
}

static DateTime AddRandomly(DateTime time, int32_t minMinutes, int32_t maxMinutes) {
    return time.AddMinutes(RandomUtils::GetRandomNumber(minMinutes, maxMinutes))
        .AddSeconds(RandomUtils::GetRandomNumber(0, 60));
}

DateTime DateTimeExtensions::GetRandomTimeInRange(DateTime begin, DateTime end) {
    return AddRandomly(begin, 0, static_cast<int32_t>((end - begin).TotalMinutes()));
}

DateTime DateTimeExtensions::GetRandomTimeInRange(DateTime time, int32_t minutes) {
    return AddRandomly(time, -minutes, minutes);
}
