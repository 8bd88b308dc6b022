#pragma once

#include "async/Flow.h"
#include "async/TaskOutcome.h"
#include "base/SyncContext.h"

#include <atomic>
#include <concepts>
#include <coroutine>
#include <cstddef>
#include <cstdint>

// The interface between tasks and the coroutines that await them. Code that only writes or calls asynchronous functions
// needs just Task.h.

namespace Duskel::Async {

class TaskContinuation;

enum class ResumeOn : uint8_t {
    CurrentContext,   ///< the queue of the context that is current when the await begins
    AnyThread,        ///< the thread pool
    CompletingThread, ///< inside the call that completes the task, on its thread and without a current context
};

/// The source that a Task refers to. It completes with a result or a failure. The token identifies a use of a source
/// that serves several awaits in turn; other sources ignore it.
class TaskSource {
public:
    virtual TaskCompletionCase GetStatus(int16_t token) const = 0;
    /// Dispatches the coroutine once this use has completed, or immediately if it already has.
    virtual void Register(TaskContinuation& continuation, int16_t token) = 0;
    /// Called when a coroutine that was waiting for this source resumes or is dropped.
    virtual void OnContinuationFree() noexcept {}
    /// Throws the failure, or stores the value in `result`, a std::optional of the source's type. If `result` is null,
    /// the value is discarded.
    virtual void GetResult(int16_t token, void* result) = 0;
    /// Called when nothing is left that could complete this source: it ends with a TaskAbandonedException.
    virtual void Abandon() noexcept = 0;

    void AddRef() noexcept { m_refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() noexcept;

protected:
    ~TaskSource() = default;
    bool HasOneRef() const noexcept { return m_refs.load(std::memory_order_acquire) == 1; }
    /// Reuses a source whose last reference was released; it starts again with one reference.
    void Revive() noexcept { m_refs.store(1, std::memory_order_relaxed); }
    /// Called when the last reference is released. The first reference belongs to the code that completes the source.
    virtual void Free() noexcept = 0;

private:
    std::atomic<int32_t> m_refs{1};
};

/// A coroutine as seen by the task that it awaits: where it resumes, and whose member function it is. It is the base
/// class of every promise, so awaiting allocates nothing.
///
/// A member function keeps its object alive until it ends. If the object is destroyed anyway (because it is on the
/// stack or part of another object), its coroutines end: they never resume, and their awaiters get a
/// TaskAbandonedException.
class TaskContinuation {
public:
    /// `object` is the object whose member function this is, `outcome` the source that the function completes. Both may
    /// be null.
    TaskContinuation(std::coroutine_handle<> frame, const base::Object* object, TaskSource* outcome) noexcept;
    TaskContinuation(const TaskContinuation&) = delete;
    ~TaskContinuation() { ReleaseObject(); }
    void ReleaseObject() noexcept;

    /// Allocates frames from a pool, with a cache for each thread.
    static void* operator new(size_t size);
    static void operator delete(void* frame, size_t size) noexcept;

    /// Starts the function inside the call. Suspending and resuming immediately keeps the body out of the ramp
    /// function, where it would be compiled a second time.
    struct Start {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(std::coroutine_handle<> self) const noexcept { return self; }
        void await_resume() const noexcept {}
    };
    Start initial_suspend() const noexcept { return {}; }

    /// Makes the coroutine wait for `source`, which calls Dispatch or Continue once it has completed. Another thread
    /// may do so before this call returns.
    void WaitFor(TaskSource& source, int16_t token, ResumeOn where);
    /// Schedules the coroutine to resume. With ResumeOn::CompletingThread, it resumes inside this call.
    void Dispatch() noexcept;
    bool ResumesHere() const noexcept { return m_context == base::SyncContext::Current(); }
    /// Returns this coroutine, which the caller must resume immediately. Returns one that does nothing if this
    /// coroutine's object has been destroyed. Must be called on the context where the coroutine resumes.
    std::coroutine_handle<> Continue() noexcept;
    /// Ends the coroutine without resuming it.
    void Drop() noexcept;

private:
    friend class TaskWaiters;
    const std::coroutine_handle<> m_frame;
    TaskSource* const m_outcome;
    const base::Object* m_object = nullptr;
    base::ControlBlock* m_controlBlock = nullptr;
    // Set while the coroutine is waiting:
    ResumeOn m_where{};
    base::Weak<base::SyncContext> m_context; // for ResumeOn::CurrentContext; not set: the thread pool
    base::Ref<const Flow> m_flow;
    TaskSource* m_source = nullptr;
    TaskContinuation* m_next = nullptr;
};

/// Posts the work to the context, or to the thread pool if there is none.
void PostTo(const base::Ref<base::SyncContext>& context, base::Action work);

/// The coroutines that await a task that completes once: any number, from any thread, without a lock.
class TaskWaiters {
public:
    bool IsClosed() const noexcept { return m_head.load(std::memory_order_acquire) == this; }
    /// Dispatches the coroutine immediately if the task has completed.
    void Add(TaskContinuation& continuation) noexcept;
    /// Called when the task has completed. Dispatches all coroutines, the last added first.
    void Close() noexcept;
    /// Like Close, but returns one of the coroutines that resume on the current context, without dispatching it. Null
    /// if there is none.
    TaskContinuation* CloseExceptLocal() noexcept;

private:
    TaskContinuation* PopAll() noexcept;
    std::atomic<void*> m_head{nullptr}; // a TaskContinuation, null, or this object once the task has completed
};

}
