#pragma once

#include <cstdint>

namespace engine {

/// Simulates ten seconds of a small world in which walkers, agents and falling boxes get in each other's way. The input
/// is always the same.
struct DeterminismRun {
    /// Returns a hash of all positions in all frames.
    static uint64_t Run();
    /// The expected hash, which must be the same in every build.
    static constexpr uint64_t ExpectedHash = 5333166014832721820u;
};

}
