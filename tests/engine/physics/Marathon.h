#pragma once

#include <cstdint>

namespace engine {

/// Ten seconds of a small world in which walkers, agents and falling boxes get into each other's way, from the same
/// input every time.
struct Marathon {
    /// Where all of them were, as one number.
    static uint64_t Run();
    /// The same in every build.
    static constexpr uint64_t Result = 5333166014832721820u;
};

}
