/*
 * Does decimal arithmetic on a 96-bit whole number with a sign and a scale, the count of its
 * digits after the point. Operators unpack their operands into 384-bit integers, compute there and
 * hand sign, magnitude and scale to Fit, which rounds once and packs the result through FromWords.
 * Text input ends in Fit too, and a double gets there by being written as text and parsed. Results
 * that don't fit come back from Fit as nullopt, which the operators turn into OverflowException.
 */
#include "base/Decimal.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "base/Text.h"

#include <charconv>

namespace base {

namespace {
// Wide enough for every sum, product and shifted dividend without loss.
using Wide = unsigned _BitInt(384);
using SignedWide = signed _BitInt(384);

constexpr int MaxScale = 28;
constexpr Wide MaxInteger = (Wide(1) << 96) - 1;

// The fourth word holds the scale in bits 16 to 23 and the sign in bit 31. The other three hold
// the magnitude, lowest word first.
int ScaleOf(const Decimal& value) { return static_cast<int>(value.ToWords()[3] >> 16 & 0xFF); }
bool IsNegative(const Decimal& value) { return value.ToWords()[3] >> 31; }
Wide MagnitudeOf(const Decimal& value) {
    const auto& words = value.ToWords();
    return Wide(words[2]) << 64 | Wide(words[1]) << 32 | words[0];
}

Wide PowerOfTen(int exponent) {
    Wide power = 1;
    while (exponent-- > 0) power *= 10;
    return power;
}

/// The value as a signed integer at the given scale, which must not be less than its own.
SignedWide AtScale(const Decimal& value, int scale) {
    // Scaling up multiplies without loss: 1.5 at scale 3 is 15 * 100 = 1500. A smaller scale than
    // the value's own would leave the number unscaled, as PowerOfTen returns 1 for negative
    // exponents.
    const auto magnitude = static_cast<SignedWide>(MagnitudeOf(value) * PowerOfTen(scale - ScaleOf(value)));
    return IsNegative(value) ? -magnitude : magnitude;
}

/// Removes the last digits, rounding half to even.
Wide DropDigits(Wide magnitude, int count) {
    const Wide divisor = PowerOfTen(count);
    // Comparing twice the remainder with the divisor finds the half without fractions. Dropping
    // one digit of 25 gives 10 == 10 with an even 2, so 2; 35 gives 4.
    const Wide twiceRemainder = magnitude % divisor * 2;
    magnitude /= divisor;
    return twiceRemainder > divisor || (twiceRemainder == divisor && magnitude % 2 == 1) ? magnitude + 1 : magnitude;
}

/// Rounds to the digits that a Decimal can hold. Nullopt if the number is too large.
std::optional<Decimal> Fit(bool isNegative, Wide magnitude, int scale) {
    int dropped = std::max(scale - MaxScale, 0);
    // Each attempt starts again from the unrounded magnitude, since rounding in steps can go
    // wrong: 349 would become 35 and then 4 instead of 3.
    Wide fitting = dropped ? DropDigits(magnitude, dropped) : magnitude;
    while (fitting > MaxInteger) fitting = DropDigits(magnitude, ++dropped);
    scale -= dropped;
    // A negative scale means that digits before the point had to go, so the number itself is too
    // large.
    if (scale < 0) return std::nullopt;
    return Decimal::FromWords({static_cast<uint32_t>(fitting), static_cast<uint32_t>(fitting >> 32),
                               static_cast<uint32_t>(fitting >> 64),
                               static_cast<uint32_t>(scale) << 16 | static_cast<uint32_t>(isNegative) << 31});
}

Decimal FitOrThrow(bool isNegative, Wide magnitude, int scale) {
    if (const auto value = Fit(isNegative, magnitude, scale)) return *value;
    throw OverflowException("The number is too large for a Decimal.");
}
}

Decimal::Decimal(double value) {
    char digits[32];
    // Fifteen significant digits hide the binary error, so 0.1 + 0.2 gives 0.3. Infinity and NaN
    // become words that TryParse rejects, and so throw as well.
    const char* end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, 15).ptr;
    const auto number = TryParse({digits, static_cast<size_t>(end - digits)});
    if (!number) throw OverflowException("The number is too large for a Decimal.");
    *this = *number;
}

Decimal Decimal::FromWords(const Words& words) {
    // Rejects stray bits in the fourth word and scales above 28, which the other functions rely
    // on.
    if (words[3] & ~(SignBit | 0x00FF0000) || (words[3] >> 16 & 0xFF) > MaxScale)
        throw ArgumentException("Invalid binary representation of a Decimal.");
    Decimal value;
    value.m_words = words;
    return value;
}

Decimal::operator double() const { return base::Parse<double>(ToString()); }

Decimal::operator int64_t() const {
    // AtScale at the value's own scale only applies the sign. The division truncates toward zero:
    // -2.7 becomes -2.
    const SignedWide whole = AtScale(*this, ScaleOf(*this)) / static_cast<SignedWide>(PowerOfTen(ScaleOf(*this)));
    if (whole < INT64_MIN || whole > INT64_MAX) throw OverflowException("The number is too large for an Int64.");
    return static_cast<int64_t>(whole);
}

Decimal operator+(const Decimal& a, const Decimal& b) {
    const int scale = std::max(ScaleOf(a), ScaleOf(b));
    const SignedWide sum = AtScale(a, scale) + AtScale(b, scale);
    return FitOrThrow(sum < 0, static_cast<Wide>(sum < 0 ? -sum : sum), scale);
}

Decimal operator*(const Decimal& a, const Decimal& b) {
    return FitOrThrow(IsNegative(a) != IsNegative(b), MagnitudeOf(a) * MagnitudeOf(b), ScaleOf(a) + ScaleOf(b));
}

Decimal operator/(const Decimal& a, const Decimal& b) {
    constexpr int MoreDigits = 2 * MaxScale + 1; // gives more than MaxScale decimals, even if only b has decimals
    const Wide dividend = MagnitudeOf(a) * PowerOfTen(MoreDigits), divisor = MagnitudeOf(b);
    // Must come before the division, which is undefined for a zero divisor.
    if (!divisor) throw ArgumentException("Attempted to divide by zero.");
    Wide quotient = dividend / divisor;
    int scale = ScaleOf(a) - ScaleOf(b) + MoreDigits;
    if (dividend % divisor) {
        quotient = quotient * 10 + 1; // marks the remainder, so that this isn't rounded as an exact half
        ++scale;
    }
    // Removes zeros that the extra digits brought in, but keeps the scale that the operands imply:
    // 1 / 4 gives 0.25, and 6.00 / 2 stays 3.00. A marked quotient ends in 1 and is left alone.
    for (; scale > std::max(ScaleOf(a) - ScaleOf(b), 0) && quotient % 10 == 0; --scale) quotient /= 10;
    return FitOrThrow(IsNegative(a) != IsNegative(b), quotient, scale);
}

// Compares at a common scale, so 1.0 equals 1.00 and negative zero equals zero.
std::strong_ordering operator<=>(const Decimal& a, const Decimal& b) noexcept {
    const int scale = std::max(ScaleOf(a), ScaleOf(b));
    const SignedWide x = AtScale(a, scale), y = AtScale(b, scale);
    return x < y ? std::strong_ordering::less : x > y ? std::strong_ordering::greater : std::strong_ordering::equal;
}

std::string Decimal::ToString() const {
    std::string text;
    int decimals = ScaleOf(*this);
    // From the last digit to the first, with at least one before the point.
    for (Wide left = MagnitudeOf(*this); left || decimals >= 0; left /= 10) {
        text += static_cast<char>('0' + static_cast<int>(left % 10));
        // For 0.05, the scale of 2 reaches zero after "50", the point follows, and the loop runs
        // once more for the leading zero.
        if (--decimals == 0) text += '.';
    }
    if (base::IsNegative(*this) && MagnitudeOf(*this)) text += '-';
    std::ranges::reverse(text);
    return text;
}

std::string Decimal::ToString(std::string_view format) const { return DigitsToText(ToString(), format); }

std::optional<Decimal> Decimal::TryParse(std::string_view text) {
    constexpr int MaxDigits = 80; // further digits could only change how an exact half is rounded
    text = Trim(text);
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    const size_t exponentAt = std::min(text.find_first_of("eE"), text.size());
    const auto exponent = exponentAt < text.size() ? base::TryParse<int16_t>(text.substr(exponentAt + 1)) : 0;
    const size_t point = std::min(text.find('.'), exponentAt);
    std::string digits(text.substr(0, point));
    if (point < exponentAt) digits += text.substr(point + 1, exponentAt - point - 1);
    if (!exponent || digits.empty() || digits.find_first_not_of("0123456789") != digits.npos) return std::nullopt;

    // Counted before leading zeros are erased, as they include decimals: 12.34e3 gives 4 - 2 - 3 =
    // -1, and 0.05 keeps scale 2.
    int scale = static_cast<int>(digits.size() - point) - *exponent;
    digits.erase(0, digits.find_first_not_of('0'));
    if (digits.size() > MaxDigits) scale -= static_cast<int>(digits.size()) - MaxDigits;
    Wide magnitude = 0;
    for (const char digit : digits.substr(0, MaxDigits))
        magnitude = magnitude * 10 + static_cast<unsigned>(digit - '0');
    // Zero keeps its decimals, so "0.00" has scale 2. With at most 80 digits, a scale above 108 is
    // below 10^-28 / 2 and rounds to zero without computing huge powers.
    if (!magnitude || scale > MaxScale + MaxDigits) return Fit(isNegative, 0, std::clamp(scale, 0, MaxScale));
    // Even a magnitude of 1 followed by 29 zeros exceeds MaxInteger. The check also keeps the
    // multiplication below within 384 bits.
    if (scale < -MaxScale) return std::nullopt;
    return Fit(isNegative, scale < 0 ? magnitude * PowerOfTen(-scale) : magnitude, std::max(scale, 0));
}

Decimal Decimal::Parse(std::string_view text) {
    if (const auto value = TryParse(text)) return *value;
    ThrowCannotParse(text);
}

}
