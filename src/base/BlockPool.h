#pragma once

#include <algorithm>
#include <cstddef>
#include <mutex>
#include <new>
#include <utility>

namespace base {

/// A pool of memory blocks of one size, which any thread can reuse; they are never returned to the system. Each thread
/// caches a few blocks and exchanges them with a shared pool in bundles, so it rarely needs the lock.
template <size_t Size> class BlockPool {
public:
    static void* Allocate() {
        Cache& cache = t_cache;
        if (!cache.Current.First && !cache.Refill()) return ::operator new(std::max(Size, sizeof(Block)));
        return cache.Current.Pop();
    }
    static void Free(void* memory) noexcept {
        Cache& cache = t_cache;
        if (cache.Current.Count == BundleSize) cache.ReleaseBundle();
        cache.Current.Push(new (memory) Block);
    }

private:
    static constexpr size_t BundleSize = 64;

    struct Block {
        Block* Next;
        Block* NextBundle; // set in the first block of a bundle in the shared pool, like Count
        size_t Count;
    };

    struct Bundle {
        Block* First = nullptr;
        size_t Count = 0;

        Block* Pop() noexcept {
            --Count;
            return std::exchange(First, First->Next);
        }
        void Push(Block* block) noexcept {
            ++Count;
            block->Next = std::exchange(First, block);
        }
    };

    struct SharedPool {
        std::mutex Mutex;
        Block* First = nullptr;

        Bundle Pop() noexcept {
            std::lock_guard guard(Mutex);
            if (!First) return {};
            Block* first = std::exchange(First, First->NextBundle);
            return {first, first->Count};
        }
        void Push(Bundle bundle) noexcept {
            if (!bundle.First) return;
            bundle.First->Count = bundle.Count;
            std::lock_guard guard(Mutex);
            bundle.First->NextBundle = std::exchange(First, bundle.First);
        }
    };

    /// The cache of one thread. The spare bundle is always full or empty, so that alternating calls don't keep
    /// exchanging bundles.
    struct Cache {
        Bundle Current;
        Bundle Spare;

        ~Cache() {
            s_sharedPool.Push(std::exchange(Current, {}));
            s_sharedPool.Push(std::exchange(Spare, {}));
        }
        bool Refill() noexcept {
            Current = Spare.First ? std::exchange(Spare, {}) : s_sharedPool.Pop();
            return Current.First;
        }
        void ReleaseBundle() noexcept { s_sharedPool.Push(std::exchange(Spare, std::exchange(Current, {}))); }
    };

    static inline constinit SharedPool s_sharedPool;
    static inline thread_local Cache t_cache;
};

}
