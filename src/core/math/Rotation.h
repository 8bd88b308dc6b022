#pragma once

#include "core/math/Quaternion.h"

namespace BX::Core {

/// Degrees about z first, then x, then y.
Quaternion FromEulerAngles(Vector3f degrees);
/// From 0 to 360.
Vector3f ToEulerAngles(Quaternion rotation);

/// Turns and stretches a direction by `t` of the way to another; `t` is first brought between 0 and 1.
Vector3f Slerp(Vector3f from, Vector3f to, float t);

}
