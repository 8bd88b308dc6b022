#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Color.h"

#include <optional>

namespace engine {

/// A number that changes with time. In templates:
///
///     { "Keys": [{ "Time": 0, "Value": 1 }, { "Time": 2, "Value": 5 }] }
struct Curve {
    /// Neighbouring keys are connected by a straight line, unless both have a slope on the side that faces the other.
    struct Key {
        float Time = 0, Value = 0;
        std::optional<float> SlopeBefore, SlopeBehind; // towards the previous and the next key
        RECORD(Key)
    };
    BXList<Key> Keys; // sorted by time

    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    /// The value is constant before the first and after the last key; 0 if there are no keys.
    float At(float time) const;
    /// Throws ArgumentOutOfRangeException if there are no keys.
    const Key& First() const { return Keys[0]; }
    const Key& Last() const { return Keys[Keys.size() - 1]; }
    RECORD(Curve)
};

/// A colour gradient over positions from 0 to 1.
struct Gradient {
    struct Key {
        float Place = 0;
        engine::Color Color;
        RECORD(Key)
    };
    BXList<Key> Keys; // sorted by position

    /// White if there are no keys.
    Color At(float position) const;
    RECORD(Gradient)
};

}
