#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace base {

/// Runs work in order, for example on the main thread or in a queue on the thread pool. Each thread can have a current
/// context: an asynchronous function that awaits something on that thread resumes on this context.
class SyncContext : public Object {
public:
    /// Queues the work and returns; the work never runs inside this call. Thread-safe.
    virtual void Post(Action work) = 0;
    /// Returns when the work has finished. On the context's own thread it runs immediately. Thread-safe.
    virtual void Send(Action work) = 0;

    /// The calling thread's current context, or null.
    static SyncContext* Current() noexcept;
    static void SetCurrent(Ref<SyncContext> context) noexcept;

protected:
    /// Implements Send for calls from other threads: returns when the work has run or was dropped. Interruptible.
    void PostAndWait(Action work);
};

/// Sets the calling thread's current context, which may be null, until the scope ends. Must not be held across an
/// await.
class SyncContextScope {
public:
    explicit SyncContextScope(Ref<SyncContext> context) noexcept : m_previous(SyncContext::Current()) {
        SyncContext::SetCurrent(std::move(context));
    }
    SyncContextScope(const SyncContextScope&) = delete;
    ~SyncContextScope() { SyncContext::SetCurrent(std::move(m_previous)); }

private:
    Ref<SyncContext> m_previous;
};

}
