#include "Allocations.h"

namespace {
std::atomic<uint64_t> s_count = 0;
}

uint64_t Allocations() noexcept { return s_count.load(std::memory_order_relaxed); }

void* operator new(size_t size) {
    s_count.fetch_add(1, std::memory_order_relaxed);
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
