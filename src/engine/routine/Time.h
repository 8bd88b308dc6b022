#pragma once

#include <cstdint>

namespace engine {

/// The clocks of the game, in seconds. Game time goes by the time scale: it drives callbacks, routines and animation,
/// and stands still in a pause. Dates are the business of base::Clock. All of it throws NullReferenceException while no
/// application runs.
struct Time {
    static constexpr float FixedStep = 0.02f;

    /// The number of the present frame; the first is 1. Throws InvalidOperationException on other threads than the main
    /// thread.
    static int32_t Frame();
    /// Game time since the frame before.
    static float FrameTime();
    /// Real time since the frame before.
    static float RealFrameTime();
    /// Game time since the start.
    static double Game();
    /// Game time since the scene was loaded.
    static double SinceSceneLoad();
    /// Real time since the start. It goes on within a frame.
    static double SinceStart();

    static float Scale();
    /// From the next frame on. Throws ArgumentOutOfRangeException for a negative one.
    static void SetScale(float scale);
};

}
