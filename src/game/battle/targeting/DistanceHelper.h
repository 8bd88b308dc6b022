#pragma once

#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"

namespace ZR_Core::Utils {

struct DistanceHelper {
    /// On the ground: height doesn't count.
    static float CalcDist(Vector3f from, Vector3f to) {
        Vector3f way = to - from;
        way.Y = 0;
        return way.magnitude();
    }
    static float CalcDist(const ITarget& from, const ITarget& to);
    /// -1 when they are nearer to each other than `distance`, 1 when they are farther, and else 0. Height counts.
    static int32_t CompareDistance(Vector3f from, Vector3f to, float distance) {
        const float actual = (to - from).sqrMagnitude(), limit = distance * distance;
        return actual < limit ? -1 : actual > limit ? 1 : 0;
    }
    static int32_t CompareDistance(const ITarget& from, const ITarget& to, float distance);

    /// Between their bodies, on the ground; at least 0. Only characters have a breadth.
    static float Distance(const Character& from, const ITarget& to);
};

}
