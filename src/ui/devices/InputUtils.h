#pragma once

#include "engine/input/Input.h"
#include "engine/routine/Time.h"

/// Reads only the direction of an axis: -1, 0 or 1.
struct InputUtils {
    static int32_t GetAxisInt(std::string_view name) { return SignOf(engine::Input::Current().Axis(name)); }
    static int32_t GetAxisRawInt(std::string_view name) { return SignOf(engine::Input::Current().RawAxis(name)); }

private:
    static int32_t SignOf(float value) { return (value > 0) - (value < 0); }
};

struct TouchExtensions {
    static inline float m_androidSensitivityMultipier = 1; // for all touchscreens, despite its name

    /// The movement of the finger, scaled to the length of this frame, because devices don't report touches once per
    /// frame.
    static Vector2f deltaPosition(const engine::Touch& touch) {
        const float frameTime = engine::Time::RealFrameTime();
        const float ratio = touch.DeltaTime > 0 && frameTime > 0 ? frameTime / touch.DeltaTime : 1;
        return {touch.Delta.X * ratio * m_androidSensitivityMultipier,
                touch.Delta.Y * ratio * m_androidSensitivityMultipier};
    }
};
