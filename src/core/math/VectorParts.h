#pragma once

#include <bit>
#include <cmath>

// Common functions of the vector types.

namespace BX::Core {

/// Exact equality, except that 0 equals -0 and NaN equals NaN.
inline bool AreIdentical(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

constexpr int32_t HashOf(int32_t part) { return part; }
constexpr int32_t HashOf(float part) { return part == 0 ? 0 : std::bit_cast<int32_t>(part); }
template <class T> constexpr int32_t HashOf(T x, T y, T z = 0, T w = 0) {
    return HashOf(x) ^ static_cast<int32_t>(static_cast<uint32_t>(HashOf(y)) << 2) ^ HashOf(z) >> 2 ^ HashOf(w) >> 1;
}

}
