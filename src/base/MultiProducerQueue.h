#pragma once

#include "base/BlockPool.h"

#include <thread>

namespace base {

/// First in, first out: any thread adds, one thread at a time takes. No lock, and no allocation once it has held as
/// much before.
template <class T> class MultiProducerQueue {
public:
    MultiProducerQueue() : m_last(MakeNode(T())), m_taken(m_last.load(std::memory_order_relaxed)) {}
    MultiProducerQueue(const MultiProducerQueue&) = delete;
    ~MultiProducerQueue() {
        while (Node* node = m_taken) {
            m_taken = node->Next.load(std::memory_order_acquire);
            FreeNode(node);
        }
    }

    void Enqueue(T&& value) {
        Node* node = MakeNode(std::move(value));
        m_last.exchange(node)->Next.store(node, std::memory_order_release);
    }

    /// False when the queue is empty. The taking thread only.
    bool TryDequeue(T& value) {
        Node* next = m_taken->Next.load(std::memory_order_acquire);
        if (!next) {
            if (IsEmpty()) return false;
            next = WaitForNext();
        }
        value = std::move(next->Value);
        FreeNode(std::exchange(m_taken, next));
        return true;
    }
    /// The taking thread only. Ordered with everything else that is sequentially consistent, so that a taker can
    /// announce its sleep, look here once more, and miss nobody who adds and then looks for sleepers.
    bool IsEmpty() const noexcept { return m_last.load() == m_taken; }

private:
    struct Node {
        std::atomic<Node*> Next;
        T Value;
    };
    using Memory = BlockPool<sizeof(Node)>;

    static Node* MakeNode(T&& value) { return new (Memory::Take()) Node{nullptr, std::move(value)}; }
    static void FreeNode(Node* node) noexcept {
        node->~Node();
        Memory::Give(node);
    }
    /// Somebody has taken the next place and is about to link it.
    Node* WaitForNext() const noexcept {
        for (;;) {
            if (Node* next = m_taken->Next.load(std::memory_order_acquire)) return next;
            std::this_thread::yield();
        }
    }

    alignas(64) std::atomic<Node*> m_last;
    alignas(64) Node* m_taken; // the node whose value was taken last
};

}
