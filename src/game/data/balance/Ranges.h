#pragma once

#include "base/Record.h"

#include <cstdint>

namespace ZR_Core {

/// A number is drawn from all of it, with both ends. A range of trophies, battles and so on ends before its maximum,
/// where the next range begins.
struct MinMaxCount {
    int32_t MinCount = 0;
    int32_t MaxCount = 0;
    RECORD(MinMaxCount)

    bool Contains(int64_t count) const { return MinCount <= count && count < MaxCount; }
    bool operator==(const MinMaxCount&) const = default;
};

}
