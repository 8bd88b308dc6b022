#pragma once

#include <cstdint>
#include <string>

/// Numbers as players read them.
struct Numbers {
    /// "1 250 000": groups of digits, counted from the right, stand apart. They don't break at the end of a line.
    static std::string Grouped(int64_t number, int32_t digitCount = 3);
    static constexpr std::string_view Space = "\u00A0";
    /// "3.5" with the decimal point of the player's language.
    static std::string Localized(std::string number);
};
