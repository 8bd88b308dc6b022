#pragma once

#include "base/Enum.h"
#include "core/collections/BXList.h"
#include "engine/scene/Color.h"

namespace engine {

/// What a curve does between its keys.
ENUM(CurveShape, int32_t, Linear, Smooth, Steps)

/// A value over time. In design files: { "Keys": [[0, 1], [0.5, 3]] }.
class Curve {
public:
    struct Key {
        float Time = 0;
        float Value = 0;
        RECORD(Key)
    };

    Curve() = default;
    explicit Curve(BXList<Key> keys, CurveShape shape = CurveShape::Linear) : Keys(std::move(keys)), Shape(shape) {}
    /// Two keys, and a straight line between them.
    static Curve Linear(float startTime, float startValue, float endTime, float endValue) {
        return Curve({{startTime, startValue}, {endTime, endValue}});
    }

    BXList<Key> Keys; // in the order of their times
    CurveShape Shape = CurveShape::Linear;

    /// Before the first key it has that one's value, behind the last key the last one's. 0 without keys.
    float Evaluate(float time) const;
    float Duration() const { return Keys.empty() ? 0 : Keys.Last().Time; }
    RECORD(Curve)

private:
    float SlopeAt(size_t key) const;
};

/// A colour for each place from 0 to 1. In design files: { "Keys": [[0, [1, 0, 0]], [1, [0, 1, 0]]] }.
class Gradient {
public:
    struct Key {
        float At = 0;
        engine::Color Color;
        RECORD(Key)
    };
    BXList<Key> Keys; // in their order

    /// White without keys.
    Color Evaluate(float at) const;
    RECORD(Gradient)
};

}
