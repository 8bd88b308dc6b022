/*
 * Tests the functions that create and combine tasks: delays, waiting for all or any of several
 * tasks, cancellable waiting, failed or cancelled tasks, and the choice of the thread that
 * continues the work. The tests control time with a ManualClock and completion with
 * TaskCompletionSource. Where a TestContext is present, queued work continues in context.Run().
 * Without a context it continues in the thread pool, so those tests block until the outcome is
 * there.
 */
#include "async/TaskFunctions.h"

#include "async/TestContext.h"
#include "base/ManualClock.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <gtest/gtest.h>

namespace Duskel::Async {
namespace {

using namespace std::chrono_literals;

TEST(TaskFunctions, DelayEndsInTimeOrIsCancelled) {
    TestContext context;
    base::ManualClock clock;
    base::CancellationSource source;
    const Task<> shortDelay = Delay(100ms, source.Token());
    const Task<> longDelay = Delay(200ms, source.Token());
    EXPECT_TRUE(Delay(0ms).IsCompleted());
    clock.Advance(99ms);
    context.Run();
    EXPECT_FALSE(shortDelay.IsCompleted());
    clock.Advance(1ms);
    // At 100 ms the short delay is due, so cancelling afterwards doesn't change its outcome, even
    // though Run comes later. The long delay has 100 ms left and is cancelled.
    source.Cancel();
    context.Run();
    EXPECT_EQ(shortDelay.GetStatus(), TaskCompletionCase::Succeeded);
    EXPECT_EQ(longDelay.GetStatus(), TaskCompletionCase::Canceled);
    EXPECT_EQ(Delay(1ms, source.Token()).GetStatus(), TaskCompletionCase::Canceled);
}

TEST(TaskFunctions, WhenAllWaitsForAllAndFailsWithTheFirstFailure) {
    TestContext context;
    TaskCompletionSource<> a, b;
    TaskCompletionSource<int> c;
    const Task<> all = WhenAll({a.Task(), b.Task(), c.Task()});
    // The tasks end in the order c, a, b, unlike the list. The combined task stays pending until b
    // ends, and then b's error wins over c's and also over the cancellation of a, which is first
    // in the list.
    c.SetException(base::FormatException("c"));
    a.TrySetCanceled();
    context.Run();
    EXPECT_FALSE(all.IsCompleted());
    b.SetException(base::IOException("b"));
    context.Run();
    EXPECT_THROW(all.GetResult(), base::IOException) << "b comes before c in the list";
    EXPECT_TRUE(WhenAll({}).IsCompleted());
}

TEST(TaskFunctions, WhenAnyReturnsTheIndexOfTheFirst) {
    TestContext context;
    TaskCompletionSource<> a, b;
    const Task<size_t> first = WhenAny({a.Task(), b.Task()});
    // The second task is completed already, so the index 1 is available without Run.
    const Task<size_t> completed = WhenAny({a.Task(), Task<int>(1)});
    EXPECT_EQ(completed.GetResult(), 1);
    // A failure also counts as being first. WhenAny returns the index 1 without throwing, and the
    // error stays with b, where it can be read.
    b.SetException(base::IOException());
    a.SetResult();
    context.Run();
    EXPECT_EQ(first.GetResult(), 1);
    EXPECT_THROW(b.Task().GetResult(), base::IOException);
}

TEST(TaskFunctions, WithCancellationReturnsWhileTheTaskContinues) {
    base::CancellationSource source;
    TaskCompletionSource<int> slow, quick;
    const Task<int> canceled = WithCancellation(slow.Task(), source.Token());
    const Task<int> answered = WithCancellation(quick.Task(), source.Token());
    quick.SetResult(5);
    // There is no context, so the answer arrives on another thread. Without this wait, Cancel
    // could overtake it.
    Wait(answered);
    source.Cancel();
    EXPECT_EQ(canceled.GetStatus(), TaskCompletionCase::Canceled);
    EXPECT_EQ(answered.GetResult(), 5);
    // A completed task wins over a cancelled token, but a pending one, as in the next check, loses
    // to it.
    EXPECT_EQ(WithCancellation(Task<int>(6), source.Token()).GetResult(), 6);
    EXPECT_EQ(WithCancellation(slow.Task(), source.Token()).GetStatus(), TaskCompletionCase::Canceled);
    slow.SetException(base::IOException()); // ignored after the cancellation
}

TEST(TaskFunctions, WithCancellationReportsUnreadFailures) {
    base::ManualResetEvent reported;
    const auto subscription =
        base::Unhandled::Subscribe([&](base::UnhandledKind, const std::exception_ptr&) { reported.Set(); });
    // The token is never cancelled and the returned task is dropped, so nobody reads the failure.
    base::CancellationSource source;
    TaskCompletionSource<> failing;
    (void)WithCancellation(failing.Task(), source.Token());
    failing.SetException(base::IOException());
    // Returns once the handler has been called. Without a report the test would block here.
    reported.Wait();
}

TEST(TaskFunctions, CanReturnFaultedAndCanceledTasks) {
    // FaultedValTask keeps the status Faulted even for this exception, while LightweightTask::Fail
    // turns it into a cancellation.
    const auto error = std::make_exception_ptr(base::OperationCanceledException());
    EXPECT_EQ(FaultedValTask<int>(error).GetStatus(), TaskCompletionCase::Faulted);
    try {
        CanceledValTask({}).GetResult();
        FAIL();
    } catch (const base::OperationCanceledException& canceled) {
        EXPECT_TRUE(canceled.Token().IsCancellationRequested()) << "the empty token is replaced by a cancelled one";
    }
}

// Notes the thread on which the work continues after Yield, not the one that called the function.
Task<> RecordThread(std::thread::id* id) {
    co_await Yield();
    *id = std::this_thread::get_id();
}

TEST(TaskFunctions, WorkWithoutContextContinuesInThePool) {
    TestContext context;
    std::thread::id contextThread, poolThread;
    const Task<> withContext = RecordThread(&contextThread);
    const Task<> withoutContext = [&] {
        // Hides the context only while RecordThread starts and chooses where to continue. The
        // scope ends with the lambda, so the rest of the test has its context again.
        const NoAsyncContexts noContexts;
        return RecordThread(&poolThread);
    }();
    // Finishes before context.Run(), because this work doesn't need the context's queue.
    Wait(withoutContext);
    context.Run();
    EXPECT_EQ(contextThread, std::this_thread::get_id());
    EXPECT_NE(poolThread, contextThread);
}

}
}
