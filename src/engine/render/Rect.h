#pragma once

#include "core/math/SmallVectors.h"

namespace engine {

struct Rect {
    Vector2f Min, Max;
    bool operator==(const Rect& other) const { return Min.Equals(other.Min) && Max.Equals(other.Max); }
    Vector2f Size() const { return {Max.X - Min.X, Max.Y - Min.Y}; }
    /// The right and upper edges are excluded.
    bool Contains(Vector2f point) const {
        return Min.X <= point.X && point.X < Max.X && Min.Y <= point.Y && point.Y < Max.Y;
    }
    /// Returns the point at these fractions of the width and height.
    Vector2f PointAt(float x, float y) const { return {Min.X + (Max.X - Min.X) * x, Min.Y + (Max.Y - Min.Y) * y}; }
};

}
