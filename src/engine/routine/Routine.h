#pragma once

#include "async/TaskPromise.h"
#include "base/Object.h"

// Routines: functions on the main thread that run over several frames.
//
//     engine::Routine<> Door::OpenSlowly() {
//         co_await engine::Seconds(_openingTime);                      // of game time, which stops while paused
//         while (IsBlocked()) co_await engine::NextFrame();
//         co_await m_hinge->Turn(90);                                  // waits for another routine
//     }
//     StartRoutine(OpenSlowly());                                      // in a component
//
// Creating a routine doesn't run it yet. Once started, it runs to its first wait, and then at most one step per frame,
// or per fixed step while it waits for these. When it is stopped, its local variables are destroyed and none of its
// remaining code runs. A member function keeps its object's memory alive as long as the routine exists, so an object
// must not store its own routine in a member.

namespace engine {

/// When a waiting routine checks whether its wait is over.
enum class Pace { Frame, FixedStep };

class RoutinePromise {
public:
    explicit RoutinePromise(const base::Object* object = nullptr) noexcept;

    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void unhandled_exception() noexcept { m_error = std::current_exception(); }

private:
    friend class AnyRoutine;
    friend class Wait;
    base::Ref<const base::Object> m_object; // the object whose member function the routine is, or null
    class Wait* m_wait = nullptr;           // null: the routine waits for the next frame
    std::exception_ptr m_error;
};

/// Something that a routine can `co_await`. It is stored in the routine's frame and checked in each step.
class Wait {
public:
    virtual bool IsOver() = 0;
    virtual Pace GetPace() const noexcept { return Pace::Frame; }

    bool await_ready() const noexcept { return false; }
    template <std::derived_from<RoutinePromise> P> void await_suspend(std::coroutine_handle<P> routine) noexcept {
        routine.promise().m_wait = this;
    }
    void await_resume() const noexcept {}

protected:
    ~Wait() = default;
};

class NextFrame final : public Wait {
public:
    bool IsOver() override { return true; }
};
class NextFixedStep final : public Wait {
public:
    bool IsOver() override { return true; }
    Pace GetPace() const noexcept override { return Pace::FixedStep; }
};
/// Waits for a number of seconds of game time.
class Seconds final : public Wait {
public:
    explicit Seconds(double seconds);
    bool IsOver() override;

private:
    const double m_end;
};
/// Waits until the condition is true. If it already is, the routine continues immediately.
template <std::predicate F> class Until final : public Wait {
public:
    explicit Until(F condition) : m_condition(std::move(condition)) {}
    bool await_ready() { return m_condition(); }
    bool IsOver() override { return m_condition(); }

private:
    F m_condition;
};

/// A routine whose result isn't needed. This object is its only owner.
class [[nodiscard]] AnyRoutine {
public:
    AnyRoutine(AnyRoutine&& other) noexcept : m_frame(std::exchange(other.m_frame, {})), m_promise(other.m_promise) {}
    AnyRoutine& operator=(AnyRoutine&& other) noexcept {
        std::swap(m_frame, other.m_frame);
        std::swap(m_promise, other.m_promise);
        return *this;
    }
    ~AnyRoutine() {
        if (m_frame) m_frame.destroy();
    }

    bool IsDone() const noexcept { return m_frame.done(); }
    /// Resumes the routine if its current wait is over, which is always the case for a wait for a frame or fixed step.
    /// Returns false once the routine has ended. Rethrows its error.
    bool Step();
    Pace GetPace() const noexcept { return m_promise->m_wait ? m_promise->m_wait->GetPace() : Pace::Frame; }

protected:
    AnyRoutine(std::coroutine_handle<> frame, RoutinePromise& promise) noexcept : m_frame(frame), m_promise(&promise) {}

private:
    friend class RoutineWait;
    bool Advance(); // like Step, but keeps the error for ThrowError
    void ThrowError();

    std::coroutine_handle<> m_frame;
    RoutinePromise* m_promise;
};

/// Lets a routine run an inner routine to its end. If the inner routine doesn't have to wait, the outer one continues
/// immediately. Errors of the inner routine are thrown in the outer one.
class RoutineWait : public Wait {
public:
    explicit RoutineWait(AnyRoutine& routine) noexcept : m_routine(routine) {}
    bool await_ready() { return IsOver(); }
    bool IsOver() override { return !m_routine.Advance(); } // runs a step of the inner routine
    Pace GetPace() const noexcept override { return m_routine.GetPace(); }
    void await_resume() const { m_routine.ThrowError(); }

private:
    AnyRoutine& m_routine;
};

template <class T> class RoutinePromiseOf;

/// A routine that returns a T, and may yield intermediate values. Each yield waits for the next frame.
template <class T = void> class [[nodiscard]] Routine : public AnyRoutine {
public:
    explicit Routine(RoutinePromiseOf<T>& promise) noexcept
        : AnyRoutine(std::coroutine_handle<RoutinePromiseOf<T>>::from_promise(promise), promise), m_value(&promise) {}
    /// The last value that was yielded or returned; T() before that.
    T& Value() const noexcept { return m_value->Value; }

    auto operator co_await() noexcept {
        struct Result : RoutineWait {
            explicit Result(Routine& routine) noexcept : RoutineWait(routine), m_routine(routine) {}
            T await_resume() const {
                RoutineWait::await_resume();
                return std::move(m_routine.Value());
            }
            Routine& m_routine;
        };
        return Result(*this);
    }

private:
    RoutinePromiseOf<T>* m_value;
};
template <> class [[nodiscard]] Routine<void> : public AnyRoutine {
public:
    explicit Routine(RoutinePromiseOf<void>& promise) noexcept;
    RoutineWait operator co_await() noexcept { return RoutineWait(*this); }
};

template <class T> class RoutinePromiseOf : public RoutinePromise {
public:
    using RoutinePromise::RoutinePromise;
    /// For a member function, the compiler passes the object and then the parameters to the promise.
    template <std::derived_from<base::Object> O, class... P>
    explicit RoutinePromiseOf(const O& object, const P&...) noexcept : RoutinePromise(&object) {}

    Routine<T> get_return_object() noexcept { return Routine<T>(*this); }
    std::suspend_always yield_value(T value) {
        Value = std::move(value);
        return {};
    }
    void return_value(T value) { Value = std::move(value); }

    T Value{};
};
template <> class RoutinePromiseOf<void> : public RoutinePromise {
public:
    using RoutinePromise::RoutinePromise;
    template <std::derived_from<base::Object> O, class... P>
    explicit RoutinePromiseOf(const O& object, const P&...) noexcept : RoutinePromise(&object) {}

    Routine<> get_return_object() noexcept { return Routine<>(*this); }
    void return_void() const noexcept {}
};
inline Routine<void>::Routine(RoutinePromiseOf<void>& promise) noexcept
    : AnyRoutine(std::coroutine_handle<RoutinePromiseOf<void>>::from_promise(promise), promise) {}

class StartedRoutine;

/// Refers to a started routine. Copies refer to the same one. `co_await handle` waits until the routine has ended by
/// itself, and never continues if the routine is stopped.
class RoutineHandle {
public:
    RoutineHandle() noexcept = default;
    explicit RoutineHandle(base::Ref<StartedRoutine> routine) noexcept : m_routine(std::move(routine)) {}
    /// False once it has ended or was stopped, for example because its component was destroyed.
    bool IsRunning() const noexcept;
    void Stop();
    bool operator==(const RoutineHandle& other) const noexcept { return m_routine == other.m_routine; }

    auto operator co_await() const {
        return Until([routine = *this] { return routine.HasEnded(); });
    }

private:
    bool HasEnded() const noexcept;
    base::Ref<StartedRoutine> m_routine;
};

}

/// CoroutineTraits rejects parameters that may be destroyed before the routine resumes, such as references.
template <class T, class... P>
struct std::coroutine_traits<engine::Routine<T>, P...>
    : Duskel::Async::CoroutineTraits<engine::RoutinePromiseOf<T>, P...> {};
