#pragma once

#include "core/math/Vector3f.h"

#include <array>

namespace engine {

using Triangle = std::array<Vector3f, 3>;

/// True if all corners are beyond the same side of the box. False doesn't mean that the triangle touches the box.
inline bool IsOutside(const Triangle& triangle, Vector3f min, Vector3f max) {
    const auto isBeside = [&](float Vector3f::*axis) {
        const float a = triangle[0].*axis, b = triangle[1].*axis, c = triangle[2].*axis, low = min.*axis,
                    high = max.*axis;
        return (a < low && b < low && c < low) || (a > high && b > high && c > high);
    };
    return isBeside(&Vector3f::X) || isBeside(&Vector3f::Z) || isBeside(&Vector3f::Y);
}

}
