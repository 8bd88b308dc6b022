#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

/// An amount and its change. Who has more than can be counted stays at the most.
constexpr int32_t Changed(int32_t amount, int64_t delta) {
    return static_cast<int32_t>(
        std::clamp<int64_t>(amount + delta, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}
