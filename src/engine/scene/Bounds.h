#pragma once

#include "core/math/Vector3f.h"

namespace engine {

/// A box along the axes of the world, as it encloses what is drawn or touched.
struct Bounds {
    Vector3f Center;
    Vector3f Extents; // half its size

    static Bounds Between(Vector3f min, Vector3f max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
    Vector3f Min() const { return Center - Extents; }
    Vector3f Max() const { return Center + Extents; }
    Vector3f Size() const { return Extents * 2; }

    /// Grows as far as is needed to hold these too.
    void Enclose(Vector3f point);
    void Enclose(const Bounds& other);

    bool Contains(Vector3f point) const { return ClosestPoint(point) == point; }
    /// In the box, or on its surface.
    Vector3f ClosestPoint(Vector3f point) const;
    RECORD(Bounds)
};

}
