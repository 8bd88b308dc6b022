#pragma once

namespace engine {

/// Settings of the memory allocator.
struct AllocatorSettings {
    /// Call it before the first thread starts.
    static void Configure();
};

}
