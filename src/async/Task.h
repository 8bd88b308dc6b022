#pragma once

#include "async/TaskSource.h"

#include <concepts>
#include <type_traits>

// Asynchronous functions.
//
//   Task<int32_t> Shop::LoadPriceAsync(std::string item, base::CancellationToken token) {
//       const std::string answer = co_await m_client->GetAsync("price/" + item, token);
//       co_return ParsePrice(answer);
//   }
//
// An asynchronous function starts immediately, inside the call, and runs to its first await. After an await it resumes
// in the queue of the context that was current when the await began, so functions that start on the main thread stay
// there. It runs to completion even if the task isn't awaited. A failure is thrown where the task is awaited; a failure
// that is never read is reported as unobserved.
//
// The compiler rejects anything that would dangle after the first await: reference, string_view and span parameters,
// and lambdas with captures. A member function keeps its object alive. Don't hold locks or context scopes across an
// await.
//
// A function that can often answer immediately is better not written as a coroutine: `return m_price;` creates a
// completed task without an allocation, and `return LoadPriceAsync(...)` passes a running one on.

namespace Duskel::Async {

template <class T = void> class Task;

/// Work whose result isn't needed, whatever its type. Copies refer to the same work.
template <> class [[nodiscard]] Task<void> {
public:
    /// A task that has succeeded.
    Task() noexcept = default;
    /// One use of a source; see TaskSource.
    Task(TaskSource& source, int16_t token) noexcept;
    Task(const Task& other) noexcept;
    Task(Task&& other) noexcept : m_source(std::exchange(other.m_source, nullptr)), m_token(other.m_token) {}
    Task& operator=(Task other) noexcept;
    ~Task();

    bool IsCompleted() const { return GetStatus() != Pending; }
    /// Pending while the task runs.
    TaskCompletionCase GetStatus() const;
    /// Throws the failure of a completed task, if it failed.
    void GetResult() const { ReadResult(nullptr); }

    // Called by the compiler. Most of them aren't inline, which keeps the generated code much smaller.
    Task operator co_await() const& noexcept;
    Task operator co_await() && noexcept;
    bool await_ready() const;
    template <std::derived_from<TaskContinuation> P> void await_suspend(std::coroutine_handle<P> waiting) const {
        Suspend(waiting.promise(), ResumeOn::CurrentContext);
    }
    void await_resume() const { ReadResult(nullptr); }
    void Suspend(TaskContinuation& continuation, ResumeOn where) const;

protected:
    void ReadResult(void* result) const;
    TaskSource* m_source = nullptr; // null: completed from the start
    int16_t m_token = 0;
};

template <class T> class [[nodiscard]] Task : public Task<void> {
public:
    /// A task that has succeeded with the given value.
    Task(T value) : m_value(std::move(value)) {}
    Task(TaskSource& source, int16_t token) noexcept : Task<void>(source, token) {}

    /// Returns the result of a completed task, or throws its failure.
    T GetResult() const& { return Task(*this).await_resume(); }
    T GetResult() && { return await_resume(); }

    [[gnu::noinline]] Task operator co_await() const& { return *this; }
    [[gnu::noinline]] Task operator co_await() && noexcept { return std::move(*this); }
    [[gnu::noinline]] T await_resume() {
        if (m_source) ReadResult(&m_value);
        return *std::move(m_value);
    }

private:
    std::optional<T> m_value;
};

/// Base class of OnThreadPool and OnCompletingThread, which don't resume on the current context.
template <class T, ResumeOn Where> class ResumeElsewhere {
public:
    bool await_ready() const { return m_task.await_ready(); }
    template <std::derived_from<TaskContinuation> P> void await_suspend(std::coroutine_handle<P> waiting) const {
        m_task.Suspend(waiting.promise(), Where);
    }
    T await_resume() { return m_task.await_resume(); }

protected:
    explicit ResumeElsewhere(Task<T> task) noexcept : m_task(std::move(task)) {}

private:
    Task<T> m_task;
};
/// `co_await OnThreadPool(task)` resumes on the thread pool, or on the thread that completes the task if no context is
/// current there.
template <class T> struct [[nodiscard]] OnThreadPool : ResumeElsewhere<T, ResumeOn::AnyThread> {
    explicit OnThreadPool(Task<T> task) noexcept : ResumeElsewhere<T, ResumeOn::AnyThread>(std::move(task)) {}
};
/// `co_await OnCompletingThread(task)` resumes inside the call that completes the task, on that call's thread.
template <class T> struct [[nodiscard]] OnCompletingThread : ResumeElsewhere<T, ResumeOn::CompletingThread> {
    explicit OnCompletingThread(Task<T> task) noexcept
        : ResumeElsewhere<T, ResumeOn::CompletingThread>(std::move(task)) {}
};

/// `co_await CompletionOf(task)` only waits; it reads neither the result nor the failure.
class [[nodiscard]] CompletionOf {
public:
    explicit CompletionOf(Task<> task, ResumeOn where = ResumeOn::CurrentContext) noexcept
        : m_task(std::move(task)), m_where(where) {}
    bool await_ready() const { return m_task.await_ready(); }
    template <std::derived_from<TaskContinuation> P> void await_suspend(std::coroutine_handle<P> waiting) const {
        m_task.Suspend(waiting.promise(), m_where);
    }
    void await_resume() const noexcept {}

private:
    Task<> m_task;
    ResumeOn m_where;
};

/// The return type of an asynchronous function that can't be awaited. Its failure is raised on the context where the
/// function started, and counts as unhandled there.
class FireAndForget {};

}

#include "async/TaskPromise.h" // needed by the compiler for every asynchronous function
