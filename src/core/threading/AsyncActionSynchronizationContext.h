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
    /// Returns once all posted work has ended, and runs itself what no pool thread has begun: so it also serves when
    /// the program ends, and in destructors, since nothing interrupts it. Not for this context's own callbacks.
    void Flush();

private:
    void Consume();

    base::MultiProducerQueue<base::Action> m_callbacks;
    std::atomic<int32_t> m_count = 0;        // of callbacks posted and not yet ended
    std::atomic<bool> m_hasConsumer = true;  // or none is needed
    std::atomic<std::thread::id> m_worker{}; // the thread inside a callback
};

}
