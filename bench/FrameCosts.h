#pragma once

#include <functional>

namespace benchmark {
class State;
}

/// What frames of the game cost. A frame may take 4 ms of the main thread with a driver that does nothing, 300 draw
/// calls, and memory only for what happens.
///
/// GALLIUM_NOOP=0 in the environment measures drawing by software, ALLOCATIONS=1 prints who takes memory, and
/// QUALITY is that of the graphics: 0 is the fastest, 2 the most beautiful.
struct FrameCosts {
    /// Before the window opens.
    static void ChooseDriver();
    static bool IsDrawn();
    /// Of a game that runs.
    static void ChooseQuality();
    /// Runs a frame for each iteration, and marks the benchmark as failed when they cost more.
    static void Measure(benchmark::State& state, const std::function<void()>& runFrame);
};
