#pragma once

#include "core/math/SmallVectors.h"

namespace engine {

/// A rectangle in an object's own space, or of a picture.
struct Rect {
    Vector2f Min, Max;
    bool operator==(const Rect& other) const { return Min.Equals(other.Min) && Max.Equals(other.Max); }
    Vector2f Size() const { return {Max.X - Min.X, Max.Y - Min.Y}; }
    /// Its right and upper edges lie outside of it.
    bool Contains(Vector2f point) const {
        return Min.X <= point.X && point.X < Max.X && Min.Y <= point.Y && point.Y < Max.Y;
    }
    /// The point at a share of its width and height.
    Vector2f At(float x, float y) const { return {Min.X + (Max.X - Min.X) * x, Min.Y + (Max.Y - Min.Y) * y}; }
};

}
