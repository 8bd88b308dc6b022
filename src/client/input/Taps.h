#pragma once

#include "core/math/SmallVectors.h"

#include <limits>

/// Recognises taps and clicks on the battlefield: short presses that hardly move.
class Taps {
public:
    /// How many pixels a finger or the mouse may move during a tap.
    static float GetDistanceForMove();

    void Press(Vector2f position);
    // Call these with the position at which a press ends.
    bool OneTap(Vector2f position) const;
    bool DoubleTap(Vector2f position); ///< true only once for each double tap

private:
    struct PressStart {
        float Time = -std::numeric_limits<float>::infinity();
        Vector2f Position;
    };
    static bool IsQuickPress(const PressStart& press, float seconds, Vector2f end);

    static constexpr float OneClickDeltaTime = 0.2f;    // from press to release, in seconds
    static constexpr float DoubleClickDeltaTime = 0.5f; // from the first press to the release of the second

    PressStart m_lastPress;
    PressStart m_firstPress; // the first press of a double tap
    bool m_isSecond = false;
};
