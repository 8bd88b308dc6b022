#pragma once

#include "core/math/Vector3f.h"

namespace engine {

/// An axis-aligned bounding box.
struct Bounds {
    Vector3f Center;
    Vector3f Extents; // half of its size

    static Bounds Between(Vector3f min, Vector3f max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
    Vector3f Min() const { return Center - Extents; }
    Vector3f Max() const { return Center + Extents; }
    Vector3f Size() const { return Extents * 2; }

    /// Enlarge the box so that it contains the argument.
    void Enclose(Vector3f point);
    void Enclose(const Bounds& other);

    bool Contains(Vector3f point) const { return ClosestPoint(point) == point; }
    /// The nearest point in the box or on its surface.
    Vector3f ClosestPoint(Vector3f point) const;
    RECORD(Bounds)
};

}
