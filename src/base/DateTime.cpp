/*
 * Calculates with dates and durations in ticks of 100 ns, converts them between UTC and the
 * device's time zone, and formats and parses them. A DateTime packs its ticks and its kind into
 * one integer; a special kind value marks local times shortly before the clock is set back, so
 * that the repeated hour stays unambiguous. ToString and TryParse split a pattern with the same
 * PopPatternPiece, then hand each piece to AppendPiece or ReadPiece. Parsing collects its values
 * in Parts and checks them together in ToTicks.
 */
#include "base/DateTime.h"

#include "base/Errors.h"
#include "base/Text.h"

#include <charconv>
#include <ctime>

namespace base {

namespace {
using std::chrono::sys_days;

constexpr int64_t EpochTicks = DateTime::UnixEpoch.Ticks();

std::chrono::year_month_day DayOf(DateTime date) {
    // Divides before subtracting, since division rounds towards zero. Noon on 31 December 1969
    // gives day -1; dividing the difference would give 0, a day too late.
    const auto sinceEpoch = date.Ticks() / TimeSpan::TicksPerDay - EpochTicks / TimeSpan::TicksPerDay;
    return sys_days(std::chrono::days(sinceEpoch));
}

void AppendNumber(std::string& text, int64_t number, size_t width) {
    char digits[24];
    const size_t count = std::to_chars(digits, digits + sizeof digits, number).ptr - digits;
    // Pads with zeros but never cuts: 7 with width 2 gives "07", and 123 stays "123". A minus sign
    // would end up behind the zeros, so callers pass absolute values.
    text.append(width - std::min(width, count), '0').append(digits, count);
}

/// The digits of a fraction of a second.
void AppendFraction(std::string& text, int64_t ticks, size_t width) {
    std::string digits;
    // All seven digits are needed first, or leading zeros would be lost: 500,000 ticks give
    // "0500000", and with width 3 "050". The rest is cut off, not rounded.
    AppendNumber(digits, ticks % TimeSpan::TicksPerSecond, 7);
    text.append(digits, 0, width);
}

/// Reads values from the front of a text. Failed remains set after the first value that is missing.
struct Scanner {
    std::string_view Rest;
    bool Failed = false;

    // Leaves the text unchanged if it doesn't match, so that callers can try alternatives.
    bool Skip(std::string_view literal) {
        if (!Rest.starts_with(literal)) return false;
        Rest.remove_prefix(literal.size());
        return true;
    }
    void Expect(std::string_view literal) { Failed |= !Skip(literal); }
    int32_t Number(size_t minDigits, size_t maxDigits) {
        const size_t count = std::min(Rest.find_first_not_of("0123456789"), Rest.size());
        // Takes no more than maxDigits; further digits are left for the next piece.
        const size_t digits = std::min(count, maxDigits);
        int32_t number = 0;
        if (digits < minDigits || std::from_chars(Rest.data(), Rest.data() + digits, number).ec != std::errc())
            Failed = true;
        Rest.remove_prefix(digits);
        return number;
    }
    /// Reads up to `maxDigits` digits after a decimal point, and returns them as ticks. Only the first seven count.
    int64_t Fraction(size_t minDigits, size_t maxDigits) {
        const size_t sizeBefore = Rest.size();
        // The digits are scaled to seven places: "5" is read as 5 and multiplied by ten six times,
        // which gives 5,000,000 ticks, or half a second.
        int64_t ticks = Number(minDigits, std::min<size_t>(maxDigits, 7));
        for (size_t digits = sizeBefore - Rest.size(); digits < 7; ++digits) ticks *= 10;
        if (maxDigits > 7) Rest.remove_prefix(std::min(Rest.find_first_not_of("0123456789"), Rest.size()));
        return ticks;
    }
    bool Done() const { return !Failed && Rest.empty(); }
};

}

// ---- TimeSpan

TimeSpan TimeSpan::FromMilliseconds(double milliseconds) {
    const double rounded = std::round(milliseconds);
    // The negated comparison also catches NaN, for which every ordered comparison is false. The
    // limit keeps the multiplication below from overflowing.
    if (!(std::abs(rounded) <= static_cast<double>(INT64_MAX / TicksPerMillisecond)))
        throw OverflowException("The duration is too long.");
    return TimeSpan(static_cast<int64_t>(rounded) * TicksPerMillisecond);
}

TimeSpan operator+(TimeSpan a, TimeSpan b) {
    TimeSpan sum;
    if (__builtin_add_overflow(a.m_ticks, b.m_ticks, &sum.m_ticks))
        throw OverflowException("The duration is too long.");
    return sum;
}

TimeSpan operator-(TimeSpan a, TimeSpan b) {
    TimeSpan difference;
    if (__builtin_sub_overflow(a.m_ticks, b.m_ticks, &difference.m_ticks))
        throw OverflowException("The duration is too long.");
    return difference;
}

std::string TimeSpan::ToString() const {
    std::string text = m_ticks < 0 ? "-" : "";
    if (Days()) {
        AppendNumber(text, std::abs(Days()), 1);
        text += '.';
    }
    for (const int32_t part : {Hours(), Minutes(), Seconds()}) {
        AppendNumber(text, std::abs(part), 2);
        text += ':';
    }
    // The loop leaves a colon after the seconds.
    text.pop_back();
    // The remainder is taken before the absolute value, because the absolute value of the smallest
    // tick count doesn't fit into 64 bits.
    if (const int64_t fraction = std::abs(m_ticks % TicksPerSecond)) {
        text += '.';
        AppendFraction(text, fraction, 7);
    }
    return text;
}

std::optional<TimeSpan> TimeSpan::TryParse(std::string_view text) {
    Scanner scanner{Trim(text)};
    const bool isNegative = scanner.Skip("-");
    // "5" means 5 days, "5:30" means 5 hours and 30 minutes, and "1.02:30" means 1 day, 2 hours
    // and 30 minutes. Unsigned numbers leave room to check the total before it is converted.
    uint64_t days = scanner.Number(1, 8), hours = 0, minutes = 0, seconds = 0, fraction = 0;
    if (!scanner.Done()) { // the first number is the hours, unless a point follows
        hours = scanner.Skip(".") ? scanner.Number(1, 2) : std::exchange(days, 0);
        scanner.Expect(":");
        minutes = scanner.Number(1, 2);
        if (scanner.Skip(":")) seconds = scanner.Number(1, 2);
        if (scanner.Skip(".")) fraction = scanner.Fraction(1, 7);
    }
    // Eight digits allow more days than fit; with this limit, the sum below can't exceed the
    // unsigned range.
    if (!scanner.Done() || days > INT64_MAX / TicksPerDay || hours > 23 || minutes > 59 || seconds > 59)
        return std::nullopt;
    const uint64_t ticks =
        days * TicksPerDay + hours * TicksPerHour + minutes * TicksPerMinute + seconds * TicksPerSecond + fraction;
    // The negative range has one more tick than the positive one. Negating the unsigned value
    // below reaches it without signed overflow.
    if (ticks > uint64_t{INT64_MAX} + isNegative) return std::nullopt;
    return TimeSpan(static_cast<int64_t>(isNegative ? 0 - ticks : ticks));
}

TimeSpan TimeSpan::Parse(std::string_view text) {
    if (const auto span = TryParse(text)) return *span;
    throw FormatException("'" + std::string(text) + "' is not a duration.");
}

// ---- DateTime

namespace {
/// The ticks of a date and time, or nullopt if there is no such date or time.
std::optional<int64_t> ToTicks(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second) {
    // Combinations such as 30 February can be built here; ok() rejects them. A leap second, 60, is
    // rejected too.
    const auto date = std::chrono::year(year) / month / day;
    if (year < 1 || year > 9999 || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 ||
        second > 59)
        return std::nullopt;
    return EpochTicks + sys_days(date).time_since_epoch().count() * TimeSpan::TicksPerDay +
           TimeSpan(hour, minute, second).Ticks();
}
}

void DateTime::ThrowOutOfRange() { throw ArgumentOutOfRangeException("date", "The date or time is out of range."); }

DateTime::DateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second,
                   DateTimeKind kind)
    : DateTime(ToTicks(year, month, day, hour, minute, second).value_or(-1), kind) {}

int32_t DateTime::Year() const noexcept { return static_cast<int>(DayOf(*this).year()); }
int32_t DateTime::Month() const noexcept { return static_cast<int32_t>(static_cast<unsigned>(DayOf(*this).month())); }
int32_t DateTime::Day() const noexcept { return static_cast<int32_t>(static_cast<unsigned>(DayOf(*this).day())); }
int32_t DateTime::DayOfYear() const noexcept { return (Date() - DateTime(Year(), 1, 1)).Days() + 1; }

DateTime operator+(DateTime date, TimeSpan span) {
    int64_t ticks;
    if (__builtin_add_overflow(date.Ticks(), span.Ticks(), &ticks) || ticks < 0 || ticks > DateTime::MaxTicks)
        DateTime::ThrowOutOfRange();
    // Replaces the ticks and keeps the kind, with the summer mark if there is one. For a local
    // time, this moves the hands of the clock: 24 hours later is the same time on the next day,
    // even if the clock changes in between.
    date.m_bits = (date.m_bits & ~DateTime::TicksMask) | static_cast<uint64_t>(ticks);
    return date;
}

DateTime DateTime::AddMonths(int64_t months) const {
    constexpr int64_t MaxMonths = 12 * 9999;
    const std::chrono::year_month_day day = DayOf(*this);
    // A move of more than 9999 years leaves the valid range anyway. The limit keeps the calendar
    // arithmetic within its types, and the addition below then throws.
    std::chrono::year_month_day moved = day + std::chrono::months(std::clamp(months, -MaxMonths, MaxMonths));
    // 31 January plus one month would be 31 February, so it becomes the last day of February.
    if (!moved.ok()) moved = moved.year() / moved.month() / std::chrono::last;
    // Adding whole days preserves the time of day and the kind.
    return *this + TimeSpan((sys_days(moved) - sys_days(day)).count() * TimeSpan::TicksPerDay);
}

// ---- Time zones

namespace {
constexpr int64_t SecondsPerDay = 86400;

/// The seconds that local time is ahead of UTC.
int64_t OffsetAt(int64_t utcSeconds) {
    const std::time_t time = utcSeconds;
    std::tm local{};
    localtime_r(&time, &local);
    // The offset in effect at that moment, including summer time.
    return local.tm_gmtoff;
}

/// For the hour that is repeated in autumn, `preferSummer` selects the first pass. The hour that is skipped in spring
/// counts as winter time.
int64_t LocalUtcOffset(int64_t localSeconds, bool preferSummer) {
    // A day on either side shows both offsets if the clock changes near this time. More than one
    // change within these two days isn't considered.
    const int64_t offsetBefore = OffsetAt(localSeconds - SecondsPerDay),
                  offsetAfter = OffsetAt(localSeconds + SecondsPerDay);
    // An offset is valid if it leads to a moment at which it really applies. With offsets of 1 and
    // 2 hours, 02:30 in the repeated hour is valid for both, as 01:30 and 00:30 UTC, so
    // preferSummer decides. In the skipped hour, neither is valid, and the result is winter time.
    const auto isValid = [&](int64_t offset) { return OffsetAt(localSeconds - offset) == offset; };
    const auto [winter, summer] = std::minmax(offsetBefore, offsetAfter);
    return winter != summer && isValid(summer) && (preferSummer || !isValid(winter)) ? summer : winter;
}

int64_t SecondsSinceEpoch(int64_t ticks) {
    // Divides each part first, as in DayOf, so that times before 1970 are rounded down.
    return ticks / TimeSpan::TicksPerSecond - EpochTicks / TimeSpan::TicksPerSecond;
}

/// The first and the last date mean "never", so they are the same in all time zones.
bool IsNever(int64_t ticks) { return ticks == DateTime::MinValue.Ticks() || ticks == DateTime::MaxValue.Ticks(); }
}

TimeSpan DateTime::UtcOffset() const {
    // An unspecified kind counts as local time here, and so in ToUniversalTime, whereas
    // ToLocalTime takes it for UTC.
    if (Kind() == DateTimeKind::Utc) return TimeSpan::Zero;
    const bool isSummer = (m_bits & ~TicksMask) == LocalSummer;
    return TimeSpan(LocalUtcOffset(SecondsSinceEpoch(Ticks()), isSummer) * TimeSpan::TicksPerSecond);
}

DateTime DateTime::ToUniversalTime() const {
    if (IsNever(Ticks())) return DateTime(Ticks(), DateTimeKind::Utc);
    // Near the first or last date, the offset could lead out of the valid range; the result then
    // stops at the limit instead of throwing.
    return DateTime(std::clamp<int64_t>(Ticks() - UtcOffset().Ticks(), 0, MaxTicks), DateTimeKind::Utc);
}

DateTime DateTime::ToLocalTime() const { return Kind() == DateTimeKind::Local ? *this : LocalFromUtc(Ticks()); }

DateTime DateTime::LocalFromUtc(int64_t utcTicks) {
    if (IsNever(utcTicks)) return DateTime(utcTicks, DateTimeKind::Local);
    // The offset is looked up from UTC, where each moment is unique, so no guess about the
    // repeated hour is needed.
    const int64_t utcSeconds = SecondsSinceEpoch(utcTicks), offset = OffsetAt(utcSeconds);
    const int64_t ticks = utcTicks + offset * TimeSpan::TicksPerSecond;
    DateTime local(std::clamp<int64_t>(ticks, 0, MaxTicks), DateTimeKind::Local);
    // Only the last day of summer time needs the mark. tm_isdst wouldn't do: in Ireland, it is set in winter.
    if (offset > OffsetAt(utcSeconds + SecondsPerDay)) local.m_bits |= LocalSummer;
    return local;
}

// ---- Formatting and parsing by pattern

namespace {
constexpr std::string_view Months[] = {"January", "February", "March",     "April",   "May",      "June",
                                       "July",    "August",   "September", "October", "November", "December"};
// Indexed by the value of DayOfWeek, so the order must match it.
constexpr std::string_view Weekdays[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};

/// Returns the first three letters of the name, or the full name for a pattern of more than three letters.
std::string_view ShortenName(std::string_view name, size_t patternLetters) {
    return patternLetters > 3 ? name : name.substr(0, 3);
}

/// A piece of a pattern: a repeated letter, or literal text.
struct PatternPiece {
    char Letter = 0; // 0 for literal text
    size_t Count = 0;
    std::string_view Literal;
};

/// Removes the first piece and returns it. ".FFF" is a single piece, since the point is omitted if there are no digits
/// after it.
PatternPiece PopPatternPiece(std::string_view& pattern) {
    // The pattern must not be empty, since its first letter is read without a check.
    const size_t letterIndex = pattern.starts_with(".F") ? 1 : 0;
    const char letter = pattern[letterIndex];
    if (letter == '\'') {
        // Without a closing quote, the literal extends to the end of the pattern, and the limit
        // below keeps the removal within it. For "'at' H", the literal is "at" and four characters
        // are removed.
        const PatternPiece quoted{.Literal = pattern.substr(1, pattern.find('\'', 1) - 1)};
        pattern.remove_prefix(std::min(quoted.Literal.size() + 2, pattern.size()));
        return quoted;
    }
    // Other letters stand for themselves, one character per piece.
    const bool isComponent = std::string_view("yMdHhmstfFK").find(letter) != std::string_view::npos;
    const size_t end = isComponent ? std::min(pattern.find_first_not_of(letter, letterIndex), pattern.size()) : 1;
    // For ".FFF", the count is 3, without the point. The literal is ignored when the piece has a
    // letter.
    const PatternPiece piece{isComponent ? letter : '\0', end - letterIndex, pattern.substr(0, end)};
    pattern.remove_prefix(end);
    return piece;
}

void AppendZone(std::string& text, DateTime date) {
    // An unspecified kind gets no zone at all, and ReadZone accepts that.
    if (date.Kind() == DateTimeKind::Utc) text += 'Z';
    if (date.Kind() != DateTimeKind::Local) return;
    const TimeSpan offset = date.UtcOffset();
    text += offset < TimeSpan::Zero ? '-' : '+';
    // The sign is already written, and the parts of a negative offset are negative as well.
    AppendNumber(text, std::abs(offset.Hours()), 2);
    text += ':';
    AppendNumber(text, std::abs(offset.Minutes()), 2);
}

void AppendPiece(std::string& text, DateTime date, const PatternPiece& piece) {
    switch (piece.Letter) {
    // Year 2024 gives "24" for "yy" and "2024" for "yyyy".
    case 'y': return AppendNumber(text, piece.Count > 2 ? date.Year() : date.Year() % 100, piece.Count);
    case 'M':
        if (piece.Count > 2) return void(text += ShortenName(Months[date.Month() - 1], piece.Count));
        return AppendNumber(text, date.Month(), piece.Count);
    case 'd':
        if (piece.Count > 2)
            return void(text += ShortenName(Weekdays[static_cast<int>(date.DayOfWeek())], piece.Count));
        return AppendNumber(text, date.Day(), piece.Count);
    case 'H': return AppendNumber(text, date.Hour(), piece.Count);
    // Hour 0 gives 12, 12 stays 12, and 13 gives 1.
    case 'h': return AppendNumber(text, (date.Hour() + 11) % 12 + 1, piece.Count);
    case 'm': return AppendNumber(text, date.Minute(), piece.Count);
    case 's': return AppendNumber(text, date.Second(), piece.Count);
    // A single "t" writes just "A" or "P".
    case 't': return void(text += std::string_view(date.Hour() < 12 ? "AM" : "PM").substr(0, piece.Count));
    case 'f': return AppendFraction(text, date.Ticks(), piece.Count);
    case 'F':
        AppendFraction(text += '.', date.Ticks(), piece.Count);
        // The point stops the search for zeros, so digits before it are never removed. A quarter
        // of a second with "FFF" goes from ".250" to ".25"; a whole second leaves a lone point,
        // which is removed too.
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
        return;
    case 'K': return AppendZone(text, date);
    default: text += piece.Literal;
    }
}

/// The parts of a date that have been read so far.
struct Parts {
    // Parts that the pattern doesn't mention keep these values, so a date without a time means
    // midnight.
    int32_t Year = 1, Month = 1, Day = 1, Hour = 0, Minute = 0, Second = 0;
    int64_t Fraction = 0;
    DateTimeKind Kind = DateTimeKind::Unspecified;
    // Set if the text contains a numeric offset; the result then becomes a local time, whatever
    // Kind says.
    std::optional<TimeSpan> Offset;
    std::optional<bool> IsAfternoon; // only set by AM or PM

    /// The hour on a 24-hour clock.
    int32_t HourOfDay() const {
        // 12 AM becomes 0, 12 PM stays 12, and 3 PM becomes 15. Hours that don't exist on a
        // 12-hour clock become -1, which ToTicks rejects.
        return !IsAfternoon ? Hour : Hour < 1 || Hour > 12 ? -1 : Hour % 12 + *IsAfternoon * 12;
    }
};

/// Reads one of the names and returns its index.
int32_t ReadName(Scanner& scanner, std::span<const std::string_view> names, size_t patternLetters) {
    for (size_t i = 0; i < names.size(); ++i)
        if (scanner.Skip(ShortenName(names[i], patternLetters))) return static_cast<int32_t>(i);
    scanner.Failed = true;
    // A valid index, so callers needn't check it; the failure is kept in the scanner.
    return 0;
}

void ReadZone(Scanner& scanner, Parts& parts) {
    // If none of the forms follows, nothing is read and the kind remains unspecified.
    if (scanner.Skip("Z") || scanner.Skip(" GMT")) {
        parts.Kind = DateTimeKind::Utc;
    } else if (const bool isNegative = scanner.Skip("-"); isNegative || scanner.Skip("+")) {
        const int32_t hours = scanner.Number(2, 2);
        scanner.Failed |= hours > 14;
        // The colon is optional: "+0130" and "+01:30" mean the same.
        scanner.Skip(":");
        const TimeSpan offset(hours, scanner.Number(2, 2), 0);
        parts.Offset = isNegative ? -offset : offset;
    }
}

void ReadPiece(Scanner& scanner, Parts& parts, const PatternPiece& piece) {
    // A single letter accepts one or two digits, so "d" reads both "5" and "17". Longer pieces
    // need exactly as many digits as they have letters.
    const auto number = [&] { return scanner.Number(piece.Count, std::max<size_t>(piece.Count, 2)); };
    switch (piece.Letter) {
    case 'y':
        parts.Year = number();
        // Two-digit years lie between 1950 and 2049: 49 becomes 2049, and 50 becomes 1950.
        if (piece.Count <= 2) parts.Year += parts.Year < 50 ? 2000 : 1900;
        break;
    case 'M': parts.Month = piece.Count > 2 ? ReadName(scanner, Months, piece.Count) + 1 : number(); break;
    case 'd':
        if (piece.Count > 2)
            ReadName(scanner, Weekdays, piece.Count);
        else
            parts.Day = number();
        break;
    case 'h':
    case 'H': parts.Hour = number(); break;
    case 't':
        // Reads both letters, even for a single "t".
        parts.IsAfternoon = scanner.Skip("PM");
        if (!*parts.IsAfternoon) scanner.Expect("AM");
        break;
    case 'm': parts.Minute = number(); break;
    case 's': parts.Second = number(); break;
    case 'f': parts.Fraction = scanner.Fraction(piece.Count, piece.Count); break;
    case 'F':
        // Without a point, the fraction stays 0. Digits after the seventh are skipped, so more
        // precise times can be read too.
        if (scanner.Skip(".")) parts.Fraction = scanner.Fraction(1, 99);
        break;
    case 'K': ReadZone(scanner, parts); break;
    default: scanner.Expect(piece.Literal);
    }
}
}

std::string DateTime::ToString(std::string_view pattern) const {
    std::string text;
    while (!pattern.empty()) AppendPiece(text, *this, PopPatternPiece(pattern));
    return text;
}

std::optional<DateTime> DateTime::TryParse(std::string_view text, std::string_view pattern) {
    Scanner scanner{Trim(text)};
    Parts parts;
    while (!pattern.empty() && !scanner.Failed) ReadPiece(scanner, parts, PopPatternPiece(pattern));
    const auto ticks = ToTicks(parts.Year, parts.Month, parts.Day, parts.HourOfDay(), parts.Minute, parts.Second);
    // Done also requires that no text is left, so a pattern never matches just the beginning.
    if (!scanner.Done() || !ticks) return std::nullopt;
    const int64_t writtenTicks = *ticks + parts.Fraction;
    // Subtracting the offset gives UTC: 12:00+02:00 is 10:00 UTC, which is then converted to the
    // zone of this device. The dates that mean "never" aren't shifted.
    if (parts.Offset) return LocalFromUtc(IsNever(writtenTicks) ? writtenTicks : writtenTicks - parts.Offset->Ticks());
    return DateTime(writtenTicks, parts.Kind);
}

std::optional<DateTime> DateTime::TryParse(std::string_view text) {
    // The first pattern that fits the whole text wins. With slashes, the month comes first:
    // "3/4/2024" is 4 March.
    static constexpr std::string_view Patterns[] = {Iso8601,
                                                    "yyyy-MM-dd HH:mm:ss.FFFFFFFK",
                                                    "M/d/yyyy H:mm:ss.FFFFFFFK",
                                                    "yyyy-MM-ddTHH:mmK",
                                                    "yyyy-MM-dd HH:mmK",
                                                    "yyyy-MM-dd",
                                                    "M/d/yyyy H:mm",
                                                    "M/d/yyyy",
                                                    "M/d/yyyy h:mm:ss tt",
                                                    "M/d/yyyy h:mm tt",
                                                    "ddd, d MMM yyyy HH:mm:ssK",
                                                    "dddd, d MMMM yyyy HH:mm:ss",
                                                    "dddd, d MMMM yyyy HH:mm",
                                                    "dddd, d MMMM yyyy"};
    for (const std::string_view pattern : Patterns)
        if (const auto date = TryParse(text, pattern)) return date;
    return std::nullopt;
}

DateTime DateTime::Parse(std::string_view text) {
    if (const auto date = TryParse(text)) return *date;
    throw FormatException("'" + std::string(text) + "' is not a date.");
}

}
