#pragma once

#include "core/math/SmallVectors.h"

#include <limits>

/// Tells taps and clicks on the battlefield from all else that fingers and the mouse do there: short presses that don't
/// slide.
class Taps {
public:
    /// How many pixels a finger or the mouse may slide in a tap.
    static float GetDistanceForMove();

    void Press(Vector2f position);
    // What the end of a press there was. Two quick ones count once as a double tap.
    bool OneTap(Vector2f position) const;
    bool DoubleTap(Vector2f position);

private:
    struct Begin {
        float Time = -std::numeric_limits<float>::infinity();
        Vector2f Position;
    };
    static bool HasJustBegun(const Begin& press, float seconds, Vector2f end);

    static constexpr float OneClickDeltaTime = 0.2f;    // seconds from press to release
    static constexpr float DoubleClickDeltaTime = 0.5f; // between the two presses

    Begin m_last;
    Begin m_first; // of two
    bool m_isSecond = false;
};
