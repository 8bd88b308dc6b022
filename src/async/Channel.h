#pragma once

#include "async/LightweightTask.h"
#include "base/RingQueue.h"
#include "base/SpinLock.h"

namespace Duskel::Async {

/// A queue between asynchronous functions: any thread writes, one function reads.
///
///   while (co_await m_channel.WaitToReadAsync())
///       for (Item item; m_channel.TryRead(item);) Use(item);
///
/// It allocates nothing once it has held as much before.
template <class T> class Channel {
public:
    /// The capacity counts for those who wait for room; TryWrite goes beyond it. The reader takes all there is at once,
    /// so that both sides seldom meet; what it hasn't read yet of that doesn't count.
    explicit Channel(size_t capacity = SIZE_MAX) noexcept : m_capacity(capacity) {}

    /// False once the channel is completed: then the item stays with the caller.
    bool TryWrite(T&& item) {
        std::unique_lock guard(m_lock);
        if (m_isCompleted) return false;
        m_items.Push(std::move(item));
        m_reader.End(guard, true);
        return true;
    }
    /// Ends when there is room; with false once the channel is completed. One function at a time may wait.
    Task<bool> WaitToWriteAsync() {
        std::lock_guard guard(m_lock);
        if (m_isCompleted) return false;
        if (m_items.Size() < m_capacity) return true;
        return m_writer.Begin();
    }
    /// Nothing more can be written. What the channel holds can still be read.
    void Complete() {
        std::unique_lock guard(m_lock);
        m_isCompleted = true;
        const auto reader = m_reader.Take(), writer = m_writer.Take();
        guard.unlock();
        if (reader) reader->Complete(false);
        if (writer) writer->Complete(false);
    }

    /// False when nothing is there now.
    bool TryRead(T& item) {
        if (m_taken.IsEmpty() && !TryTake()) return false;
        item = m_taken.Pop();
        return true;
    }
    /// Ends when there is something to read; with false when nothing will come any more.
    Task<bool> WaitToReadAsync() {
        if (!m_taken.IsEmpty()) return true;
        std::lock_guard guard(m_lock);
        if (!m_items.IsEmpty()) return true;
        if (m_isCompleted) return false;
        return m_reader.Begin();
    }

private:
    using Signal = base::Ref<BooleanLightweightTask>;

    /// The wait of the one function on this side.
    class Wait {
    public:
        Task<bool> Begin() {
            m_task->Reuse();
            m_isWaiting = true;
            return *m_task;
        }
        /// What to complete without the lock, since the channel may end with who goes on. None when nobody waits.
        Signal Take() { return std::exchange(m_isWaiting, false) ? m_task : nullptr; }
        /// Lets go of the lock when somebody waits.
        void End(std::unique_lock<base::SpinLock>& guard, bool result) {
            const Signal task = Take();
            if (!task) return;
            guard.unlock();
            task->Complete(result);
        }

    private:
        Signal m_task = base::Make<BooleanLightweightTask>(false);
        bool m_isWaiting = false;
    };

    bool TryTake() {
        std::unique_lock guard(m_lock);
        if (m_items.IsEmpty()) return false;
        std::swap(m_items, m_taken);
        m_writer.End(guard, true);
        return true;
    }

    base::RingQueue<T> m_taken; // the reader's alone
    base::SpinLock m_lock;
    base::RingQueue<T> m_items;
    const size_t m_capacity;
    bool m_isCompleted = false;
    Wait m_reader, m_writer;
};

}
