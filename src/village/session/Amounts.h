#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

/// Returns the sum, limited to the range of int32_t.
constexpr int32_t SaturatingAdd(int32_t amount, int64_t delta) {
    return static_cast<int32_t>(
        std::clamp<int64_t>(amount + delta, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}
