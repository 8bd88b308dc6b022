#pragma once

#include "base/Action.h"
#include "base/Object.h"

namespace base {

/// A place where work runs in order: the main thread's queue, a consumer on the pool. Each thread has a current one,
/// to which whatever waits on that thread comes back.
class SyncContext : public Object {
public:
    /// Queues the work and returns; it never runs inside this call. Any thread.
    virtual void Post(Action work) = 0;
    /// Returns when the work has run. Any thread; on the context's own thread the work runs at once.
    virtual void Send(Action work) = 0;

    /// The calling thread's current context, or null.
    static SyncContext* Current() noexcept;
    static void SetCurrent(Ref<SyncContext> context) noexcept;

protected:
    /// What Send does on another thread: returns when the work has run, or was dropped unrun. Interruptible.
    void PostAndWait(Action work);
};

/// Makes a context the calling thread's current one, or none, until the scope ends. It must not live across a wait.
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
