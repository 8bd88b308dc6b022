#pragma once

#include "async/Flow.h"
#include "async/TaskOutcome.h"
#include "base/SyncContext.h"

#include <atomic>
#include <concepts>
#include <coroutine>
#include <cstddef>
#include <cstdint>

// What tasks and the coroutines that wait for them agree on. Code that only writes or calls asynchronous functions
// needs Task.h alone.

namespace Duskel::Async {

class TaskContinuation;

enum class ResumeOn : uint8_t {
    CurrentContext, ///< the context that is current when the wait begins, through its queue
    AnyThread,      ///< the thread pool
};

/// What a Task refers to: something that ends with a result or a failure. The token tells the uses of a source apart
/// that serves several waits in turn; others ignore it.
class TaskSource {
public:
    virtual TaskCompletionCase GetStatus(int16_t token) const = 0;
    /// Dispatches the coroutine once this use has ended, at once when it has ended already.
    virtual void Register(TaskContinuation& waiting, int16_t token) = 0;
    /// A coroutine that this source dispatched starts now.
    virtual void OnContinuationFree() noexcept {}
    /// Throws the failure, or puts the value into `result`, a std::optional of the source's type. Null drops the value.
    virtual void GetResult(int16_t token, void* result) = 0;
    /// Nobody is left who could end this source: it ends with a TaskAbandonedException.
    virtual void Abandon() noexcept = 0;

    void AddRef() noexcept { m_refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() noexcept;

protected:
    ~TaskSource() = default;
    bool HasOneRef() const noexcept { return m_refs.load(std::memory_order_acquire) == 1; }
    /// Starts a new life with one reference, once the last one has gone.
    void Revive() noexcept { m_refs.store(1, std::memory_order_relaxed); }
    /// Called when the last reference has gone. The first one belongs to whoever ends the source.
    virtual void Free() noexcept = 0;

private:
    std::atomic<int32_t> m_refs{1};
};

/// A coroutine as the task sees it that it waits for: where it goes on, and whose member function it is. It is the
/// base of every promise, so waiting allocates nothing.
///
/// A member function keeps its object alive until it ends. An object that is destroyed all the same (one on the stack,
/// or a part of another) ends its coroutines: they never go on, and whoever waits for them gets a
/// TaskAbandonedException.
class TaskContinuation {
public:
    /// `object` is the one whose member function this is, `outcome` the source that the function ends; both may be
    /// none.
    TaskContinuation(std::coroutine_handle<> frame, const base::Object* object, TaskSource* outcome) noexcept;
    TaskContinuation(const TaskContinuation&) = delete;
    ~TaskContinuation() { ReleaseObject(); }
    void ReleaseObject() noexcept;

    /// Frames come from a list of the thread that has freed some before.
    static void* operator new(size_t size);
    static void operator delete(void* frame, size_t size) noexcept;

    /// Starts the function inside the call. To suspend it and go on at once keeps its body out of the part that the
    /// caller runs, where it would be compiled a second time.
    struct Start {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(std::coroutine_handle<> self) const noexcept { return self; }
        void await_resume() const noexcept {}
    };
    Start initial_suspend() const noexcept { return {}; }

    /// The coroutine waits for `source`, which calls Dispatch or Continue once it has ended. Another thread may do so
    /// before this call returns.
    void WaitFor(TaskSource& source, int16_t token, ResumeOn where);
    /// Sends the coroutine on its way. It never runs inside this call.
    void Dispatch() noexcept;
    bool GoesOnHere() const noexcept { return m_context == base::SyncContext::Current(); }
    /// For a task that ends on the context where this coroutine goes on: what to run next on this thread.
    std::coroutine_handle<> Continue() noexcept;
    /// The coroutine never goes on.
    void Drop() noexcept;

private:
    friend class TaskWaiters;
    const std::coroutine_handle<> m_frame;
    TaskSource* const m_outcome;
    const base::Object* m_object = nullptr;
    base::LifeCell* m_life = nullptr;
    // Set while it waits:
    base::Weak<base::SyncContext> m_context; // none: the thread pool
    base::Ref<const Flow> m_flow;
    TaskSource* m_source = nullptr;
    TaskContinuation* m_next = nullptr;
};

/// Without a context the work goes to the thread pool.
void PostTo(const base::Ref<base::SyncContext>& context, base::Action work);

/// The coroutines that wait for a task that ends once: any number, from any threads, without a lock.
class TaskWaiters {
public:
    bool IsClosed() const noexcept { return m_last.load(std::memory_order_acquire) == this; }
    /// Dispatches the coroutine at once when the task has ended.
    void Add(TaskContinuation& waiting) noexcept;
    /// The task has ended. Dispatches everybody, who came last first.
    void Close() noexcept;
    /// Like Close, but gives back one that goes on on this very context, or none.
    TaskContinuation* CloseButOne() noexcept;

private:
    TaskContinuation* TakeAll() noexcept;
    std::atomic<void*> m_last{nullptr}; // a TaskContinuation, none, or this object once the task has ended
};

}
