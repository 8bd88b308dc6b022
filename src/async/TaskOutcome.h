#pragma once

#include "base/Cancellation.h"

#include <cstdint>
#include <exception>
#include <optional>
#include <type_traits>
#include <utility>

// The outcome of a task, as one small value inside the task. Tasks that can't fail use BooleanTaskOutcome or
// EmptyTaskOutcome, which store no error.

namespace Duskel::Async {

enum class TaskCompletionCase : int32_t { Succeeded = 1, Faulted = 2, Canceled = 3 };

/// The status of a task that is still running.
inline constexpr TaskCompletionCase Pending{};

/// The result of tasks without a value.
struct EmptyTaskResult {
    bool operator==(const EmptyTaskResult&) const = default;
};

/// The type in which a Task<T> stores its result, since a member can't be void.
template <class T> using ResultOf = std::conditional_t<std::is_void_v<T>, EmptyTaskResult, T>;

/// Thrown when nothing is left that could complete the awaited task. A FireAndForget function that receives it ends
/// silently.
class TaskAbandonedException : public base::OperationCanceledException {
public:
    TaskAbandonedException() : OperationCanceledException("The owner of the awaited task no longer exists.") {}
};

/// The part of an outcome that isn't the result. Successful tasks have it too.
struct TaskFailure {
    TaskCompletionCase CompletionCase{}; // Pending until it is set
    std::exception_ptr ExceptionObject;
    base::CancellationToken CancellationToken;

    static TaskFailure Canceled(base::CancellationToken token) noexcept;
    /// An OperationCanceledException counts as a cancellation.
    static TaskFailure Faulted(std::exception_ptr error) noexcept;
    /// Throws the stored error, the same exception object each time. A cancellation by a token throws a new
    /// OperationCanceledException with that token.
    void ThrowUnlessSucceeded() const;
    /// Reports a failure that was never read, and can no longer be read.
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
