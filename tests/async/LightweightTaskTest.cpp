/*
 * Tests tasks that are completed by hand: the reusable LightweightTask, its variant with a
 * cancellation token, and ConcurrentTask, which accepts several waiters. A test makes the source
 * object, takes Task handles from it, and then completes, fails or cancels the source. A handle
 * belongs to one use of the source: after Reuse the old handle reports an error, and a new one
 * must be taken. Under a TestContext, completion only queues the suspended coroutines, and
 * context.Run() continues them, so the checks before and after Run see different states.
 */
#include "async/LightweightTask.h"

#include "async/ConcurrentTask.h"
#include "async/TestContext.h"
#include "base/Thread.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Duskel::Async {
namespace {

// Returns the message of a thrown base::Exception, or an empty text if nothing was thrown.
// Exceptions of other types pass through and fail the test.
template <class F> std::string ErrorOf(F f) {
    try {
        f();
        return "";
    } catch (const base::Exception& error) {
        return error.Message();
    }
}

constexpr auto NotCompletedError = "Task is not completed yet.";
constexpr auto ReusedError = "Task is already reused. The result is no longer available.";
constexpr auto AwaitedError = "Task is already awaited.";
constexpr auto BeingAwaitedError = "Task is still being awaited.";

// The coroutine owns its copy of the task, but only points to the vector, which must outlive it.
Task<> AppendResult(std::vector<int>* to, Task<int> task) { to->push_back(co_await std::move(task)); }

TEST(LightweightTask, CanBeReusedForAnotherWait) {
    TestContext context;
    std::vector<int> results;
    const auto task = base::Make<LightweightTask<int>>();
    const Task<int> first = *task;
    // GetResult doesn't block: before completion it throws, and so does Reuse.
    EXPECT_EQ(ErrorOf([&] { first.GetResult(); }), NotCompletedError);
    EXPECT_EQ(ErrorOf([&] { task->Reuse(); }), NotCompletedError);

    // This coroutine suspends and becomes the only waiter. The second AppendResult below fails at
    // its co_await, so it adds nothing to the results, and its own GetResult passes the error on.
    const Task<> waiting = AppendResult(&results, first);
    EXPECT_EQ(ErrorOf([&] { AppendResult(&results, first).GetResult(); }), AwaitedError);
    EXPECT_TRUE(task->TryComplete(1));
    EXPECT_FALSE(task->TryComplete(2));
    EXPECT_EQ(ErrorOf([&] { task->Complete(2); }), "Already completed.");
    // The waiter is queued but hasn't fetched its result yet. Reuse would take the value 1 away
    // from it, so it is refused until context.Run() has let the waiter read it.
    EXPECT_EQ(ErrorOf([&] { task->Reuse(); }), BeingAwaitedError);
    context.Run();
    EXPECT_THAT(results, testing::ElementsAre(1));
    EXPECT_EQ(first.GetResult(), 1);

    task->Reuse();
    EXPECT_EQ(first.GetStatus(), Pending); // GetStatus notices the reuse only when the task is completed again
    EXPECT_EQ(ErrorOf([&] { first.GetResult(); }), ReusedError);
    // The new use needs a new handle, taken after Reuse. It gets 3, while the old handle never
    // shows that value.
    const Task<> again = AppendResult(&results, *task);
    task->Complete(3);
    EXPECT_EQ(ErrorOf([&] { first.GetStatus(); }), ReusedError);
    context.Run();
    EXPECT_THAT(results, testing::ElementsAre(1, 3));
}

TEST(LightweightTask, TheVersionWrapsAround) {
    const auto signal = EmptyLightweightTask::Completed();
    // Reuse demands a completed task, so each round completes it again for the next one. Counting
    // from 0, the version reaches 32767 after 32767 rounds, and the last round wraps it to -32768.
    for (int i = 0; i < 32768; ++i) {
        signal->Reuse();
        signal->Complete();
    }
    EXPECT_EQ(signal->Token(), -32768); // the version, which Reuse increments
}

TEST(LightweightTask, EndsWithItsResultOrError) {
    base::CancellationSource source;
    const auto make = [] { return base::Make<LightweightTask<int>>(); };
    // One task for each way to end badly. Fail with an OperationCanceledException counts as a
    // cancellation, and a null exception_ptr becomes a failure with a message of its own.
    const auto canceled = make(), failed = make(), canceledByError = make(), invalid = make();
    canceled->Cancel(source.Token());
    failed->Fail(base::IOException("disk"));
    canceledByError->Fail(base::OperationCanceledException("enough"));
    invalid->Fail(std::exception_ptr());
    const struct {
        base::Ref<LightweightTask<int>> Task;
        TaskCompletionCase Case;
        std::string Error;
    } cases[] = {
        {canceled, TaskCompletionCase::Canceled, "The operation was canceled."},
        {failed, TaskCompletionCase::Faulted, "disk"},
        {canceledByError, TaskCompletionCase::Canceled, "enough"},
        {invalid, TaskCompletionCase::Faulted, "Task outcome is not valid."},
    };
    for (const auto& [task, expected, error] : cases) {
        EXPECT_EQ(task->AsValueTask().GetStatus(), expected) << error;
        // Reading twice shows that the first read doesn't use up the error.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(ErrorOf([&] { task->AsValueTask().GetResult(); }), error);
    }
    // The loop above has shown that this call throws, so the check in the handler is reached. The
    // exception carries the very token that was given to Cancel.
    try {
        canceled->AsValueTask().GetResult();
    } catch (const base::OperationCanceledException& error) {
        EXPECT_EQ(error.Token(), source.Token());
    }
    EXPECT_TRUE(base::Make<BooleanLightweightTask>(true)->AsValueTask().GetResult());
}

// Records the hook calls as text, in the order they happen. OnAwaited dereferences the result, so
// it relies on being called only for a successful outcome.
class HookedTask : public LightweightTask<int> {
public:
    std::string Calls;

private:
    void OnCompleted(const TaskOutcome<int>&) override { Calls += 'c'; }
    void OnAwaited(const TaskOutcome<int>& outcome) override { Calls += std::to_string(*outcome.Result); }
    void OnReusing(const TaskOutcome<int>&) override { Calls += 'r'; }
};

TEST(LightweightTask, CallsItsHooks) {
    const auto task = base::Make<HookedTask>();
    task->Complete(7);
    task->AsValueTask().GetResult();
    // Reading through a Task<> discards the value, but still counts as awaiting. The whole trace
    // is: c for Complete, 7 for each of the two reads, r for Reuse and c for Fail.
    Task<>(task->AsValueTask()).GetResult();
    task->Reuse();
    task->Fail(base::IOException());
    ErrorOf([&] { task->AsValueTask().GetResult(); });
    EXPECT_EQ(task->Calls, "c77rc") << "OnAwaited isn't called for a failure";
}

TEST(LightweightTask, ItsTokenOnlyCancelsTheFirstUse) {
    using Cancellable = LightweightTaskWithCancellation<int>;
    base::CancellationSource source;
    const auto pending = base::Make<Cancellable>(source.Token());
    const auto completed = base::Make<Cancellable>(source.Token());
    const auto reused = base::Make<Cancellable>(source.Token());
    completed->Complete(1);
    reused->Complete(1);
    // The first use ended before the source is cancelled, so the token no longer concerns this
    // task, and its second use stays pending.
    reused->Reuse();
    source.Cancel();
    EXPECT_EQ(pending->AsValueTask().GetStatus(), TaskCompletionCase::Canceled);
    EXPECT_EQ(completed->AsValueTask().GetResult(), 1);
    EXPECT_FALSE(reused->IsCompleted());
    // With a token that is already cancelled, the task is completed from the start.
    EXPECT_TRUE(base::Make<Cancellable>(source.Token())->IsCompleted());
}

/// This would deadlock if the task held its lock while it waited for the cancellation callback.
TEST(LightweightTask, CanBeCompletedWhileItIsCancelled) {
    for (int round = 0; round < 300; ++round) {
        base::CancellationSource source;
        auto task = base::Make<LightweightTaskWithCancellation<int>>(source.Token());
        const Task<int> result = *task;
        // The other thread spins on this flag, so that Cancel and TryComplete run as close
        // together as possible. The rounds repeat the race, because one attempt may miss the
        // overlap.
        std::atomic<bool> go = false;
        std::thread other([&] {
            while (!go) {
            }
            source.Cancel();
        });
        go = true;
        task->TryComplete(1);
        // Drops the owner while the callback may still be running. The handle in result still
        // refers to the task.
        task = nullptr;
        // Whether the value or the cancellation won, the task has its outcome by now, even before
        // the join.
        EXPECT_TRUE(result.IsCompleted());
        other.join();
    }
}

TEST(LightweightTask, ALateTokenDoesNotCancelTheNextUse) {
    for (int round = 0; round < 1000; ++round) {
        base::CancellationSource source;
        const auto task = base::Make<LightweightTaskWithCancellation<int>>(source.Token());
        std::atomic<bool> go = false;
        std::thread other([&] {
            while (!go) {
            }
            source.Cancel();
        });
        go = true;
        // True means that the value beat the cancellation. Only then may this thread start the
        // next use.
        const bool isReused = task->TryComplete(1);
        if (isReused) task->Reuse();
        // Cancel must have returned before the check, or a late callback could still change the
        // state afterwards.
        other.join();
        // After a reuse the task must be pending. Otherwise the cancellation won, and the task
        // stays completed.
        ASSERT_EQ(task->IsCompleted(), !isReused) << round;
    }
}

TEST(LightweightTask, WaitingForATaskWithoutOwnerFails) {
    TestContext context;
    std::vector<int> results;
    auto reusable = base::Make<LightweightTask<int>>();
    auto shared = base::Make<ConcurrentTask<int>>();
    const Task<> one = AppendResult(&results, *reusable);
    const Task<> two = AppendResult(&results, *shared);
    // These were the last references through which the tasks could be completed. The waiters are
    // then resumed with an exception instead of hanging forever.
    reusable = nullptr;
    shared = nullptr;
    context.Run();
    EXPECT_THROW(one.GetResult(), TaskAbandonedException);
    EXPECT_THROW(two.GetResult(), TaskAbandonedException);
}

// Keeps one unused task for the next Rent instead of deleting it. The spare is a plain pointer
// that no Ref owns, so whoever empties the slot takes over the object.
class PooledTask : public LightweightTask<int> {
public:
    static base::Ref<PooledTask> Rent() {
        if (!s_spare) return base::Make<PooledTask>();
        // Revive must come before a Ref adopts the spare. The exchange empties the slot, so the
        // same object can't be rented twice.
        s_spare->Revive();
        return base::Ref<PooledTask>::Adopt(std::exchange(s_spare, nullptr));
    }
    static inline PooledTask* s_spare = nullptr;

private:
    // Replaces the deletion when the last reference is gone. Reuse comes first, so that old
    // handles become invalid and the next user gets a task that isn't completed.
    void Free() noexcept override {
        Reuse();
        s_spare = this;
    }
};

TEST(LightweightTask, ReturnsToItsPoolWhenUnused) {
    auto task = PooledTask::Rent();
    std::optional<Task<int>> result = *task;
    task->Complete(1);
    task = nullptr;
    // The handle in result still counts as a reference, so the task returns to the pool only after
    // result.reset().
    EXPECT_FALSE(PooledTask::s_spare);
    EXPECT_EQ(result->GetResult(), 1);
    result.reset();
    EXPECT_TRUE(PooledTask::s_spare);

    task = PooledTask::Rent();
    EXPECT_FALSE(task->IsCompleted());
    result = *task;
    task = nullptr; // now nothing can complete the task
    EXPECT_THROW(result->GetResult(), TaskAbandonedException);
    result.reset();
    // No Ref owns the spare, so the test deletes it itself and leaves the slot empty.
    delete std::exchange(PooledTask::s_spare, nullptr);
}

TEST(ConcurrentTask, ResumesTheLastWaiterFirst) {
    TestContext context;
    std::string order;
    // The coroutine gets all it needs as parameters, because they are kept in its frame, while
    // captures would live only as long as the lambda.
    const auto wait = [](std::string* order, char name, Task<int> task) -> Task<> {
        co_await std::move(task);
        *order += name;
    };
    const auto task = base::Make<ConcurrentTask<int>>();
    const Task<> a = wait(&order, 'a', *task), b = wait(&order, 'b', *task), c = wait(&order, 'c', *task);
    EXPECT_TRUE(task->TryComplete(1));
    EXPECT_FALSE(task->TryComplete(2));
    // This one starts to wait after the completion, and still comes before the three that were
    // already waiting.
    const Task<> late = wait(&order, 'd', *task);
    context.Run();
    EXPECT_EQ(order, "dcba");
    EXPECT_EQ(task->AsValueTask().GetResult(), 1);
}

}
}
