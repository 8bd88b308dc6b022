#pragma once

#include <cstdint>

namespace engine {

/// The clocks of the game, in seconds. Game time depends on the time scale and stops while paused; it drives callbacks,
/// routines and animation. For dates, use base::Clock. While no application is running, all functions throw an
/// exception.
struct Time {
    static constexpr float FixedStep = 0.02f;

    /// The number of the current frame, starting at 1. Throws InvalidOperationException if not called on the main
    /// thread.
    static int32_t Frame();
    /// Game time since the previous frame.
    static float FrameTime();
    /// Real time since the previous frame.
    static float RealFrameTime();
    /// Game time since the start.
    static double Game();
    /// Game time since the scene was loaded.
    static double SinceSceneLoad();
    /// Real time since the start. It also advances within a frame.
    static double SinceStart();

    static float Scale();
    /// Takes effect in the next frame. Throws ArgumentOutOfRangeException if negative.
    static void SetScale(float scale);
};

}
