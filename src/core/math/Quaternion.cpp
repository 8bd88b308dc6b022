/*
 * Builds, combines and applies rotations stored as unit quaternions. LookRotation makes three
 * orthonormal axes and lets FromAxes convert them, while RotateTowards measures the angle and
 * leaves the blending to SLerpUnclamped. A quaternion and its negative are the same rotation, so
 * Angle and SLerpUnclamped disregard the sign.
 */
#include "core/math/Quaternion.h"

#include "base/Describe.h"
#include "base/Wire.h"
#include "core/math/VectorParts.h"

#include <numbers>

namespace BX::Core {

namespace {
/// Returns the rotation that turns the coordinate axes into these three, which must be orthonormal.
Quaternion FromAxes(Vector3f right, Vector3f up, Vector3f forward) {
    // For a rotation, this sum is 4 * w * w. Unturned axes give s = 4, w = 1 and k = 0.25.
    const float s = right.X + 1 + up.Y + forward.Z;
    if (s > 0.01f) {
        const auto w = static_cast<float>(std::sqrt(static_cast<double>(s)) * 0.5);
        const float k = 1 / (4 * w);
        return {(up.Z - forward.Y) * k, (forward.X - right.Z) * k, (right.Y - up.X) * k, w};
    }
    // Near a half turn, the formula would divide by almost 0. So this first applies a half turn about the axis that
    // moves least.
    if (right.X >= up.Y && right.X >= forward.Z) return FromAxes(right, -up, -forward) * Quaternion(1, 0, 0, 0);
    // A half turn about y has the diagonal -1, 1, -1 and s = 0. Flipping right and forward leaves
    // the unturned axes, so the recursion yields identity, times (0, 1, 0, 0).
    if (up.Y >= forward.Z) return FromAxes(-right, up, -forward) * Quaternion(0, 1, 0, 0);
    return FromAxes(-right, -up, forward) * Quaternion(0, 0, 1, 0);
}
}

Quaternion Quaternion::AngleAxis(float angle, Vector3f axis) {
    // Quaternions store the half angle: 90 degrees about y gives about (0, 0.707, 0, 0.707).
    const double halfAngle = angle * std::numbers::pi / 180 * 0.5;
    const double sine = std::sin(halfAngle);
    return {static_cast<float>(sine * axis.X), static_cast<float>(sine * axis.Y), static_cast<float>(sine * axis.Z),
            static_cast<float>(std::cos(halfAngle))};
}

Quaternion Quaternion::LookRotation(Vector3f forward, Vector3f up) {
    Vector3f::OrthoNormalize(forward, up);
    // OrthoNormalize turns vectors that are too short into exact zeros, which this and the next
    // check rely on.
    if (forward.Equals(Vector3f::zero)) return identity;
    if (up.Equals(Vector3f::zero)) { // parallel to `forward`: turn the x axis as little as possible
        up = Vector3f::Cross(forward, Vector3f::right);
        // The cross product vanishes if `forward` lies along the x axis; y is perpendicular to it
        // then.
        if (up == Vector3f::zero) up = Vector3f::up;
        Vector3f::OrthoNormalize(forward, up);
    }
    return FromAxes(Vector3f::Cross(up, forward), up, forward);
}

float Quaternion::Angle(Quaternion a, Quaternion b) {
    const float cosine = std::abs(Dot(a, b));
    // Rounding can lift the cosine just above 1, where Acos would return NaN.
    return Mathf::Acos(cosine < 1 ? cosine : 1) * 2 * Mathf::Rad2Deg;
}

Quaternion Quaternion::RotateTowards(Quaternion from, Quaternion to, float maxDegreesDelta) {
    const float angle = Angle(from, to);
    // Also keeps the division below from dividing by 0.
    if (Mathf::IsNear(angle, 0)) return to;
    // With 90 degrees to go and a limit of 30, t is 1/3. The cap of 1 prevents overshooting.
    return SLerpUnclamped(from, to, Mathf::Min(maxDegreesDelta / angle, 1.0f));
}

Quaternion Quaternion::SLerpUnclamped(Quaternion a, Quaternion b, float t) {
    float cosine = Dot(a, b);
    if (cosine >= 1 || cosine <= -1) return a;
    if (cosine < 0) { // take the shorter way
        b = -b;
        cosine = -cosine;
    }
    float weightA = 1 - t, weightB = t;
    // Close rotations keep the linear weights, because the sine to divide by approaches 0. At
    // cosine 0 and t = 0.5, both weights become about 0.707.
    if (cosine < 0.99f) {
        const float angle = Mathf::Acos(cosine);
        const float r = 1 / Mathf::Sin(angle);
        weightA = Mathf::Sin((1 - t) * angle) * r;
        weightB = Mathf::Sin(angle * t) * r;
    }
    const Quaternion q = a * weightA + b * weightB;
    // Linear weights don't preserve length, so the sum is normalised, unless it is zero or NaN.
    return Dot(q, q) > 0 ? Normalize(q) : identity;
}

Quaternion operator*(Quaternion l, Quaternion r) {
    return {l.W * r.X + l.X * r.W + l.Y * r.Z - l.Z * r.Y, l.W * r.Y + l.Y * r.W + l.Z * r.X - l.X * r.Z,
            l.W * r.Z + l.Z * r.W + l.X * r.Y - l.Y * r.X, l.W * r.W - l.X * r.X - l.Y * r.Y - l.Z * r.Z};
}

// Expands the quaternion into a rotation matrix. This assumes length 1; other lengths distort the
// point.
Vector3f operator*(Quaternion q, Vector3f p) {
    const float x2 = 2 * q.X, y2 = 2 * q.Y, z2 = 2 * q.Z;
    const float xx = q.X * x2, yy = q.Y * y2, zz = q.Z * z2;
    const float xy = q.X * y2, xz = q.X * z2, yz = q.Y * z2;
    const float wx = q.W * x2, wy = q.W * y2, wz = q.W * z2;
    return {(1 - (yy + zz)) * p.X + (xy - wz) * p.Y + (xz + wy) * p.Z,
            (xy + wz) * p.X + (1 - (xx + zz)) * p.Y + (yz - wx) * p.Z,
            (xz - wy) * p.X + (yz + wx) * p.Y + (1 - (xx + yy)) * p.Z};
}

// Stricter than comparing rotations: q and -q differ here, though Angle returns about 0 for them.
bool Quaternion::Equals(Quaternion other) const { return XYZ().Equals(other.XYZ()) && AreIdentical(W, other.W); }
int32_t Quaternion::GetHashCode() const { return HashOf(X, Y, Z, W); }

DESCRIBE(Quaternion, X, Y, Z, W)
WIRE(Quaternion, X, Y, Z, W)

}
