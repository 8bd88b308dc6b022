#pragma once

#include <cstdint>

/// How often the process has allocated with new until now, on all threads.
uint64_t Allocations() noexcept;
/// How often this thread itself has: others may still be busy with what ran before, or read files.
uint64_t OwnAllocations() noexcept;

/// For whoever wants fewer of this thread's: while it lives, it remembers where each comes from. Then it prints the
/// places, the most frequent first.
struct AllocationPlaces {
    AllocationPlaces();
    ~AllocationPlaces();
};
