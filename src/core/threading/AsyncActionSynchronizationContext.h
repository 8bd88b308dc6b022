#pragma once

#include "base/MultiProducerQueue.h"
#include "base/SyncContext.h"

#include <atomic>
#include <thread>

namespace BX::Core {

/// Runs posted callbacks one after the other, in order, on any free thread of the pool. During a callback, this is
/// the current context of that thread. If a callback throws, the exception is reported as unhandled, and the next
/// callback runs.
class AsyncActionSynchronizationContext final : public base::SyncContext {
public:
    void Post(base::Action callback) override;
    /// Waits for the callback and rethrows its exception. If called from one of this context's own callbacks, it runs
    /// the new one immediately.
    void Send(base::Action callback) override;
    /// Waits until all posted callbacks have ended, and runs those that no pool thread has started. This makes it
    /// usable in destructors and at program exit; the wait is not interruptible. Must not be called from this context's
    /// own callbacks.
    void Flush();

private:
    void Consume();

    base::MultiProducerQueue<base::Action> m_callbacks;
    std::atomic<int32_t> m_count = 0;        // the number of posted callbacks that haven't ended
    std::atomic<bool> m_hasConsumer = true;  // true if a thread runs the callbacks, or there are none
    std::atomic<std::thread::id> m_worker{}; // the thread that runs a callback
};

}
