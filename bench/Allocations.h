#pragma once

#include <cstdint>

/// How often the process has allocated with new until now, on all threads.
uint64_t Allocations() noexcept;

/// For whoever wants fewer of them: while it lives, it remembers where each comes from. Then it prints the places, the
/// most frequent first.
struct AllocationPlaces {
    AllocationPlaces();
    ~AllocationPlaces();
};
