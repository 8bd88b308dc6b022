#pragma once

#include <cstdint>

/// How often the process has allocated with new until now, on all threads.
uint64_t Allocations() noexcept;
