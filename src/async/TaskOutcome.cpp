/*
 * Turns errors and cancellation tokens into a TaskFailure, and turns that back into an exception
 * when the outcome is read.
 */
#include "async/TaskOutcome.h"

#include "base/Unhandled.h"

namespace Duskel::Async {

TaskFailure TaskFailure::Canceled(base::CancellationToken token) noexcept {
    return {TaskCompletionCase::Canceled, nullptr, std::move(token)};
}

TaskFailure TaskFailure::Faulted(std::exception_ptr error) noexcept {
    const bool canceled = base::ErrorAs<base::OperationCanceledException>(error);
    return {canceled ? TaskCompletionCase::Canceled : TaskCompletionCase::Faulted, std::move(error), {}};
}

void TaskFailure::ThrowUnlessSucceeded() const {
    if (CompletionCase == TaskCompletionCase::Succeeded) return;
    // Checked before the case, so a cancellation that arrived as an exception rethrows that very
    // object, and one made from a token gets a new exception.
    if (ExceptionObject) std::rethrow_exception(ExceptionObject);
    if (CompletionCase == TaskCompletionCase::Canceled) throw base::OperationCanceledException(CancellationToken);
    // Reached if the case is still Pending, or is Faulted with a null error.
    throw base::Exception("Task outcome is not valid.");
}

void TaskFailure::ReportUnread() const noexcept {
    if (CompletionCase == TaskCompletionCase::Faulted)
        base::Unhandled::Report(base::UnhandledKind::Unobserved, ExceptionObject);
}

}
