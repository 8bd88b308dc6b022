#pragma once

#include <functional>

namespace benchmark {
class State;
}

/// What frames of the game cost. A frame may take 4 ms of the main thread with a driver that does nothing, 300 draw
/// calls, and memory only for what happens.
///
/// GALLIUM_NOOP=0 in the environment measures drawing by software, and ALLOCATIONS=1 prints who takes memory.
struct FrameCosts {
    /// Before the window opens.
    static void ChooseDriver();
    static bool IsDrawn();
    /// Runs a frame for each iteration, and marks the benchmark as failed when they cost more.
    static void Measure(benchmark::State& state, const std::function<void()>& runFrame);
};
