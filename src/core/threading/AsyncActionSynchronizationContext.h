#pragma once

#include "base/MultiProducerQueue.h"
#include "base/SyncContext.h"

#include <atomic>
#include <thread>

namespace BX::Core {

/// Runs posted work in order, one piece after the other, on whatever pool thread is free. It is the current context of
/// that thread meanwhile. Work that fails is reported as unhandled, and the next piece runs.
class AsyncActionSynchronizationContext final : public base::SyncContext {
public:
    void Post(base::Action callback) override;
    /// Throws what the callback threw. Inside one of this context's own callbacks it runs at once.
    void Send(base::Action callback) override;
    /// Waits until everything that was posted before has ended. Not for this context's own callbacks.
    void Flush();

private:
    void Consume();

    base::MultiProducerQueue<base::Action> m_callbacks;
    std::atomic<int32_t> m_count = 0;        // of callbacks posted and not yet ended; above 0 there is one consumer
    std::atomic<std::thread::id> m_worker{}; // the thread inside a callback
};

}
