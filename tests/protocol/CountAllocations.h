#pragma once

#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

/// Returns how often `work` allocates memory on this thread.
template <class F> int CountAllocations(F work) {
    static thread_local int count;
    static const bool isInstalled = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++count; }, [](const volatile void*) {});
    EXPECT_TRUE(isInstalled);
    const int before = count;
    work();
    return count - before;
}
