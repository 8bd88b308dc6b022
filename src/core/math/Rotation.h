#pragma once

#include "core/math/Quaternion.h"

namespace BX::Core {

/// Rotates about z first, then about x, then about y.
Quaternion FromEulerAngles(Vector3f degrees);
/// The angles are from 0 to 360 degrees.
Vector3f ToEulerAngles(Quaternion rotation);

/// Interpolates direction and length of two vectors. `t` is clamped to 0 to 1.
Vector3f Slerp(Vector3f from, Vector3f to, float t);

}
