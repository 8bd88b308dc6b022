#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Color.h"

#include <optional>

namespace engine {

/// A number that changes with time. In design files: { "Keys": [{ "Time": 0, "Value": 1 }, { "Time": 2, "Value": 5 }]
/// }.
struct Curve {
    /// Lines between keys are straight, unless the keys at both ends have a slope on that side.
    struct Key {
        float Time = 0, Value = 0;
        std::optional<float> SlopeBefore, SlopeBehind;
        RECORD(Key)
    };
    BXList<Key> Keys; // in the order of their times

    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    /// Before the first key and behind the last it stays as there; 0 without keys.
    float At(float time) const;
    /// Throws ArgumentOutOfRangeException without keys.
    const Key& First() const { return Keys[0]; }
    const Key& Last() const { return Keys[Keys.size() - 1]; }
    RECORD(Curve)
};

/// A colour that changes from place to place, from 0 to 1.
struct Gradient {
    struct Key {
        float Place = 0;
        engine::Color Color;
        RECORD(Key)
    };
    BXList<Key> Keys; // in the order of their places

    /// White without keys.
    Color At(float place) const;
    RECORD(Gradient)
};

}
