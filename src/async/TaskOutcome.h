#pragma once

#include "base/Cancellation.h"

#include <cstdint>
#include <exception>
#include <optional>
#include <type_traits>
#include <utility>

// How a task ended, as one small value inside the task. Tasks that can't fail take one of the last two kinds and pay
// for no error.

namespace Duskel::Async {

enum class TaskCompletionCase : int32_t { Succeeded = 1, Faulted = 2, Canceled = 3 };

/// What a task that is still running gives as its status.
inline constexpr TaskCompletionCase Pending{};

/// The result of tasks that yield no value.
struct EmptyTaskResult {
    bool operator==(const EmptyTaskResult&) const = default;
};

/// What a Task<T> has as its result inside: void is no type for a member.
template <class T> using ResultOf = std::conditional_t<std::is_void_v<T>, EmptyTaskResult, T>;

/// Nobody is left who could end what was waited for. Ends a FireAndForget quietly.
class TaskAbandonedException : public base::OperationCanceledException {
public:
    TaskAbandonedException() : OperationCanceledException("The owner of the awaited task has gone.") {}
};

/// What any outcome keeps besides its result.
struct TaskFailure {
    TaskCompletionCase CompletionCase{}; // 0: nothing has been set yet, which is not a valid outcome
    std::exception_ptr ExceptionObject;
    base::CancellationToken CancellationToken;

    static TaskFailure Canceled(base::CancellationToken token) noexcept;
    /// An OperationCanceledException counts as a cancellation.
    static TaskFailure Faulted(std::exception_ptr error) noexcept;
    /// Throws what the task ended with, the same exception object each time. A cancellation by a token throws a new
    /// OperationCanceledException with that token.
    void ThrowUnlessSucceeded() const;
    /// Nobody has read it, and nobody will.
    void ReportUnread() const noexcept;
};

template <class TResult> struct TaskOutcome : TaskFailure {
    std::optional<TResult> Result;

    TaskOutcome() = default;
    TaskOutcome(TaskFailure failure) : TaskFailure(std::move(failure)) {}
    static TaskOutcome Succeeded(TResult result) {
        TaskOutcome outcome;
        outcome.CompletionCase = TaskCompletionCase::Succeeded;
        outcome.Result = std::move(result);
        return outcome;
    }

    TaskCompletionCase GetCompletionCase() const noexcept { return CompletionCase; }
    TResult GetResult() const {
        ThrowUnlessSucceeded();
        return *Result;
    }
};

struct BooleanTaskOutcome {
    bool Result = false;

    static BooleanTaskOutcome Succeeded(bool result) noexcept { return {result}; }
    TaskCompletionCase GetCompletionCase() const noexcept { return TaskCompletionCase::Succeeded; }
    bool GetResult() const noexcept { return Result; }
};

struct EmptyTaskOutcome {
    static EmptyTaskOutcome Succeeded(EmptyTaskResult) noexcept { return {}; }
    TaskCompletionCase GetCompletionCase() const noexcept { return TaskCompletionCase::Succeeded; }
    EmptyTaskResult GetResult() const noexcept { return {}; }
};

}
