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
// Such a function starts at once, inside the call, and runs to its first wait. After a wait it goes on in the queue of
// the context that was current when the wait began: what starts on the main thread stays there. It runs to its end also
// when nobody waits for it. A failure goes to whoever awaits the task; one that nobody reads is reported as unobserved.
//
// The compiler refuses what would dangle after the first wait: parameters by reference, string_view or span, and
// lambdas that capture. A member function keeps its object alive. No lock and no scope of a context may live across a
// wait.
//
// A function that can often answer at once is better no coroutine itself: `return m_price;` makes a finished task
// without an allocation, and hands a running one on with `return LoadPriceAsync(...)`.

namespace Duskel::Async {

template <class T = void> class Task;

/// Work of any result type, whose value nobody needs. Copies refer to the same work.
template <> class [[nodiscard]] Task<void> {
public:
    /// Has succeeded.
    Task() noexcept = default;
    /// One use of a source, see TaskSource.
    Task(TaskSource& source, int16_t token) noexcept;
    Task(const Task& other) noexcept;
    Task(Task&& other) noexcept : m_source(std::exchange(other.m_source, nullptr)), m_token(other.m_token) {}
    Task& operator=(Task other) noexcept;
    ~Task();

    bool IsCompleted() const { return GetStatus() != Pending; }
    /// Pending while it runs.
    TaskCompletionCase GetStatus() const;
    /// Throws the failure of a completed task.
    void GetResult() const { ReadResult(nullptr); }

    // What the compiler calls. That of every wait is no inline code, which would make each a good deal longer.
    Task operator co_await() const& noexcept;
    Task operator co_await() && noexcept;
    bool await_ready() const;
    template <std::derived_from<TaskContinuation> P> void await_suspend(std::coroutine_handle<P> waiting) const {
        Suspend(waiting.promise(), ResumeOn::CurrentContext);
    }
    void await_resume() const { ReadResult(nullptr); }
    void Suspend(TaskContinuation& waiting, ResumeOn where) const;

protected:
    void ReadResult(void* result) const;
    TaskSource* m_source = nullptr; // none: complete from the start
    int16_t m_token = 0;
};

template <class T> class [[nodiscard]] Task : public Task<void> {
public:
    /// Has succeeded with that value.
    Task(T value) : m_value(std::move(value)) {}
    Task(TaskSource& source, int16_t token) noexcept : Task<void>(source, token) {}

    /// The result of a completed task, or its failure.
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

/// `co_await Anywhere(task)` goes on in the thread pool.
template <class T> class [[nodiscard]] Anywhere {
public:
    explicit Anywhere(Task<T> task) noexcept : m_task(std::move(task)) {}
    bool await_ready() const { return m_task.await_ready(); }
    template <std::derived_from<TaskContinuation> P> void await_suspend(std::coroutine_handle<P> waiting) const {
        m_task.Suspend(waiting.promise(), ResumeOn::AnyThread);
    }
    T await_resume() { return m_task.await_resume(); }

private:
    Task<T> m_task;
};

/// `co_await Ended(task)` only waits: result and failure stay unread.
class [[nodiscard]] Ended {
public:
    explicit Ended(Task<> task, ResumeOn where = ResumeOn::CurrentContext) noexcept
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

/// The return type of an asynchronous function that nobody can wait for. Its failure is raised on the context where it
/// started, and counts there as unhandled.
class FireAndForget {};

}

#include "async/TaskPromise.h" // what the compiler needs to make a function asynchronous
