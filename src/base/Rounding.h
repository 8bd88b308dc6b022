#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

// Three ways to round to integers. Numbers out of range are clamped, and NaN becomes 0.

namespace base {

template <std::signed_integral T = int32_t> constexpr T TowardZero(double number) {
    constexpr auto End = -static_cast<double>(std::numeric_limits<T>::min());
    if (number >= End) return std::numeric_limits<T>::max();
    if (number < -End) return std::numeric_limits<T>::min();
    return number == number ? static_cast<T>(number) : 0;
}
template <std::signed_integral T = int32_t> T RoundedUp(double number) { return TowardZero<T>(std::ceil(number)); }
/// Rounds to the nearest integer, halves to even.
template <std::signed_integral T = int32_t> T Rounded(double number) { return TowardZero<T>(std::nearbyint(number)); }

}
