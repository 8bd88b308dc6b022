#pragma once

#include <functional>

namespace benchmark {
class State;
}

/// Measures the cost of frames, usually with a null driver, which draws nothing. Then the limits are 4 ms on the main
/// thread and 300 draw calls, and a frame in which nothing happens must not allocate.
///
/// Environment variables: GALLIUM_NOOP=0 measures software rendering, ALLOCATIONS=1 prints where memory is allocated,
/// and QUALITY sets the graphics quality from 0 (fastest) to 2 (best).
struct FrameCosts {
    /// Must be called before the window opens.
    static void ChooseDriver();
    static bool IsDrawn();
    /// Must be called after the game has started.
    static void ChooseQuality();
    /// Runs one frame per iteration. If a limit is exceeded, the benchmark fails.
    static void Measure(benchmark::State& state, const std::function<void()>& runFrame);
};
