#pragma once

#include <atomic>
#include <cstddef>
#include <new>
#include <utility>

namespace base {

/// Memory blocks of one size, kept for reuse. They are taken and given back on any thread without a lock: each thread
/// keeps some, and passes on what it gathers beyond that. Blocks never go back to the system.
template <size_t Size> class BlockPool {
public:
    static void* Take() {
        if (Block* block = t_cache.Pop()) return block;
        return ::operator new(Size);
    }
    static void Give(void* memory) noexcept { t_cache.Push(new (memory) Block); }

private:
    struct Block {
        Block* Next;
    };
    static_assert(Size >= sizeof(Block));

    /// The blocks of one thread. Those that it gave back are counted, and their last one is known, so that they can be
    /// passed on in one step.
    struct Cache {
        static constexpr size_t MaxGiven = 64;

        ~Cache() {
            while (Block* block = Pop(Received)) Push(block);
            if (Given) PassOn();
        }
        Block* Pop() noexcept {
            if (Given) {
                --GivenCount;
                return Pop(Given);
            }
            if (!Received) Received = s_shared.exchange(nullptr, std::memory_order_acquire);
            return Pop(Received);
        }
        void Push(Block* block) noexcept {
            if (!Given) GivenLast = block;
            block->Next = std::exchange(Given, block);
            if (++GivenCount == MaxGiven) PassOn();
        }

        static Block* Pop(Block*& first) noexcept { return first ? std::exchange(first, first->Next) : nullptr; }
        void PassOn() noexcept {
            GivenLast->Next = s_shared.load(std::memory_order_relaxed);
            while (!s_shared.compare_exchange_weak(GivenLast->Next, Given, std::memory_order_release,
                                                   std::memory_order_relaxed)) {
            }
            Given = nullptr;
            GivenCount = 0;
        }

        Block* Received = nullptr;
        Block* Given = nullptr;
        Block* GivenLast = nullptr;
        size_t GivenCount = 0;
    };

    static inline std::atomic<Block*> s_shared = nullptr;
    static inline thread_local Cache t_cache;
};

}
