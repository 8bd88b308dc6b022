/*
 * Suspends coroutines and brings them back. WaitFor records where to resume and registers with a
 * source, which can keep its waiters in the lock-free list of TaskWaiters. Dispatch later runs the
 * coroutine at once or posts a Resumption, which calls Continue and resumes the frame it returns.
 * If the context or the object is gone, Drop abandons the outcome or destroys the frame instead.
 */
#include "async/TaskSource.h"

#include "base/BlockPool.h"
#include "base/ThreadPool.h"

namespace Duskel::Async {

void PostTo(const base::Ref<base::SyncContext>& context, base::Action work) {
    if (context)
        context->Post(std::move(work));
    else
        base::ThreadPool::Post(std::move(work));
}

namespace {
/// AddressSanitizer only detects the use of a destroyed frame if its memory is really freed.
constexpr bool IsPooled = !__has_feature(address_sanitizer);

/// The callable that is posted to resume a coroutine. If a queue is destroyed without running it, the coroutine is
/// dropped.
class Resumption {
public:
    explicit Resumption(TaskContinuation& coroutine) noexcept : m_coroutine(&coroutine) {}
    Resumption(Resumption&& other) noexcept : m_coroutine(std::exchange(other.m_coroutine, nullptr)) {}
    ~Resumption() {
        if (m_coroutine) m_coroutine->Drop();
    }
    void operator()() {
        // Continue replaces this thread's FlowMarks. They are restored at the end.
        const FlowScope restored(FlowScope::Current());
        // Cleared before resuming, so that the destructor doesn't drop a coroutine that has
        // already run and whose frame may be gone.
        std::exchange(m_coroutine, nullptr)->Continue().resume();
    }

private:
    TaskContinuation* m_coroutine;
};
}

TaskContinuation::TaskContinuation(std::coroutine_handle<> frame, const base::Object* object,
                                   TaskSource* outcome) noexcept
    : m_frame(frame), m_outcome(outcome) {
    if (!object) return;
    // Held separately from the object, so that Continue can ask whether the object was destroyed
    // without touching it.
    m_controlBlock = &object->ControlBlock();
    m_controlBlock->AddRef();
    if (object->TryAddRef()) m_object = object; // fails while the object is being destroyed
}

void TaskContinuation::ReleaseObject() noexcept {
    base::ControlBlock* block = std::exchange(m_controlBlock, nullptr);
    if (!block) return;
    // An object on the stack or in another object can be destroyed in spite of this reference.
    if (const base::Object* object = std::exchange(m_object, nullptr); object && !block->IsDestroyed())
        object->Release();
    block->Release();
}

void TaskContinuation::WaitFor(TaskSource& source, int16_t token, ResumeOn where) {
    m_source = &source;
    m_flow = FlowScope::Current();
    m_where = where;
    m_context = base::Weak(where == ResumeOn::CurrentContext ? base::SyncContext::Current() : nullptr);
    // Must come last: a completed source can dispatch at once, and another thread may then resume
    // the coroutine before this call returns.
    source.Register(*this, token);
}

void TaskContinuation::Dispatch() noexcept {
    const base::Ref<base::SyncContext> context = m_context.Lock();
    // An expired context differs from having none: without one the work goes to the thread pool,
    // but work meant for a destroyed context is dropped.
    if (!context && m_context.HasExpired()) return Drop();
    if (m_where == ResumeOn::CompletingThread) {
        const base::SyncContextScope none(nullptr);
        return Resumption(*this)();
    }
    try {
        PostTo(context, Resumption(*this));
    } catch (...) { // the context is closed: destroying the resumption has dropped the coroutine
    }
}

std::coroutine_handle<> TaskContinuation::Continue() noexcept {
    if (m_controlBlock && m_controlBlock->IsDestroyed()) {
        Drop();
        return std::noop_coroutine();
    }
    m_source->OnContinuationFree();
    FlowScope::SetCurrent(m_flow);
    return m_frame;
}

void* TaskContinuation::operator new(size_t size) {
    // The limits must match those in operator delete: a frame of 300 bytes comes from the 512 pool
    // and has to return there.
    if (IsPooled && size <= 256) return base::BlockPool<256>::Allocate();
    if (IsPooled && size <= 512) return base::BlockPool<512>::Allocate();
    return ::operator new(size);
}

void TaskContinuation::operator delete(void* frame, size_t size) noexcept {
    if (IsPooled && size <= 256) return base::BlockPool<256>::Free(frame);
    if (IsPooled && size <= 512) return base::BlockPool<512>::Free(frame);
    ::operator delete(frame);
}

void TaskContinuation::Drop() noexcept {
    // Comes first because destroying the frame also destroys this continuation.
    m_source->OnContinuationFree();
    if (m_outcome)
        m_outcome->Abandon();
    else
        m_frame.destroy();
}

void TaskSource::Release() noexcept {
    if (HasOneRef() || m_refs.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
}

// The list is a stack whose head points to the TaskWaiters itself once closed. A failed exchange
// reloads `last`, so a close that happens meanwhile is noticed on the next round and the coroutine
// is dispatched, not stranded.
void TaskWaiters::Add(TaskContinuation& continuation) noexcept {
    void* last = m_head.load(std::memory_order_acquire);
    do {
        if (last == this) return continuation.Dispatch(); // the task has completed
        continuation.m_next = static_cast<TaskContinuation*>(last);
    } while (!m_head.compare_exchange_weak(last, &continuation, std::memory_order_acq_rel));
}

TaskContinuation* TaskWaiters::PopAll() noexcept {
    return static_cast<TaskContinuation*>(m_head.exchange(this, std::memory_order_acq_rel));
}

void TaskWaiters::Close() noexcept {
    // The next pointer is read before Dispatch, which may resume the coroutine and so destroy the
    // continuation.
    for (TaskContinuation* continuation = PopAll(); continuation;)
        std::exchange(continuation, continuation->m_next)->Dispatch();
}

TaskContinuation* TaskWaiters::CloseExceptLocal() noexcept {
    TaskContinuation* local = nullptr;
    for (TaskContinuation* continuation = PopAll(); continuation;) {
        TaskContinuation* next = continuation->m_next;
        // The list is newest first, so this picks the most recently added match. It is returned
        // without being dispatched, so the caller has to resume it.
        if (!local && continuation->ResumesHere())
            local = continuation;
        else
            continuation->Dispatch();
        continuation = next;
    }
    return local;
}

}
