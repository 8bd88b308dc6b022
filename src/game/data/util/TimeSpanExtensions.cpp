/*
 * Both roundings run the same loop from days down to seconds and rebuild the span from the units
 * they keep; they differ just in what is added to the last one.
 */
#include "game/data/util/TimeSpanExtensions.h"

namespace ZR_Core::Utils {

using base::TimeSpan;

/// For the cases in which `addToLast` isn't added, see Ceilling in the header.
static TimeSpan RoundToUnits(TimeSpan span, int32_t accuracy, int32_t addToLast) {
    struct {
        int64_t Count;
        int64_t Ticks;
    } const units[] = {{span.Days(), TimeSpan::TicksPerDay},
                       {span.Hours(), TimeSpan::TicksPerHour},
                       {span.Minutes(), TimeSpan::TicksPerMinute},
                       {span.Seconds(), TimeSpan::TicksPerSecond}};
    int64_t ticks = 0;
    int32_t unitIndex = 0; // counted from the first unit that isn't 0
    // A 0 after the first unit still uses up a place: with accuracy 2, 1 day 0 h 5 min gives 1
    // day. Sums carry over by themselves: Ceilling turns 1 h 59 min 30 s into 1 h + 60 min, which
    // is 2 h.
    for (const auto& [count, size] : units) {
        if (unitIndex == 0 && count == 0) continue;
        if (unitIndex == 0)
            ticks = count * size;
        else if (count != 0 && unitIndex < accuracy)
            ticks += (unitIndex == accuracy - 1 ? count + addToLast : count) * size;
        ++unitIndex;
    }
    return TimeSpan(ticks);
}

TimeSpan TimeSpanExtensions::Floor(TimeSpan span, int32_t accuracy) { return RoundToUnits(span, accuracy, 0); }
TimeSpan TimeSpanExtensions::Ceilling(TimeSpan span, int32_t accuracy) { return RoundToUnits(span, accuracy, 1); }

}
