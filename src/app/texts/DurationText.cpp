/*
 * Writes durations with translated unit words, and colours as hexadecimal digits. ConvertTimeSpan
 * only shortens and clamps its input, then leaves the writing to ConvertTimeSpanFull, while
 * ConvertTimeSpanMinimized picks a single unit by itself.
 */
#include "app/texts/DurationText.h"

#include "app/texts/StringExt.h"
#include "game/data/util/TimeSpanExtensions.h"

namespace ZR_Client::Utils {

using base::TimeSpan;

std::string StringUtils::ConvertTimeSpanFull(TimeSpan time) {
    // The steps below skip counts that aren't above 0, so a negative time is made positive first:
    // -90 s becomes "-" and the text for 1 minute 30 seconds.
    if (time < TimeSpan::Zero) return "-" + ConvertTimeSpanFull(TimeSpan::Zero - time);
    std::string text;
    const auto add = [&](int32_t count, const char* unit) {
        if (count > 0) text += std::to_string(count) + StringExt::Translate(unit) + " ";
    };
    add(time.Days(), "days_short");
    add(time.Hours(), "hours_short");
    add(time.Minutes(), "minutes_short");
    if (time.Seconds() > 0 || text.empty())
        text += std::to_string(time.Seconds()) + StringExt::Translate("seconds_short");
    return text;
}

std::string StringUtils::ConvertTimeSpan(TimeSpan time, int32_t accuracy, bool allowNegative) {
    const TimeSpan floored = ZR_Core::Utils::TimeSpanExtensions::Floor(time, accuracy);
    return ConvertTimeSpanFull(floored < TimeSpan::Zero && !allowNegative ? TimeSpan::Zero : floored);
}

std::string StringUtils::ConvertTimeSpanMinimized(TimeSpan time) {
    const auto write = [](int32_t count, const char* unit) {
        return std::to_string(count) + " " + StringExt::Translate(unit);
    };
    // Exactly 7 days are still written in days. 13 days give 13 / 7 = 1 week, since the division
    // drops the rest.
    if (time.TotalDays() > 7) return write(time.Days() / 7, "weeks_short") + " ";
    if (time.Days() >= 1) return write(time.Days(), "days_short") + " ";
    if (time.Hours() >= 1) return write(time.Hours(), "hours_short") + " ";
    if (time.Minutes() >= 1) return write(time.Minutes(), "minutes_short") + " ";
    return write(time.Seconds(), "seconds_short");
}

std::string StringUtils::ColorDigits(engine::Color color) {
    // The cast truncates: 0.5 * 255 = 127.5 becomes 127, which is written as 7F.
    const auto part = [](float share) { return int32_t(share * 255); };
    return base::Format("{0:X2}{1:X2}{2:X2}{3:X2}", part(color.Red), part(color.Green), part(color.Blue),
                        part(color.Opacity));
}

}
