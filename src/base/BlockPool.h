#pragma once

#include <algorithm>
#include <cstddef>
#include <mutex>
#include <new>
#include <utility>

namespace base {

/// Memory blocks of one size, kept for reuse by any thread; none go back to the system. Each thread keeps a few, and
/// trades whole bundles of them with a stock that all threads share, so it takes the stock's lock once in many blocks.
template <size_t Size> class BlockPool {
public:
    static void* Take() {
        Cache& cache = t_cache;
        if (!cache.Current.First && !cache.Refill()) return ::operator new(std::max(Size, sizeof(Block)));
        return cache.Current.Pop();
    }
    static void Give(void* memory) noexcept {
        Cache& cache = t_cache;
        if (cache.Current.Count == BundleSize) cache.PutAside();
        cache.Current.Push(new (memory) Block);
    }

private:
    static constexpr size_t BundleSize = 64;

    struct Block {
        Block* Next;
        Block* NextBundle; // of the first block of a bundle in the stock, like the count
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

    struct Stock {
        std::mutex Mutex;
        Block* First = nullptr;

        Bundle Take() noexcept {
            std::lock_guard guard(Mutex);
            if (!First) return {};
            Block* first = std::exchange(First, First->NextBundle);
            return {first, first->Count};
        }
        void Give(Bundle bundle) noexcept {
            if (!bundle.First) return;
            bundle.First->Count = bundle.Count;
            std::lock_guard guard(Mutex);
            bundle.First->NextBundle = std::exchange(First, bundle.First);
        }
    };

    /// What one thread keeps. The spare bundle is full or empty: around its edge nothing is traded to and fro.
    struct Cache {
        Bundle Current;
        Bundle Spare;

        ~Cache() {
            s_stock.Give(std::exchange(Current, {}));
            s_stock.Give(std::exchange(Spare, {}));
        }
        bool Refill() noexcept {
            Current = Spare.First ? std::exchange(Spare, {}) : s_stock.Take();
            return Current.First;
        }
        void PutAside() noexcept { s_stock.Give(std::exchange(Spare, std::exchange(Current, {}))); }
    };

    static inline constinit Stock s_stock;
    static inline thread_local Cache t_cache;
};

}
