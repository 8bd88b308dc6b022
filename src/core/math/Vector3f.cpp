/*
 * Implements the parts of Vector3f that need more than its components' arithmetic: angles,
 * orthonormal pairs, exact comparison, hashing and text.
 */
#include "core/math/Vector3f.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "base/Wire.h"
#include "core/math/VectorParts.h"

namespace BX::Core {

float Vector3f::Angle(Vector3f from, Vector3f to) {
    const float cosine = Dot(from.normalized(), to.normalized());
    // A vector without direction normalises to zero, so the cosine is 0 and the result 90.
    return Mathf::Acos(cosine < 1 ? Mathf::Max(cosine, -1.0f) : 1) * Mathf::Rad2Deg;
}

void Vector3f::OrthoNormalize(Vector3f& normal, Vector3f& tangent) {
    normal.Normalize();
    // Needs the normal at length 1. Normal (0, 0, 2) and tangent (0, 3, 4) become (0, 0, 1) and
    // (0, 3, 0), then (0, 1, 0). A parallel tangent ends as zero.
    tangent -= normal * Dot(tangent, normal);
    tangent.Normalize();
}

bool Vector3f::Equals(Vector3f other) const {
    return AreIdentical(X, other.X) && AreIdentical(Y, other.Y) && AreIdentical(Z, other.Z);
}
int32_t Vector3f::GetHashCode() const { return HashOf(X, Y, Z); }

std::string Vector3f::ToString(std::string_view format) const {
    using base::ToText;
    return "(" + ToText(X, format) + ", " + ToText(Y, format) + ", " + ToText(Z, format) + ")";
}

DESCRIBE(Vector3f, X, Y, Z)
WIRE(Vector3f, X, Y, Z)

}
