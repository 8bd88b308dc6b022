#pragma once

#include "async/Task.h"

#include <span>
#include <string_view>

namespace Duskel::Async {

/// The object that a member function was called on; null for other coroutines. This has a type of its own because the
/// compiler also passes a function's parameters to the promise's constructor, if they fit.
struct Self {
    const base::Object* Object = nullptr;
};

/// The outcome of a function that returns a Task, and the source that its callers await. It is part of the coroutine
/// frame, which is kept until the function has ended and the last Task is destroyed.
class CoroutineOutcome final : public TaskSource {
public:
    /// Copies the value into `result`, a std::optional of its type. For the last reader the value may be moved.
    using ValueReader = void (*)(void* value, void* result, bool last);
    CoroutineOutcome(std::coroutine_handle<> frame, void* value, ValueReader readValue) noexcept
        : m_frame(frame), m_value(value), m_readValue(readValue) {}

    void Fail() noexcept;
    /// Returns the coroutine to run next on this thread.
    std::coroutine_handle<> End() noexcept;

    TaskCompletionCase GetStatus(int16_t token) const noexcept override;
    void Register(TaskContinuation& continuation, int16_t token) noexcept override;
    void GetResult(int16_t token, void* result) override;
    void Abandon() noexcept override;

private:
    void Free() noexcept override;

    const std::coroutine_handle<> m_frame;
    void* const m_value;
    const ValueReader m_readValue;
    TaskWaiters m_waiters;
    TaskFailure m_failure;
    std::atomic<bool> m_failureWasRead = false;
};

class TaskPromiseBase : public TaskContinuation {
public:
    struct End {
        bool await_ready() const noexcept { return false; }
        template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> self) const noexcept {
            return self.promise().Finish();
        }
        void await_resume() const noexcept {}
    };
    End final_suspend() const noexcept { return {}; }
    void unhandled_exception() noexcept;

protected:
    TaskPromiseBase(std::coroutine_handle<> frame, Self self, void* value,
                    CoroutineOutcome::ValueReader readValue) noexcept;
    ~TaskPromiseBase();
    CoroutineOutcome m_outcome;

private:
    std::coroutine_handle<> Finish() noexcept;
};

template <class T> class TaskPromise : public TaskPromiseBase {
public:
    explicit TaskPromise(Self self = {}) noexcept
        : TaskPromiseBase(std::coroutine_handle<TaskPromise>::from_promise(*this), self, &m_value, &ReadValue) {}
    /// For a member function, the compiler passes the object and then the parameters to the promise.
    template <std::derived_from<base::Object> O, class... P>
    explicit TaskPromise(const O& object, const P&...) noexcept : TaskPromise(Self{&object}) {}

    Task<T> get_return_object() noexcept { return Task<T>(m_outcome, 0); }
    /// Not inline, which keeps the generated code smaller.
    [[gnu::noinline]] void return_value(T value) { m_value.emplace(std::move(value)); }

private:
    static void ReadValue(void* value, void* result, bool last) {
        auto& from = *static_cast<std::optional<T>*>(value);
        auto& into = *static_cast<std::optional<T>*>(result);
        if constexpr (std::copy_constructible<T>)
            if (!last) return void(into.emplace(*from));
        into.emplace(*std::move(from));
    }
    std::optional<T> m_value;
};

template <> class TaskPromise<void> : public TaskPromiseBase {
public:
    explicit TaskPromise(Self self = {}) noexcept;
    template <std::derived_from<base::Object> O, class... P>
    explicit TaskPromise(const O& object, const P&...) noexcept : TaskPromise(Self{&object}) {}

    Task<> get_return_object() noexcept { return Task<>(m_outcome, 0); }
    void return_void() const noexcept {}
};

class FireAndForgetPromise : public TaskContinuation {
public:
    explicit FireAndForgetPromise(Self self = {}) noexcept;
    template <std::derived_from<base::Object> O, class... P>
    explicit FireAndForgetPromise(const O& object, const P&...) noexcept : FireAndForgetPromise(Self{&object}) {}

    FireAndForget get_return_object() const noexcept { return {}; }
    std::suspend_never final_suspend() const noexcept { return {}; }
    void return_void() const noexcept {}
    void unhandled_exception() noexcept;

private:
    base::Weak<base::SyncContext> m_start; // the context of the caller, which gets the exception
};

// Rules for what a coroutine may refer to. CoroutineTraits gets a list of types: for a member function or a lambda, a
// reference to the object comes first, followed by the parameters as declared.

template <class P> inline constexpr bool IsSpan = false;
template <class E, size_t N> inline constexpr bool IsSpan<std::span<E, N>> = true;

/// False for a parameter that refers to something owned by the caller, which may be destroyed after the first await.
template <class P>
inline constexpr bool OutlivesCall =
    !std::is_reference_v<P> && !std::same_as<std::remove_cv_t<P>, std::string_view> && !IsSpan<std::remove_cv_t<P>>;

template <class P>
concept Complete = requires {
    sizeof(P);
};

/// A lambda's type is incomplete until the end of its body, so this check runs when the compiler instantiates the
/// destructor.
template <class Promise, class Lambda> class LambdaPromise final : public Promise {
public:
    using Promise::Promise;
    ~LambdaPromise() {
        static_assert(std::is_empty_v<Lambda>,
                      "An asynchronous lambda can't capture anything: it may be destroyed before it resumes. "
                      "Pass what it needs as parameters.");
    }
};

template <class Promise, class... P> struct CoroutineTraits {
    static_assert((OutlivesCall<P> && ...), "An asynchronous function takes its parameters by value: what a reference, "
                                            "string_view or span refers to may be destroyed before it resumes.");
    using promise_type = Promise;
};
template <class Promise, class Object, class... P>
struct CoroutineTraits<Promise, Object&, P...> : CoroutineTraits<Promise, P...> {
    static_assert(std::derived_from<Object, base::Object> || std::is_empty_v<Object>,
                  "An asynchronous member function keeps its object alive, so its class must derive from "
                  "base::Object. Any other asynchronous function must take its parameters by value.");
};
template <class Promise, class Lambda, class... P>
requires(!Complete<Lambda>) struct CoroutineTraits<Promise, Lambda&, P...> : CoroutineTraits<Promise, P...> {
    using promise_type = LambdaPromise<Promise, Lambda>;
};

}

template <class T, class... P>
struct std::coroutine_traits<Duskel::Async::Task<T>, P...>
    : Duskel::Async::CoroutineTraits<Duskel::Async::TaskPromise<T>, P...> {};
template <class... P>
struct std::coroutine_traits<Duskel::Async::FireAndForget, P...>
    : Duskel::Async::CoroutineTraits<Duskel::Async::FireAndForgetPromise, P...> {};
