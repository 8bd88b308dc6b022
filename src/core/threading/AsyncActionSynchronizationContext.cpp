#include "core/threading/AsyncActionSynchronizationContext.h"

#include "base/ThreadPool.h"
#include "base/Unhandled.h"
#include "core/threading/ThreadingUtils.h"

namespace BX::Core {

void AsyncActionSynchronizationContext::Post(base::Action callback) {
    if (!Settings::IsMultithreadMode) return callback();
    const bool isFirst = m_count++ == 0; // counted before other threads can run it; otherwise Flush could miss it
    m_callbacks.Enqueue(std::move(callback));
    if (!isFirst) return;
    m_hasConsumer = false;
    base::ThreadPool::Post([self = base::Ref(this)] { self->Consume(); });
}

void AsyncActionSynchronizationContext::Send(base::Action callback) {
    if (!Settings::IsMultithreadMode || m_worker == std::this_thread::get_id()) return callback();
    const auto failure = std::make_shared<std::exception_ptr>();
    PostAndWait([failure, callback = std::move(callback)]() mutable {
        try {
            callback();
        } catch (...) {
            *failure = std::current_exception();
        }
    });
    if (*failure) std::rethrow_exception(*failure);
}

void AsyncActionSynchronizationContext::Flush() {
    Consume();
    while (const int32_t left = m_count) m_count.wait(left);
}

void AsyncActionSynchronizationContext::Consume() {
    if (m_hasConsumer.exchange(true)) return;
    const base::SyncContextScope scope{base::Ref<SyncContext>(this)};
    do {
        base::Action callback;
        // The callback is already counted, so Post will enqueue it in a moment.
        while (!m_callbacks.TryDequeue(callback)) std::this_thread::yield();
        m_worker = std::this_thread::get_id();
        base::Unhandled::Run(base::UnhandledKind::PoolJob, callback);
        m_worker = std::thread::id(); // reset before the count, since another thread may take over once that is 0
    } while (--m_count > 0);
    m_count.notify_all();
}

}
