#pragma once

#include <cstdint>

/// The number of allocations with `new` in the whole process so far.
uint64_t ProcessAllocations() noexcept;
/// The number in the current thread alone.
uint64_t ThreadAllocations() noexcept;

/// Helps to find allocations: while it exists, it records where this thread allocates. Then it prints these places, the
/// most frequent first.
struct AllocationTracker {
    AllocationTracker();
    ~AllocationTracker();
};
