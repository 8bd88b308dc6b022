#pragma once

#include "base/BlockPool.h"

#include <thread>

namespace base {

/// A FIFO queue for any number of producers and one consumer. It rarely locks or allocates, since its nodes come from a
/// BlockPool.
template <class T> class MultiProducerQueue {
public:
    MultiProducerQueue() : m_tail(MakeNode(T())), m_head(m_tail.load(std::memory_order_relaxed)) {}
    MultiProducerQueue(const MultiProducerQueue&) = delete;
    ~MultiProducerQueue() {
        while (Node* node = m_head) {
            m_head = node->Next.load(std::memory_order_acquire);
            FreeNode(node);
        }
    }

    void Enqueue(T&& value) {
        Node* node = MakeNode(std::move(value));
        m_tail.exchange(node)->Next.store(node, std::memory_order_release);
    }

    /// Returns false if the queue is empty. For the consumer only.
    bool TryDequeue(T& value) {
        Node* next = m_head->Next.load(std::memory_order_acquire);
        if (!next) {
            if (IsEmpty()) return false;
            next = WaitForNext();
        }
        value = std::move(next->Value);
        FreeNode(std::exchange(m_head, next));
        return true;
    }
    /// For the consumer only. Sequentially consistent: a consumer can set a sleep flag and then check the queue once
    /// more without missing a producer that adds an item and then checks the flag.
    bool IsEmpty() const noexcept { return m_tail.load() == m_head; }

private:
    struct Node {
        std::atomic<Node*> Next;
        T Value;
    };
    using Memory = BlockPool<sizeof(Node)>;

    static Node* MakeNode(T&& value) { return new (Memory::Allocate()) Node{nullptr, std::move(value)}; }
    static void FreeNode(Node* node) noexcept {
        node->~Node();
        Memory::Free(node);
    }
    /// Waits for a producer that has added its node but not linked it yet.
    Node* WaitForNext() const noexcept {
        for (;;) {
            if (Node* next = m_head->Next.load(std::memory_order_acquire)) return next;
            std::this_thread::yield();
        }
    }

    alignas(64) std::atomic<Node*> m_tail;
    alignas(64) Node* m_head; // the node whose value was dequeued last
};

}
