#pragma once

#include "base/Record.h"

#include <cstdint>

namespace ZR_Core {

/// For random numbers, both ends are included. For ranges of trophies, battles and the like, the maximum is exclusive:
/// the next range begins there.
struct MinMaxCount {
    int32_t MinCount = 0;
    int32_t MaxCount = 0;
    RECORD(MinMaxCount)

    bool Contains(int64_t count) const { return MinCount <= count && count < MaxCount; }
    bool operator==(const MinMaxCount&) const = default;
};

}
