#pragma once

#include "async/LightweightTask.h"
#include "base/RingQueue.h"
#include "base/SpinLock.h"

namespace Duskel::Async {

/// A queue between asynchronous functions, with any number of writing threads and a single reader.
///
///   while (co_await m_channel.WaitToReadAsync())
///       for (Item item; m_channel.TryRead(item);) Use(item);
///
/// It keeps its memory, so it rarely allocates.
template <class T> class Channel {
public:
    /// The capacity applies only to writers that await WaitToWriteAsync; TryWrite can exceed it. The reader takes the
    /// whole queue at once to reduce lock contention; items it has taken but not yet read don't count towards the
    /// capacity.
    explicit Channel(size_t capacity = SIZE_MAX) noexcept : m_capacity(capacity) {}

    /// Returns false if the channel is completed; the caller then keeps the item.
    bool TryWrite(T&& item) {
        std::unique_lock guard(m_lock);
        if (m_isCompleted) return false;
        m_items.Push(std::move(item));
        m_reader.Complete(guard, true);
        return true;
    }
    /// Completes with true when there is free capacity, or with false once the channel is completed. Only one function
    /// may wait at a time.
    Task<bool> WaitToWriteAsync() {
        std::lock_guard guard(m_lock);
        if (m_isCompleted) return false;
        if (m_items.Size() < m_capacity) return true;
        return m_writer.Begin();
    }
    /// Ends writing. Items that are already in the channel can still be read.
    void Complete() {
        std::unique_lock guard(m_lock);
        m_isCompleted = true;
        const auto reader = m_reader.Detach(), writer = m_writer.Detach();
        guard.unlock();
        if (reader) reader->Complete(false);
        if (writer) writer->Complete(false);
    }

    /// Returns false if the channel is empty.
    bool TryRead(T& item) {
        if (m_readerQueue.IsEmpty() && !TryFetch()) return false;
        item = m_readerQueue.Pop();
        return true;
    }
    /// Completes with true when there is something to read, or with false if the channel is completed and empty.
    Task<bool> WaitToReadAsync() {
        if (!m_readerQueue.IsEmpty()) return true;
        std::lock_guard guard(m_lock);
        if (!m_items.IsEmpty()) return true;
        if (m_isCompleted) return false;
        return m_reader.Begin();
    }

private:
    using Signal = base::Ref<BooleanLightweightTask>;

    /// The wait of the single function on one side of the channel.
    class Wait {
    public:
        Task<bool> Begin() {
            m_task->Reuse();
            m_isWaiting = true;
            return *m_task;
        }
        /// Returns the task to complete after releasing the lock, since the resumed function may destroy the channel.
        /// Null if no function is waiting.
        Signal Detach() { return std::exchange(m_isWaiting, false) ? m_task : nullptr; }
        /// Completes the wait, if there is one, after releasing the lock.
        void Complete(std::unique_lock<base::SpinLock>& guard, bool result) {
            const Signal task = Detach();
            if (!task) return;
            guard.unlock();
            task->Complete(result);
        }

    private:
        Signal m_task = base::Make<BooleanLightweightTask>(false);
        bool m_isWaiting = false;
    };

    bool TryFetch() {
        std::unique_lock guard(m_lock);
        if (m_items.IsEmpty()) return false;
        std::swap(m_items, m_readerQueue);
        m_writer.Complete(guard, true);
        return true;
    }

    base::RingQueue<T> m_readerQueue; // accessed only by the reader
    base::SpinLock m_lock;
    base::RingQueue<T> m_items;
    const size_t m_capacity;
    bool m_isCompleted = false;
    Wait m_reader, m_writer;
};

}
