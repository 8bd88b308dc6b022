#pragma once

#include <array>
#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace base {

/// A decimal number with 28 digits: an integer below 2^96, a sign, and a scale, which is the number of decimal places.
/// The scale is kept, so 1.50 is written with both decimals although it equals 1.5. Results with more digits are
/// rounded half to even; if the integer part is too large, OverflowException is thrown.
class Decimal {
public:
    /// The low, middle and high word of the integer, then the scale (bits 16 to 23) and the sign (bit 31), as in binary
    /// data.
    using Words = std::array<uint32_t, 4>;

    constexpr Decimal() noexcept = default;
    template <std::integral T> constexpr Decimal(T value) noexcept {
        const bool isNegative = value < 0;
        const uint64_t magnitude = isNegative ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
        m_words = {static_cast<uint32_t>(magnitude), static_cast<uint32_t>(magnitude >> 32), 0,
                   isNegative ? SignBit : 0};
    }
    /// Uses the 15 significant digits that a double guarantees.
    explicit Decimal(double value);

    /// Throws ArgumentException if the words aren't a valid number.
    static Decimal FromWords(const Words& words);
    constexpr const Words& ToWords() const noexcept { return m_words; }

    explicit operator double() const;
    /// The integer part.
    explicit operator int64_t() const;

    friend Decimal operator+(const Decimal& a, const Decimal& b);
    friend Decimal operator-(const Decimal& a, const Decimal& b) { return a + -b; }
    friend Decimal operator*(const Decimal& a, const Decimal& b);
    /// Throws ArgumentException if b is zero.
    friend Decimal operator/(const Decimal& a, const Decimal& b);
    friend Decimal operator-(Decimal a) noexcept {
        a.m_words[3] ^= SignBit;
        return a;
    }
    friend std::strong_ordering operator<=>(const Decimal& a, const Decimal& b) noexcept;
    friend bool operator==(const Decimal& a, const Decimal& b) noexcept { return a <=> b == 0; }

    std::string ToString() const;
    std::string ToString(std::string_view format) const;
    /// Reads plain or exponential notation. Nullopt if the text isn't a number or the number is too large.
    static std::optional<Decimal> TryParse(std::string_view text);
    /// Throws FormatException for an invalid text.
    static Decimal Parse(std::string_view text);

private:
    static constexpr uint32_t SignBit = 0x80000000;
    Words m_words{};
};

}
