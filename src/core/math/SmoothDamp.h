#pragma once

#include "core/math/Vector3f.h"

namespace BX::Core {

/// Moves smoothly towards a target without overshooting, and returns the position after `seconds`. From a standstill,
/// it covers about 60% of the distance in `time` seconds. The caller keeps the velocity between the steps.
inline Vector3f SmoothDamp(Vector3f from, Vector3f to, Vector3f& velocity, float time, float seconds) {
    if (seconds <= 0) return from;
    const float omega = 2 / std::max(time, 0.0001f), x = omega * seconds;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x); // roughly exp(-x)
    const Vector3f offset = from - to, change = (velocity + offset * omega) * seconds;
    velocity = (velocity - change * omega) * decay;
    const Vector3f position = to + (offset + change) * decay;
    if (Vector3f::Dot(to - from, position - to) <= 0) return position;
    velocity = {};
    return to;
}

}
