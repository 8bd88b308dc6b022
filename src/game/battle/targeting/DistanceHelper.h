#pragma once

#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"

namespace ZR_Core::Utils {

struct DistanceHelper {
    /// Horizontal distance: ignores height.
    static float CalcDist(Vector3f from, Vector3f to) {
        Vector3f offset = to - from;
        offset.Y = 0;
        return offset.magnitude();
    }
    static float CalcDist(const ITarget& from, const ITarget& to);
    /// Returns -1 if the points are closer together than `distance`, 1 if they are farther apart, and otherwise 0.
    /// Includes height.
    static int32_t CompareDistance(Vector3f from, Vector3f to, float distance) {
        const float actual = (to - from).sqrMagnitude(), limit = distance * distance;
        return actual < limit ? -1 : actual > limit ? 1 : 0;
    }
    static int32_t CompareDistance(const ITarget& from, const ITarget& to, float distance);

    /// The horizontal distance between the edges of two characters, at least 0. Any other target counts as a single
    /// point: its position, or the point on it that `from` is aiming at.
    static float Distance(const Character& from, const ITarget& to);
};

}
