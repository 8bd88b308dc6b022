#pragma once

#include "base/Format.h"

namespace ZR_Core {

/// How many or how much there may be.
struct Range {
    /// Throws ArgumentException when they are crossed.
    Range(int32_t min, int32_t max) : Min(min), Max(max) {
        if (min > max) throw base::ArgumentException(base::Format("min-value > max-value: {0} > {1}", min, max));
    }
    /// "3-5", or "4" where both are the same.
    std::string ToString() const { return Min == Max ? base::ToText(Min) : base::Format("{0}-{1}", Min, Max); }

    const int32_t Min;
    const int32_t Max;
};

}
