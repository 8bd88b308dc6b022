#pragma once

#include <bit>
#include <cmath>

// What the sources of the vector types share.

namespace BX::Core {

/// Exactly the same, where 0 is -0 and what is no number is itself.
inline bool AreSame(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

constexpr int32_t HashOf(int32_t part) { return part; }
constexpr int32_t HashOf(float part) { return part == 0 ? 0 : std::bit_cast<int32_t>(part); }
template <class T> constexpr int32_t HashOf(T x, T y, T z = 0, T w = 0) {
    return HashOf(x) ^ static_cast<int32_t>(static_cast<uint32_t>(HashOf(y)) << 2) ^ HashOf(z) >> 2 ^ HashOf(w) >> 1;
}

}
