#pragma once

namespace engine {

/// How the process keeps the memory that it was given.
struct Heap {
    /// Before the first thread starts.
    static void Configure();
};

}
