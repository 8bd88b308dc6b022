#include "core/threading/AsyncActionSynchronizationContext.h"

#include "base/ThreadPool.h"
#include "base/Unhandled.h"

namespace BX::Core {

void AsyncActionSynchronizationContext::Post(base::Action callback) {
    m_callbacks.Enqueue(std::move(callback));
    if (m_count++ == 0) base::ThreadPool::Post([self = base::Ref(this)] { self->Consume(); });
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
    if (m_count > 0) PostAndWait([] {});
}

void AsyncActionSynchronizationContext::Consume() {
    const base::SyncContextScope scope{base::Ref<SyncContext>(this)};
    do {
        base::Action callback;
        m_callbacks.TryDequeue(callback);
        m_worker = std::this_thread::get_id();
        base::Unhandled::Run(base::UnhandledKind::PoolJob, callback);
        m_worker = std::thread::id(); // before the count falls, since at 0 another consumer may start
    } while (--m_count > 0);
}

}
