#pragma once

#include "engine/routine/Routine.h"

#include <exception>

/// Runs a series of steps completely, even if some of them fail. The first exception is rethrown at the end.
class FirstError {
public:
    /// Returns false if the step has failed.
    template <class F> bool Try(F step) noexcept {
        try {
            step();
            return true;
        } catch (...) {
            if (!m_error) m_error = std::current_exception();
            return false;
        }
    }
    /// Like Try, but for a whole routine. The returned routine must not outlive this object.
    engine::Routine<bool> TryAll(engine::AnyRoutine step) { return Attempt(std::move(step), this); }
    void Throw() {
        if (m_error) std::rethrow_exception(std::exchange(m_error, nullptr));
    }

private:
    // Static, because only classes derived from base::Object can have routines as member functions.
    static engine::Routine<bool> Attempt(engine::AnyRoutine step, FirstError* errors) {
        bool hasSucceeded = false;
        try {
            co_await engine::RoutineWait(step);
            hasSucceeded = true;
        } catch (...) {
            if (!errors->m_error) errors->m_error = std::current_exception();
        }
        co_return hasSucceeded;
    }

    std::exception_ptr m_error;
};
