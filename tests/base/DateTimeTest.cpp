/*
 * Tests time spans, dates and their text forms in units of 100 ns, including the limits of both
 * ranges. Dates carry a kind that says whether they are UTC, local or unspecified, and tests that
 * convert between them need a known time zone. For those, a fixture sets the zone of the whole
 * process and puts UTC in its place afterwards.
 */
#include "base/DateTime.h"

#include "base/Clock.h"
#include "base/Errors.h"

#include <ctime>

#include <gtest/gtest.h>

namespace base {
namespace {

/// Sets the device's time zone for one test: UTC+1, with summer time.
struct CentralEurope : testing::Test {
    // In this notation the sign is reversed: CET-1 lies one hour ahead of UTC. Summer time begins
    // on the last Sunday of March and ends on the last Sunday of October at 3:00.
    CentralEurope() { SetTimeZone("CET-1CEST,M3.5.0,M10.5.0/3"); }
    ~CentralEurope() override { SetTimeZone("UTC0"); }
    static void SetTimeZone(const char* zone) {
        setenv("TZ", zone, 1);
        // The C library takes over the changed variable here.
        tzset();
    }
};

TEST(TimeSpan, IsWrittenAsTextAndReadBack) {
    // Parts are added up and written anew: -50 h and -1 s give -2 days, 2 hours and 1 second. The
    // smallest value is one tick further from zero than the largest, so its text must be read
    // without negating a positive span.
    const std::pair<TimeSpan, const char*> cases[] = {
        {TimeSpan(0, 1, 30), "00:01:30"},
        {TimeSpan(-50, 0, -1), "-2.02:00:01"},
        {TimeSpan::FromMilliseconds(1.5), "00:00:00.0020000"}, // rounded to whole milliseconds
        {TimeSpan(-1), "-00:00:00.0000001"},
        {TimeSpan::MinValue, "-10675199.02:48:05.4775808"},
        {TimeSpan::MaxValue, "10675199.02:48:05.4775807"},
    };
    for (const auto& [span, text] : cases) {
        EXPECT_EQ(span.ToString(), text);
        EXPECT_EQ(TimeSpan::Parse(text), span);
    }
    // A single number means days, two parts are hours and minutes.
    EXPECT_EQ(TimeSpan::Parse(" 7 "), TimeSpan::FromDays(7));
    EXPECT_EQ(TimeSpan::Parse("6:5"), TimeSpan(6, 5, 0));
    // Hours end at 23 and minutes at 59. The long text is one tick above the largest span.
    for (const char* text : {"", "1:", "24:00:00", "00:60:00", "10675199.02:48:05.4775808", "1.5", "--1", "00:01:30x"})
        EXPECT_FALSE(TimeSpan::TryParse(text)) << text;
}

TEST(TimeSpan, RejectsValuesOutOfRange) {
    EXPECT_THROW(TimeSpan::MaxValue + TimeSpan(1), OverflowException);
    // The result would be one tick larger than MaxValue.
    EXPECT_THROW(-TimeSpan::MinValue, OverflowException);
    EXPECT_THROW(TimeSpan::FromDays(1e9), OverflowException);
    EXPECT_THROW(TimeSpan::FromSeconds(NAN), OverflowException);
}

TEST(DateTime, IsWrittenByPattern) {
    // The added ticks are 0.12345 s. The ISO form omits the trailing zeros of the fraction and
    // ends with Z for UTC.
    const DateTime date = DateTime(2026, 12, 8, 0, 29, 5, DateTimeKind::Utc) + TimeSpan(1'234'500);
    // In the patterns, "hh" counts to 12, so 00:29 is written as 12:29, and quoted text is copied.
    // A quote that isn't closed lasts to the end.
    const std::pair<std::string_view, const char*> cases[] = {
        {DateTime::General, "12/08/2026 00:29:05"},
        {DateTime::Iso8601, "2026-12-08T00:29:05.12345Z"},
        {"yyyy-MM-dd HH:mm:ss.fffff", "2026-12-08 00:29:05.12345"},
        {"yyyy-MM-ddThhmmss.fff", "2026-12-08T122905.123"},
        {"d.M 'day' H", "8.12 day 0"},
        {"'open", "open"},
        {"ddd, dd MMM yy h:mm tt", "Tue, 08 Dec 26 12:29 AM"},
        {"dddd, d MMMM", "Tuesday, 8 December"},
    };
    for (const auto& [pattern, text] : cases) EXPECT_EQ(date.ToString(pattern), text);
    // These limits have no kind, so no offset follows the time. The next one also omits its
    // fraction, which is zero.
    EXPECT_EQ(DateTime::MaxValue.ToString(DateTime::Iso8601), "9999-12-31T23:59:59.9999999");
    EXPECT_EQ(DateTime::MinValue.ToString(DateTime::Iso8601), "0001-01-01T00:00:00");
}

TEST_F(CentralEurope, DatesAreReadInTheirUsualForms) {
    const DateTime morning(2026, 7, 1, 9, 30);
    // Texts with an offset become local times: 09:30 at +05:30 is 04:00 UTC, which is 06:00 in
    // summer here. A fraction is cut after seven digits. The limits stay as they are, whatever
    // their offset.
    const std::tuple<const char*, DateTime, DateTimeKind> cases[] = {
        {"2026-07-01T09:30:00", morning, DateTimeKind::Unspecified},
        {"2026-07-01 09:30", morning, DateTimeKind::Unspecified},
        {"07/01/2026 09:30:00", morning, DateTimeKind::Unspecified},
        {" 7/1/2026 ", morning.Date(), DateTimeKind::Unspecified},
        {"2026-07-01T09:30:00.123456789Z", morning + TimeSpan(1'234'567), DateTimeKind::Utc},
        {"2026-07-01T09:30:00+05:30", DateTime(2026, 7, 1, 6, 0), DateTimeKind::Local},
        {"0001-01-01T00:00:00+01:00", DateTime::MinValue, DateTimeKind::Local},
        {"9999-12-31T23:59:59.9999999-12:00", DateTime::MaxValue, DateTimeKind::Local},
        {"2026-07-01T09:30:00-0100", DateTime(2026, 7, 1, 12, 30), DateTimeKind::Local},
        {"7/1/2026 9:30:00 AM", morning, DateTimeKind::Unspecified},
        {"7/1/2026 12:00:00 AM", morning.Date(), DateTimeKind::Unspecified},
        {"7/1/2026 12:30 PM", morning.AddHours(3), DateTimeKind::Unspecified},
        {"Wed, 01 Jul 2026 09:30:00 GMT", morning, DateTimeKind::Utc},
        {"Wednesday, 01 July 2026", morning.Date(), DateTimeKind::Unspecified},
    };
    for (const auto& [text, date, kind] : cases) {
        EXPECT_EQ(DateTime::Parse(text), date) << text;
        // Dates compare equal regardless of their kind, so the kind needs its own check.
        EXPECT_EQ(DateTime::Parse(text).Kind(), kind) << text;
    }
    // Among these are a leap day in a common year, the hour 24, an offset of 15 hours and an
    // afternoon time with the hour 13.
    for (const char* text : {"", "now", "2026-02-29", "2026-13-01", "0000-01-01", "2026-07-01T24:00:00",
                             "2026-07-01T09", "2026-07-01T09:30:00+5", "2026-07-01T09:30:00+15:00", "99/99/2026",
                             "2026-07-01T09:30:00Zx", "7/1/2026 13:30 PM"})
        EXPECT_FALSE(DateTime::TryParse(text)) << text;
}

TEST(DateTime, AddsByTheCalendar) {
    // February has no 31st, so the result is the last day of that month. The same happens when a
    // leap day moves to a common year.
    EXPECT_EQ(DateTime(2024, 1, 31).AddMonths(1), DateTime(2024, 2, 29));
    EXPECT_EQ(DateTime(2024, 2, 29).AddYears(-1), DateTime(2023, 2, 28));
    EXPECT_EQ(DateTime(2023, 12, 31, 23, 59, 59).AddSeconds(1), DateTime(2024, 1, 1));
    EXPECT_EQ(DateTime(2024, 12, 31).DayOfYear(), 366);
    EXPECT_EQ(DateTime(2026, 12, 23).DayOfWeek(), DayOfWeek::Wednesday);
    EXPECT_EQ(DateTime(2026, 1, 1, 0, 0, 0, DateTimeKind::Utc).AddDays(1).Kind(), DateTimeKind::Utc);
    EXPECT_THROW(DateTime::MaxValue + TimeSpan(1), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime::MinValue.AddYears(-1), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime::MinValue.AddYears(INT32_MAX), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime(2023, 2, 29), ArgumentOutOfRangeException);
}

TEST_F(CentralEurope, LocalTimesLeadBackToTheSameMoment) {
    const DateTime summer(2026, 7, 1, 12, 0, 0, DateTimeKind::Utc);
    EXPECT_EQ(summer.ToLocalTime().ToString(DateTime::Iso8601), "2026-07-01T14:00:00+02:00");
    // Six months later it is winter, with an offset of one hour instead of two.
    EXPECT_EQ(summer.AddMonths(6).ToLocalTime().Hour(), 13);

    // On 25 October, one hour occurs twice. Ireland's time zone treats winter time as the exception.
    const DateTime first(2026, 10, 25, 0, 30, 0, DateTimeKind::Utc);
    for (const auto& [zone, hour] : {std::pair("IST-1GMT0,M10.5.0,M3.5.0/1", 1), {"CET-1CEST,M3.5.0,M10.5.0/3", 2}}) {
        SetTimeZone(zone);
        // Both moments show the same local time: in Central Europe, 00:30 UTC is 02:30 at +2 and
        // 01:30 UTC is 02:30 at +1. The local value must therefore remember which of the two it
        // means, or one of them would come back an hour off.
        for (const DateTime moment : {first, first.AddHours(1)}) {
            EXPECT_EQ(moment.ToLocalTime(), DateTime(2026, 10, 25, hour, 30)) << zone;
            EXPECT_EQ(moment.ToLocalTime().ToUniversalTime(), moment) << zone;
        }
    }
    // On 29 March, 02:30 doesn't exist.
    EXPECT_EQ(DateTime(2026, 3, 29, 2, 30).ToUniversalTime(), DateTime(2026, 3, 29, 1, 30));
    // The first and the last date mean "never", so they are the same in all time zones.
    for (const char* zone : {"CET-1CEST,M3.5.0,M10.5.0/3", "EST5EDT,M3.2.0,M11.1.0", "IST-5:30"})
        for (const DateTime limit : {DateTime::MinValue, DateTime::MaxValue}) {
            // Needed in each pass, because the end of the pass switches to another zone.
            SetTimeZone(zone);
            const DateTime local = limit.ToLocalTime();
            EXPECT_EQ(local, limit) << zone;
            EXPECT_EQ(limit.ToUniversalTime(), limit) << zone;
            const std::string written = local.ToString(DateTime::Iso8601);
            SetTimeZone("EST5");
            // The text was written in one zone and is read in another, five hours behind UTC, and
            // still has to give the limit.
            EXPECT_EQ(DateTime::Parse(written), limit) << zone;
        }
    SetTimeZone("CET-1CEST,M3.5.0,M10.5.0/3");
    EXPECT_EQ(DateTime::MinValue.WithKind(DateTimeKind::Local).ToString(DateTime::Iso8601),
              "0001-01-01T00:00:00+01:00");
}

TEST(Clock, AgreesWithTheSystem) {
    const DateTime now = Clock::Device().UtcNow();
    // std::time counts whole seconds and is read a little later, hence the tolerance.
    EXPECT_NEAR((now - DateTime::UnixEpoch).TotalSeconds(), static_cast<double>(std::time(nullptr)), 2);
    EXPECT_EQ(now.Kind(), DateTimeKind::Utc);
}

}
}
