#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Work on texts. They are UTF-8; lengths and positions that players, rules and file formats know are counted in UTF-16
// units, and the functions for that say so. Half a surrogate pair, which such cutting can leave, is kept as three bytes
// and joins its other half again in ToUtf8. Bytes that are no UTF-8 read as U+FFFD. Nothing here depends on the locale.

namespace base {

// ---- Characters

inline constexpr char32_t ReplacementCharacter = 0xFFFD;

/// Takes the first character off a text that isn't empty.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

bool IsLetter(char32_t character);
bool IsDigit(char32_t character);
bool IsUpper(char32_t character);
bool IsLower(char32_t character);
bool IsWhiteSpace(char32_t character);
char32_t ToUpper(char32_t character);
char32_t ToLower(char32_t character);

// ---- UTF-16 units

size_t Utf16Length(std::string_view text);
/// From unit `start` on, at most `count` units. Empty behind the end.
std::string Utf16Substring(std::string_view text, size_t start, size_t count = std::string_view::npos);
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view units);
/// For texts that leave or enter the system: U+FFFD for everything that isn't proper UTF-8, half pairs too.
std::string ToValidUtf8(std::string text);
/// For a terminal, which would take some characters as commands: they become U+FFFD, all but line breaks and tabs.
std::string WithoutControls(std::string text);

// ---- Changing texts

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

/// Without the white space at both ends.
std::string_view Trim(std::string_view text);
std::string_view TrimStart(std::string_view text);
std::string_view TrimEnd(std::string_view text);

std::string Replace(std::string_view text, std::string_view what, std::string_view with);

enum class EmptyParts { Keep, Remove };
/// The parts refer to the text, which must outlive them.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator,
                                    EmptyParts emptyParts = EmptyParts::Keep);
template <std::same_as<std::string> T>
std::vector<std::string_view> Split(T&& text, std::string_view separator,
                                    EmptyParts emptyParts = EmptyParts::Keep) = delete;

// ---- Comparing

/// Less than, equal to or greater than 0.
int CompareIgnoreCase(std::string_view a, std::string_view b);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

// ---- Reading numbers

/// Integers in decimal, float and double also with an exponent, bool as "True" and "False" in any letter case. White
/// space may stand around the text and a sign before it. None for everything else and for what T can't hold.
template <class T> std::optional<T> TryParse(std::string_view text);
[[noreturn]] void ThrowCannotParse(std::string_view text);
[[noreturn]] void ThrowCannotParseInteger(std::string_view text);
/// Throws FormatException, or OverflowException for an integer that T can't hold.
template <class T> T Parse(std::string_view text) {
    const std::optional<T> value = TryParse<T>(text);
    constexpr bool isInteger = std::integral<T> && !std::same_as<T, bool>;
    if (!value) (isInteger ? ThrowCannotParseInteger : ThrowCannotParse)(text);
    return *value;
}

}
