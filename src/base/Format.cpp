/*
 * Formats numbers and fills placeholders in text. FormatList finds the placeholders and lets each
 * argument append itself. A number that needs a layout is first turned into decimal text, which
 * ReadNumber splits into digits and the position of the point; ReadLayout interprets the format,
 * Round shortens the digits and Write puts them together. Rounding works on decimal digits instead
 * of the binary value, so 2.675 with "F2" becomes "2.68", although the stored double is slightly
 * smaller than 2.675.
 */
#include "base/Format.h"

#include "base/Errors.h"
#include "base/Text.h"

#include <charconv>

namespace base {

namespace {
/// A decimal number: 0.DIGITS times ten to the power of Point.
struct Number {
    // Empty for zero. 12.5 has the digits "125" and Point 2; 0.05 has the digit "5" and Point -1.
    std::string Digits; // without leading and trailing zeros
    int Point = 0;
    bool IsNegative = false;
};

/// How a number is formatted.
struct Layout {
    int IntegerDigits = 1; // minimum
    int Decimals = 0;      // minimum
    int MaxDecimals = 0;   // for Round; Write keeps all decimals of the number
    bool HasGroups = false;
    std::string_view Prefix;
    std::string_view Suffix;
};

void DropZeros(Number& number) {
    number.Digits.erase(number.Digits.find_last_not_of('0') + 1);
    // Gives zero a single form, whatever its exponent was.
    if (number.Digits.empty()) number.Point = 0;
}

// Accepts plain and scientific notation. "1.25e-03" has the exponent -3 and one digit before the
// point, which gives the digits "125" and Point -2, that is 0.00125.
Number ReadNumber(std::string_view text) {
    Number number;
    number.IsNegative = text.starts_with('-');
    text.remove_prefix(number.IsNegative);
    const size_t exponent = std::min(text.find('e'), text.size());
    if (exponent < text.size()) number.Point = Parse<int32_t>(text.substr(exponent + 1));
    text = text.substr(0, exponent);
    const size_t point = std::min(text.find('.'), text.size());
    // Without a point, `point` is the length of the text, and the limit keeps the second append
    // from starting beyond the end.
    number.Digits.append(text, 0, point).append(text, std::min(point + 1, text.size()));
    const size_t zeros = std::min(number.Digits.find_first_not_of('0'), number.Digits.size());
    number.Digits.erase(0, zeros);
    // Each leading zero that was removed moves the point one place to the left: "0.05" has one
    // digit before the point and loses two zeros, so Point is -1.
    number.Point += static_cast<int>(point) - static_cast<int>(zeros);
    DropZeros(number);
    return number;
}

/// Rounds halves away from zero.
void Round(Number& number, int decimals) {
    // The number of digits to keep. It is 0 if the first digit decides about rounding up, as for
    // 0.7 without decimals, and negative if the number is too small to be rounded up at all.
    const int digitCount = number.Point + decimals;
    if (digitCount >= static_cast<int>(number.Digits.size())) return;
    const bool roundsUp = digitCount >= 0 && number.Digits[digitCount] >= '5';
    number.Digits.resize(std::max(digitCount, 0));
    if (!roundsUp) return DropZeros(number);
    // Adding one turns trailing nines into zeros, which aren't stored, and raises the digit before
    // them. If only nines were kept, a new leading 1 is needed: 9.99 with one decimal keeps "99"
    // and becomes "1" with Point 2, that is 10.
    number.Digits.erase(number.Digits.find_last_not_of('9') + 1);
    if (!number.Digits.empty()) {
        ++number.Digits.back();
    } else {
        number.Digits = "1";
        ++number.Point;
    }
}

/// Returns the number of decimals or digits in a format such as "F2" or "f2", or nullopt if the format is of another
/// kind. `kind` is the letter in lower case.
std::optional<int> FindPrecision(std::string_view format, char kind, int defaultPrecision) {
    // Setting the bit 0x20 converts an ASCII letter to lower case.
    if (format.empty() || (format[0] | 0x20) != kind) return std::nullopt;
    return format.size() == 1 ? defaultPrecision : TryParse<uint8_t>(format.substr(1));
}

// Splits a format such as "#,##0.0#%" into a prefix, the digits between the first and last
// placeholder, and a suffix. This example requires one integer digit and one decimal, allows two
// decimals, groups the thousands and ends with "%".
Layout ReadCustomFormat(std::string_view format) {
    const size_t begin = format.find_first_of("0#");
    if (begin == format.npos) throw FormatException("'" + std::string(format) + "' isn't a number format.");
    const size_t end = format.find_last_of("0#") + 1;
    const std::string_view digits = format.substr(begin, end - begin);
    const std::string_view integers = digits.substr(0, digits.find('.'));
    const std::string_view decimals = digits.substr(std::min(integers.size() + 1, digits.size()));
    // Counts from the first 0, so a # after it also stands for a required digit. Commas are
    // subtracted below, since they aren't digits.
    const std::string_view requiredDigits = integers.substr(std::min(integers.find('0'), integers.size()));
    return {.IntegerDigits = static_cast<int>(requiredDigits.size() - std::ranges::count(requiredDigits, ',')),
            .Decimals = static_cast<int>(decimals.find_last_of('0') + 1),
            .MaxDecimals = static_cast<int>(decimals.size()),
            .HasGroups = integers.find(',') != integers.npos,
            .Prefix = format.substr(0, begin),
            .Suffix = format.substr(end)};
}

// The formats with a letter are tried first. Everything else, including a letter followed by
// something that isn't a precision, is read as a custom format, which throws if it contains
// neither 0 nor #.
Layout ReadLayout(std::string_view format) {
    if (const auto digits = FindPrecision(format, 'd', 1)) return {.IntegerDigits = *digits};
    if (const auto decimals = FindPrecision(format, 'f', 2)) return {.Decimals = *decimals, .MaxDecimals = *decimals};
    if (const auto decimals = FindPrecision(format, 'n', 2))
        return {.Decimals = *decimals, .MaxDecimals = *decimals, .HasGroups = true};
    return ReadCustomFormat(format);
}

// Doesn't round, so the caller must have shortened the digits. 1234.5 with "N2" has the digits
// "12345" and Point 4: a comma follows the 1, where three more integer digits remain, and digitAt
// supplies the missing second decimal, which gives "1,234.50".
std::string Write(const Number& number, const Layout& layout) {
    const auto digitAt = [&](int index) {
        return index >= 0 && index < static_cast<int>(number.Digits.size()) ? number.Digits[index] : '0';
    };
    // Zero has no digits and gets no sign, so a small negative number that was rounded away
    // doesn't become "-0".
    std::string text = number.IsNegative && !number.Digits.empty() ? "-" : "";
    text += layout.Prefix;
    for (int position = std::max(number.Point, layout.IntegerDigits); position > 0; --position) {
        text += digitAt(number.Point - position);
        if (layout.HasGroups && position > 1 && position % 3 == 1) text += ',';
    }
    const int decimals = std::max(layout.Decimals, static_cast<int>(number.Digits.size()) - number.Point);
    for (int i = 0; i < decimals; ++i) {
        if (i == 0) text += '.';
        text += digitAt(number.Point + i);
    }
    return text += layout.Suffix;
}

/// Very small and very large numbers get an exponent: "1.5E-07".
std::string WriteShortest(Number number, int significantDigits) {
    // The default layout keeps all stored digits. 0.0001 has Point -3 and is still written in
    // full, while 0.00001 has Point -4 and becomes "1E-05".
    if (number.Point >= -3 && number.Point <= std::max<int>(significantDigits, number.Digits.size()))
        return Write(number, {});
    // Point 1 leaves one digit before the decimal point. The exponent is one less than the old
    // Point, because Number counts from 0.DIGITS.
    const int exponent = std::exchange(number.Point, 1) - 1;
    return Write(number, {}) + (exponent < 0 ? "E-" : "E+") + ToText(std::abs(exponent), "D2");
}

template <class T> std::string FloatToText(T value, std::string_view format) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    char digits[32];
    // Without a precision, to_chars writes the shortest digits that identify the value exactly.
    // For a double these are at most 24 characters, so the buffer suffices.
    const char* end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::scientific).ptr;
    const std::string_view number(digits, end - digits);
    return format.empty() ? WriteShortest(ReadNumber(number), std::same_as<T, float> ? 7 : 15)
                          : DigitsToText(number, format);
}

std::string HexToText(uint64_t value, std::string_view format, int width) {
    char digits[16];
    const char* end = std::to_chars(digits, digits + sizeof digits, value, 16).ptr;
    std::string text(digits, end - digits);
    // The width is a minimum; longer numbers aren't cut.
    text.insert(0, std::max(width - static_cast<int>(text.size()), 0), '0');
    return format[0] == 'X' ? ToUpper(text) : text;
}
}

std::string ToText(float value, std::string_view format) { return FloatToText(value, format); }
std::string ToText(double value, std::string_view format) { return FloatToText(value, format); }

/// A custom format may have up to three sections, separated by semicolons: for positive numbers, negative numbers and
/// zero.
static std::string WriteSection(Number number, std::string_view format) {
    // Sections that are missing in the format stay empty, which the choice below relies on.
    std::array<std::string_view, 3> sections;
    for (std::string_view& section : sections) {
        section = format.substr(0, format.find(';'));
        format.remove_prefix(std::min(section.size() + 1, format.size()));
    }
    const auto write = [&](std::string_view section) {
        const Layout layout = ReadLayout(section);
        // Works on a copy, since the number may be written again with another section that rounds
        // differently.
        Number rounded = number;
        // A percent sign in the suffix multiplies by 100 by moving the point: 0.256 with "0.0%"
        // becomes "25.6%". Zero is left out, as its Point must stay 0.
        if (!rounded.Digits.empty() && layout.Suffix.find('%') != layout.Suffix.npos) rounded.Point += 2;
        Round(rounded, layout.MaxDecimals);
        return std::pair(Write(rounded, layout), rounded.Digits.empty());
    };
    const bool usesNegativeSection = number.IsNegative && !sections[1].empty();
    // The section for negative numbers brings its own sign: -5 with "0;(0)" becomes "(5)".
    if (usesNegativeSection) number.IsNegative = false;
    auto [text, isZero] = write(sections[usesNegativeSection ? 1 : 0]);
    if (!isZero) return text;
    // A number that is rounded to 0 uses the section for 0 or, if there is none, the one for positive numbers.
    number.IsNegative = false;
    // For example, -0.3 with "0;(0)" is rounded to 0 in the negative section and then written as
    // "0" with the first one, not as "(0)".
    return !sections[2].empty() ? write(sections[2]).first : usesNegativeSection ? write(sections[0]).first : text;
}

std::string DigitsToText(std::string_view text, std::string_view format) {
    return WriteSection(ReadNumber(text), format);
}

std::string SignedToText(int64_t value, size_t size, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    if (FindPrecision(format, 'x', 1))
        return UnsignedToText(static_cast<uint64_t>(value) & (~uint64_t{0} >> (64 - 8 * size)), format);
    return DigitsToText(std::to_string(value), format);
}

std::string UnsignedToText(uint64_t value, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    if (const auto width = FindPrecision(format, 'x', 1)) return HexToText(value, format, *width);
    return DigitsToText(std::to_string(value), format);
}

void FormatArgument::AppendTo(std::string& text, std::string_view format) const {
    // An argument without a write function is text. It is appended as it is, and its format is
    // ignored.
    if (m_write)
        text += m_write(m_value, format);
    else
        text.append(static_cast<const char*>(m_value), m_size);
}

namespace {
/// Appends the argument for a placeholder such as "0:F1".
void AppendArgument(std::string& text, std::string_view placeholder, std::span<const FormatArgument> arguments) {
    const size_t colon = std::min(placeholder.find(':'), placeholder.size());
    const auto index = TryParse<uint16_t>(placeholder.substr(0, colon));
    if (!index || *index >= arguments.size())
        throw FormatException("There is no argument for '{" + std::string(placeholder) + "}'.");
    // Only the first colon separates the index from the format. Without a colon, the format is
    // empty.
    arguments[*index].AppendTo(text, placeholder.substr(std::min(colon + 1, placeholder.size())));
}
}

// Each pass copies the text before the next brace and then consumes an escaped brace or a whole
// placeholder. Doubled braces stand for a single one, so `end` stays 1 and both characters are
// skipped.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments) {
    std::string text;
    for (size_t brace; (brace = format.find_first_of("{}")) != format.npos;) {
        text.append(format, 0, brace);
        format.remove_prefix(brace);
        size_t end = 1;
        if (format.starts_with("{{") || format.starts_with("}}")) {
            text += format[0];
        } else {
            end = format.find('}');
            // 0 means that a single closing brace came first; npos means that an opening brace is
            // never closed.
            if (end == 0 || end == format.npos) throw FormatException("Unbalanced braces.");
            AppendArgument(text, format.substr(1, end - 1), arguments);
        }
        format.remove_prefix(end + 1);
    }
    return text.append(format);
}

}
