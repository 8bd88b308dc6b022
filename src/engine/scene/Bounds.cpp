/*
 * Grows a box and clamps points to it, both by taking the minimum or maximum of each coordinate.
 */
#include "engine/scene/Bounds.h"

#include "base/Describe.h"
#include "engine/scene/Color.h"

namespace engine {

DESCRIBE(Bounds, Center, Extents)
DESCRIBE(Color, Red, Green, Blue, Opacity) // here because Color.h has no source file

namespace {
Vector3f Lower(Vector3f a, Vector3f b) { return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::min(a.Z, b.Z)}; }
Vector3f Upper(Vector3f a, Vector3f b) { return {std::max(a.X, b.X), std::max(a.Y, b.Y), std::max(a.Z, b.Z)}; }
}

void Bounds::Enclose(Vector3f point) { Enclose(Bounds{point, {}}); }
void Bounds::Enclose(const Bounds& other) { *this = Between(Lower(Min(), other.Min()), Upper(Max(), other.Max())); }

// A point inside comes back unchanged, which Contains relies on. With X from 0 to 2, an X of 5
// becomes 2.
Vector3f Bounds::ClosestPoint(Vector3f point) const { return Upper(Min(), Lower(Max(), point)); }

}
