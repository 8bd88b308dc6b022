#include "core/threading/AsyncActionSynchronizationContext.h"

#include "base/ThreadPool.h"
#include "base/Unhandled.h"

namespace BX::Core {

void AsyncActionSynchronizationContext::Post(base::Action callback) {
    m_callbacks.Enqueue(std::move(callback));
    if (m_count++ > 0) return;
    m_hasConsumer = false;
    base::ThreadPool::Post([self = base::Ref(this)] { self->Consume(); });
}

void AsyncActionSynchronizationContext::Send(base::Action callback) {
    if (m_worker == std::this_thread::get_id()) return callback();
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
        m_callbacks.TryDequeue(callback);
        m_worker = std::this_thread::get_id();
        base::Unhandled::Run(base::UnhandledKind::PoolJob, callback);
        m_worker = std::thread::id(); // before the count falls, since at 0 another consumer may start
    } while (--m_count > 0);
    m_count.notify_all();
}

}
