/*
 * Moves a moment forward by a number of units, or back if the number is negative, by handing it to
 * the DateTime method for that unit.
 */
#include "village/challenges/ChallengePeriods.h"

#include "base/Errors.h"

base::DateTime AddPeriod(base::DateTime moment, ZR_Core::ChallengePeriodType type, int32_t count) {
    switch (type) {
    case ZR_Core::ChallengePeriodType::Second: return moment.AddSeconds(count);
    case ZR_Core::ChallengePeriodType::Minute: return moment.AddMinutes(count);
    case ZR_Core::ChallengePeriodType::Hour: return moment.AddHours(count);
    case ZR_Core::ChallengePeriodType::Day: return moment.AddDays(count);
    // The factor is a double, so the product can't overflow int32_t: 2 weeks become 14.0 days.
    case ZR_Core::ChallengePeriodType::Week: return moment.AddDays(7. * count);
    case ZR_Core::ChallengePeriodType::Month: return moment.AddMonths(count);
    case ZR_Core::ChallengePeriodType::Year: return moment.AddYears(count);
    }
    // Each case returns, so only values without a case get here.
    throw base::Exception("Invalid type: " + base::EnumText(type));
}
