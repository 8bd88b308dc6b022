#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// String functions. Strings are UTF-8, but lengths and positions in the user interface, the game rules and file formats
// count UTF-16 code units; the functions for that have Utf16 in their names. Cutting text at such a position may split
// a character into two surrogates, which are stored as three bytes each. If both are next to each other again,
// ToUtf8(ToUtf16(text)) restores the character. Other invalid UTF-8 is read as U+FFFD. None of these functions depend
// on the locale.

namespace base {

// ---- Characters

inline constexpr char32_t ReplacementCharacter = 0xFFFD;

/// Removes the first character from a text and returns it. The text must not be empty.
char32_t PopCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

bool IsLetter(char32_t character);
bool IsDigit(char32_t character);
bool IsUpper(char32_t character);
bool IsLower(char32_t character);
bool IsWhiteSpace(char32_t character);
char32_t ToUpper(char32_t character);
char32_t ToLower(char32_t character);

// ---- UTF-16 code units

size_t Utf16Length(std::string_view text);
/// Returns at most `count` code units from `start` on. Empty if `start` is beyond the end.
std::string Utf16Substring(std::string_view text, size_t start, size_t count = std::string_view::npos);
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view units);
/// For text that enters or leaves the system: replaces invalid UTF-8 and unpaired surrogates with U+FFFD.
std::string ToValidUtf8(std::string text);
/// For terminal output: replaces control characters, which a terminal could execute, with U+FFFD, except for line
/// breaks and tabs.
std::string WithoutControls(std::string text);

// ---- Conversions

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

/// Removes white space from both ends.
std::string_view Trim(std::string_view text);
std::string_view TrimStart(std::string_view text);
std::string_view TrimEnd(std::string_view text);

std::string Replace(std::string_view text, std::string_view what, std::string_view with);

enum class EmptyParts { Keep, Remove };
/// The parts are views into the text, which must outlive them.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator,
                                    EmptyParts emptyParts = EmptyParts::Keep);
template <std::same_as<std::string> T>
std::vector<std::string_view> Split(T&& text, std::string_view separator,
                                    EmptyParts emptyParts = EmptyParts::Keep) = delete;

// ---- Comparing

/// Less than, equal to or greater than 0.
int CompareIgnoreCase(std::string_view a, std::string_view b);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

// ---- Parsing

/// Integers are decimal. A float or double may have an exponent. A bool is "True" or "False", case-insensitively.
/// Surrounding white space is allowed, and numbers may have a sign. Nullopt for anything else, or if the value doesn't
/// fit a T.
template <class T> std::optional<T> TryParse(std::string_view text);
[[noreturn]] void ThrowCannotParse(std::string_view text);
[[noreturn]] void ThrowCannotParseInteger(std::string_view text);
/// Throws FormatException, or OverflowException if an integer doesn't fit a T.
template <class T> T Parse(std::string_view text) {
    const std::optional<T> value = TryParse<T>(text);
    constexpr bool isInteger = std::integral<T> && !std::same_as<T, bool>;
    if (!value) (isInteger ? ThrowCannotParseInteger : ThrowCannotParse)(text);
    return *value;
}

}
