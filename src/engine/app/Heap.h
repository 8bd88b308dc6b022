#pragma once

namespace engine {

/// Settings of the memory allocator.
struct Heap {
    /// Call it before the first thread starts.
    static void Configure();
};

}
