#pragma once

#include "base/Enum.h"

#include <algorithm>
#include <chrono>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

// Dates and durations, counted in ticks of 100 nanoseconds. Use a base::Clock to get the current time.

namespace base {

/// A duration, which may be negative.
class TimeSpan {
public:
    static constexpr int64_t TicksPerMillisecond = 10'000;
    static constexpr int64_t TicksPerSecond = 1000 * TicksPerMillisecond;
    static constexpr int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr int64_t TicksPerDay = 24 * TicksPerHour;
    static const TimeSpan Zero, MinValue, MaxValue;

    constexpr TimeSpan() noexcept = default;
    constexpr explicit TimeSpan(int64_t ticks) noexcept : m_ticks(ticks) {}
    constexpr TimeSpan(int32_t hours, int32_t minutes, int32_t seconds) noexcept
        : m_ticks(hours * TicksPerHour + minutes * TicksPerMinute + seconds * TicksPerSecond) {}

    // Allows durations such as 90s or 250ms in code, and lets timers and waits take a TimeSpan as nanoseconds.
    template <class R, class P>
    constexpr TimeSpan(std::chrono::duration<R, P> duration) noexcept
        : m_ticks(std::chrono::duration_cast<Tick>(duration).count()) {}
    constexpr operator std::chrono::nanoseconds() const noexcept {
        constexpr Tick MaxTicks = std::chrono::duration_cast<Tick>(std::chrono::nanoseconds::max());
        return std::clamp(Tick(m_ticks), -MaxTicks, MaxTicks);
    }

    // Rounded to whole milliseconds, halves away from zero. These functions throw OverflowException if the result is
    // out of range.
    static TimeSpan FromMilliseconds(double milliseconds);
    static TimeSpan FromSeconds(double seconds) { return FromMilliseconds(seconds * 1e3); }
    static TimeSpan FromMinutes(double minutes) { return FromMilliseconds(minutes * 6e4); }
    static TimeSpan FromHours(double hours) { return FromMilliseconds(hours * 3.6e6); }
    static TimeSpan FromDays(double days) { return FromMilliseconds(days * 8.64e7); }

    constexpr int64_t Ticks() const noexcept { return m_ticks; }

    // The components of the duration: 90 seconds have 1 minute and 30 seconds. All have the same sign.
    constexpr int32_t Days() const noexcept { return static_cast<int32_t>(m_ticks / TicksPerDay); }
    constexpr int32_t Hours() const noexcept { return static_cast<int32_t>(m_ticks / TicksPerHour % 24); }
    constexpr int32_t Minutes() const noexcept { return static_cast<int32_t>(m_ticks / TicksPerMinute % 60); }
    constexpr int32_t Seconds() const noexcept { return static_cast<int32_t>(m_ticks / TicksPerSecond % 60); }
    constexpr int32_t Milliseconds() const noexcept {
        return static_cast<int32_t>(m_ticks / TicksPerMillisecond % 1000);
    }

    // The total duration in a single unit.
    constexpr double TotalDays() const noexcept { return static_cast<double>(m_ticks) / TicksPerDay; }
    constexpr double TotalHours() const noexcept { return static_cast<double>(m_ticks) / TicksPerHour; }
    constexpr double TotalMinutes() const noexcept { return static_cast<double>(m_ticks) / TicksPerMinute; }
    constexpr double TotalSeconds() const noexcept { return static_cast<double>(m_ticks) / TicksPerSecond; }
    constexpr double TotalMilliseconds() const noexcept { return static_cast<double>(m_ticks) / TicksPerMillisecond; }

    // These throw OverflowException if the result is out of range.
    friend TimeSpan operator+(TimeSpan a, TimeSpan b);
    friend TimeSpan operator-(TimeSpan a, TimeSpan b);
    friend TimeSpan operator-(TimeSpan a) { return TimeSpan() - a; }
    TimeSpan& operator+=(TimeSpan other) { return *this = *this + other; }
    TimeSpan& operator-=(TimeSpan other) { return *this = *this - other; }
    friend constexpr auto operator<=>(TimeSpan, TimeSpan) noexcept = default;

    /// "00:01:30", with days and a fraction if there are any: "-2.00:01:30.5000000".
    std::string ToString() const;
    /// Reads the form of ToString, also without seconds. A single number is a number of days.
    static std::optional<TimeSpan> TryParse(std::string_view text);
    /// Throws FormatException for an invalid text.
    static TimeSpan Parse(std::string_view text);

private:
    using Tick = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;
    int64_t m_ticks = 0;
};
inline constexpr TimeSpan TimeSpan::Zero{};
inline constexpr TimeSpan TimeSpan::MinValue{INT64_MIN};
inline constexpr TimeSpan TimeSpan::MaxValue{INT64_MAX};

ENUM(DateTimeKind, uint8_t, Unspecified, Utc, Local)
ENUM(DayOfWeek, int32_t, Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday)

/// A date and time between the years 1 and 9999. The kind says whether it is UTC, local or unspecified; comparisons,
/// differences and components ignore it.
class DateTime {
public:
    // Patterns. Letters stand for components: yyyy (or yy) MM dd HH hh (12-hour) mm ss tt (AM or PM), MMM and ddd for
    // short names and MMMM and dddd for full ones, fff for digits of the fraction of a second, .FFF for the same
    // without trailing zeros, K for the zone ("Z", "+03:00" or nothing). A single letter instead of two omits a leading
    // zero. Text in single quotes and everything else is copied as is.
    static constexpr std::string_view General = "MM/dd/yyyy HH:mm:ss";
    static constexpr std::string_view Iso8601 = "yyyy-MM-ddTHH:mm:ss.FFFFFFFK";

    static const DateTime MinValue, MaxValue, UnixEpoch;

    constexpr DateTime() noexcept = default;
    /// Throws ArgumentOutOfRangeException if the ticks are outside the years 1 to 9999.
    constexpr explicit DateTime(int64_t ticks, DateTimeKind kind = DateTimeKind::Unspecified)
        : m_bits(static_cast<uint64_t>(ticks) | static_cast<uint64_t>(kind) << KindShift) {
        if (ticks < 0 || ticks > MaxTicks) ThrowOutOfRange();
    }
    /// Throws ArgumentOutOfRangeException if the date or time doesn't exist.
    DateTime(int32_t year, int32_t month, int32_t day, int32_t hour = 0, int32_t minute = 0, int32_t second = 0,
             DateTimeKind kind = DateTimeKind::Unspecified);

    constexpr int64_t Ticks() const noexcept { return static_cast<int64_t>(m_bits & TicksMask); }
    constexpr DateTimeKind Kind() const noexcept {
        return m_bits >> 63 ? DateTimeKind::Local : static_cast<DateTimeKind>(m_bits >> KindShift);
    }

    int32_t Year() const noexcept;
    int32_t Month() const noexcept;
    int32_t Day() const noexcept;
    int32_t DayOfYear() const noexcept;
    constexpr base::DayOfWeek DayOfWeek() const noexcept {
        return static_cast<base::DayOfWeek>((Ticks() / TimeSpan::TicksPerDay + 1) % 7);
    }
    constexpr int32_t Hour() const noexcept { return TimeOfDay().Hours(); }
    constexpr int32_t Minute() const noexcept { return TimeOfDay().Minutes(); }
    constexpr int32_t Second() const noexcept { return TimeOfDay().Seconds(); }
    constexpr TimeSpan TimeOfDay() const noexcept { return TimeSpan(Ticks() % TimeSpan::TicksPerDay); }
    /// This day at midnight.
    DateTime Date() const { return *this - TimeOfDay(); }

    // These keep the kind, and throw ArgumentOutOfRangeException if the result is outside the years 1 to 9999.
    DateTime AddMilliseconds(double milliseconds) const { return *this + TimeSpan::FromMilliseconds(milliseconds); }
    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }
    DateTime AddMinutes(double minutes) const { return *this + TimeSpan::FromMinutes(minutes); }
    DateTime AddHours(double hours) const { return *this + TimeSpan::FromHours(hours); }
    DateTime AddDays(double days) const { return *this + TimeSpan::FromDays(days); }
    /// Uses the last day of the month if the resulting month is too short.
    DateTime AddMonths(int64_t months) const;
    DateTime AddYears(int32_t years) const { return AddMonths(12 * int64_t{years}); }
    friend DateTime operator+(DateTime date, TimeSpan span);
    friend DateTime operator-(DateTime date, TimeSpan span) { return date + -span; }
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) noexcept { return TimeSpan(a.Ticks() - b.Ticks()); }
    DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    DateTime& operator-=(TimeSpan span) { return *this = *this - span; }

    friend constexpr bool operator==(DateTime a, DateTime b) noexcept { return a.Ticks() == b.Ticks(); }
    friend constexpr auto operator<=>(DateTime a, DateTime b) noexcept { return a.Ticks() <=> b.Ticks(); }

    // These use the device's time zone. ToUniversalTime treats an unspecified date as local, ToLocalTime as UTC.
    DateTime ToUniversalTime() const;
    DateTime ToLocalTime() const;
    /// The difference between this time and UTC.
    TimeSpan UtcOffset() const;
    /// Changes only the kind, without a conversion.
    DateTime WithKind(DateTimeKind kind) const { return DateTime(Ticks(), kind); }

    std::string ToString(std::string_view pattern = General) const;
    /// Reads ISO 8601 and the general pattern, both also without the time or the seconds, and dates with names, such as
    /// "Tue, 3 Mar 2026 10:00:00 GMT". A text with "Z" or "GMT" becomes UTC, one with an offset becomes the
    /// corresponding local time, and one with neither is unspecified.
    static std::optional<DateTime> TryParse(std::string_view text);
    static std::optional<DateTime> TryParse(std::string_view text, std::string_view pattern);
    /// Throws FormatException for an invalid text.
    static DateTime Parse(std::string_view text);

private:
    static constexpr int KindShift = 62;
    static constexpr uint64_t TicksMask = (uint64_t{1} << KindShift) - 1;
    static constexpr uint64_t LocalSummer = uint64_t{3} << KindShift;
    static constexpr int64_t MaxTicks = 3652059 * TimeSpan::TicksPerDay - 1;
    [[noreturn]] static void ThrowOutOfRange();
    /// Converts a time in UTC to local time. The ticks may be some hours out of range: 0001-01-01T01:00+03:00 is before
    /// the year 1 in UTC.
    static DateTime LocalFromUtc(int64_t utcTicks);

    // The two highest bits hold the kind. Both are set for a local time that was converted from UTC during summer time,
    // so that the hour which is repeated in autumn converts back to the same moment.
    uint64_t m_bits = 0;
};
inline constexpr DateTime DateTime::MinValue{};
inline constexpr DateTime DateTime::MaxValue{MaxTicks};
inline constexpr DateTime DateTime::UnixEpoch{719162 * TimeSpan::TicksPerDay, DateTimeKind::Utc};

}

template <> struct std::hash<base::TimeSpan> {
    size_t operator()(base::TimeSpan span) const noexcept { return std::hash<int64_t>()(span.Ticks()); }
};
template <> struct std::hash<base::DateTime> {
    size_t operator()(base::DateTime date) const noexcept { return std::hash<int64_t>()(date.Ticks()); }
};
