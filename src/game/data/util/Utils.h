#pragma once

#include "core/math/Vector3f.h"

namespace ZR_Core::Utils {

struct Utils {
    /// The angle from one direction to the other, from -180 to 180 degrees: negative if `to` is to the left of `from`.
    static float Angle360(BX::Core::Vector3f from, BX::Core::Vector3f to) {
        const float angle = BX::Core::Vector3f::Angle(from, to);
        return from.X * to.Z - from.Z * to.X > 0 ? -angle : angle;
    }
    static constexpr float AddPercent(float baseValue, float percent) { return baseValue * percent / 100 + baseValue; }
};

}
