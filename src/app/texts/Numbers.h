#pragma once

#include <cstdint>
#include <string>

/// Formats numbers for players.
struct Numbers {
    /// Returns "1 250 000", with non-breaking spaces between groups of digits.
    static std::string FormatGrouped(int64_t number, int32_t groupSize = 3);
    static constexpr std::string_view GroupSeparator = "\u00A0";
    /// Replaces the decimal point of a number like "3.5" with that of the player's language.
    static std::string LocalizeDecimalPoint(std::string number);
};
