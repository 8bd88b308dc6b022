/*
 * Tests coroutines that return Task: when they start and continue, how results, failures and
 * cancellations reach their readers, and how long objects and parameters must live. A coroutine
 * runs at once up to its first unfinished co_await. A TaskCompletionSource then opens the gate,
 * which only queues the continuation, and context.Run() does the rest. That order lets a test look
 * at the state in between, or destroy an object or the context before the work continues.
 */
#include "async/Task.h"

#include "async/Flow.h"
#include "async/TaskFunctions.h"
#include "async/TestContext.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <gtest/gtest.h>

namespace Duskel::Async {
namespace {

// The texts and the task are taken by value, so they survive the suspension. The log is only a
// pointer and must outlive the coroutine.
Task<> Log(std::string* log, std::string before, Task<> wait, std::string after) {
    *log += before;
    co_await std::move(wait);
    *log += after;
}

Task<int> Sum(Task<int> a, Task<int> b) { co_return co_await std::move(a) + co_await std::move(b); }

TEST(Task, StartsImmediatelyAndContinuesInTheQueueOfItsContext) {
    TestContext context;
    std::string log;
    TaskCompletionSource<> gate;
    // The inner call is an argument, so it runs first and logs b before the outer one logs a. Both
    // then wait, and Run appends c and then d, from the inside out.
    const Task<> outer = Log(&log, "a", Log(&log, "b", gate.Task(), "c"), "d");
    EXPECT_EQ(log, "ba");
    gate.SetResult();
    EXPECT_EQ(log, "ba");
    EXPECT_FALSE(outer.IsCompleted());
    context.Run();
    EXPECT_EQ(log, "bacd");
    EXPECT_TRUE(outer.IsCompleted());
}

TEST(Task, ReturnsItsResultToAnyNumberOfReaders) {
    TestContext context;
    TaskCompletionSource<int> number;
    const Task<int> sum = Sum(number.Task(), 1);
    // One task is passed for both operands, so its result is read more than once: 20 + 1 = 21, and
    // 21 + 21 = 42.
    const Task<int> more = Sum(sum, sum);
    EXPECT_THROW(sum.GetResult(), base::InvalidOperationException);
    number.SetResult(20);
    context.Run();
    EXPECT_EQ(sum.GetResult(), 21);
    EXPECT_EQ(more.GetResult(), 42);
}

TEST(Task, MovesAResultThatCannotBeCopied) {
    const auto make = [](int value) -> Task<std::unique_ptr<int>> { co_return std::make_unique<int>(value); };
    // Awaiting the moved task moves the pointer out of it. Both coroutines finish without
    // suspending, so no context has to run.
    const auto read = [](Task<std::unique_ptr<int>> made) -> Task<int> { co_return *co_await std::move(made); };
    EXPECT_EQ(read(make(5)).GetResult(), 5);
}

// Counts the failures that were reported because nobody read them. The handler holds this, so the
// object must stay where it is. The counter is declared before the subscription, so it exists
// before the first report can arrive.
class FailureCounter {
public:
    int Unobserved = 0;

private:
    base::Unhandled::Subscription m_subscription =
        base::Unhandled::Subscribe([this](base::UnhandledKind kind, const std::exception_ptr&) {
            if (kind == base::UnhandledKind::Unobserved) ++Unobserved;
        });
};

Task<> Fail(Task<> wait) {
    co_await std::move(wait);
    throw base::IOException("no");
}

TEST(Task, AFailureIsReadOrReported) {
    TestContext context;
    FailureCounter failures;
    TaskCompletionSource<> gate;
    {
        // The failure passes from Fail through the lambda and Sum to outer, where the test reads
        // it.
        const Task<> outer = Sum(1, [](Task<> failing) -> Task<int> {
            co_await failing;
            co_return 1;
        }(Fail(gate.Task())));
        const Task<> dropped = Fail(gate.Task());
        const auto canceled = [](Task<> wait) -> Task<> {
            co_await std::move(wait);
            throw base::OperationCanceledException();
        }(gate.Task());
        gate.SetResult();
        context.Run();
        EXPECT_THROW(outer.GetResult(), base::IOException);
        EXPECT_EQ(canceled.GetStatus(), TaskCompletionCase::Canceled);
        // The failure of dropped isn't reported while its handle exists, since somebody could
        // still read it.
        EXPECT_EQ(failures.Unobserved, 0);
    }
    // The handles are gone now. Only dropped had an unread failure: outer was read, and a
    // cancellation doesn't count as one.
    EXPECT_EQ(failures.Unobserved, 1);
}

FireAndForget FailAndForget(Task<> wait) {
    co_await std::move(wait);
    throw base::IOException("no");
}

TEST(Task, FireAndForgetRaisesItsFailureOnItsContext) {
    TestContext context;
    TaskCompletionSource<> gate;
    // No handle is returned through which the exception could be read, so it comes out of
    // context.Run() instead.
    FailAndForget(gate.Task());
    gate.SetResult();
    EXPECT_THROW(context.Run(), base::IOException);
}

// The number of destroyed objects is kept outside the object, so a test can still read it after
// the destructor has run.
struct Counter : base::Object {
    explicit Counter(int& destroyed) : m_destroyed(destroyed) {}
    ~Counter() override { ++m_destroyed; }
    Task<int> Next(Task<> wait) {
        co_await std::move(wait);
        co_return ++m_count;
    }
    int& m_destroyed;
    int m_count = 0;
};

TEST(Task, AMemberFunctionKeepsItsObjectAliveUntilItEnds) {
    TestContext context;
    int destroyed = 0;
    TaskCompletionSource<> gate;
    // The temporary Ref disappears at the end of this statement. From then on only the suspended
    // coroutine holds the object, and it lets go when it ends.
    const Task<int> next = base::Make<Counter>(destroyed)->Next(gate.Task());
    EXPECT_EQ(destroyed, 0);
    gate.SetResult();
    context.Run();
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(next.GetResult(), 1);
}

TEST(Task, AMemberFunctionNeverContinuesAfterItsObjectWasDestroyed) {
    TestContext context;
    int destroyed = 0;
    TaskCompletionSource<> gate;
    auto counter = std::make_optional<Counter>(destroyed); // without a Ref, the function can't keep it alive
    const Task<int> next = counter->Next(gate.Task());
    const Task<int> outer = Sum(next, 1);
    // The object is destroyed before the gate opens. Continuing would touch m_count in a dead
    // object, so the wait ends with an exception, which outer passes on.
    counter.reset();
    gate.SetResult();
    context.Run();
    EXPECT_THROW(outer.GetResult(), TaskAbandonedException);
}

TEST(Task, IsCanceledIfItsContextEndsFirst) {
    std::string log;
    Task<> task;
    {
        TestContext context;
        TaskCompletionSource<> gate;
        task = Log(&log, "a", Log(&log, "b", gate.Task(), "c"), "d");
        // The continuation is queued, but the context is destroyed before anything runs it. So c
        // and d are never logged, and the cancellation travels from the inner task to the outer
        // one.
        gate.SetResult();
    }
    EXPECT_EQ(log, "ba");
    EXPECT_EQ(task.GetStatus(), TaskCompletionCase::Canceled);
}

TEST(Task, LongChainsDoNotOverflowTheStack) {
    TestContext context;
    const auto addOne = [](Task<int> last) -> Task<int> { co_return co_await std::move(last) + 1; };
    TaskCompletionSource<int> first;
    Task<int> last = first.Task();
    // Each step waits for the one before it. If every completion directly resumed its waiter
    // inside its own call, the last one would be 100,000 calls deep.
    for (int i = 0; i < 100'000; ++i) last = addOne(std::move(last));
    first.SetResult(0);
    context.Run();
    EXPECT_EQ(last.GetResult(), 100'000);
}

TEST(Task, FlowMarksFollowTheWork) {
    TestContext context;
    const FlowMark mark, other;
    std::string log;
    const auto logMark = [](const FlowMark* mark, std::string* log, Task<> wait) -> Task<> {
        co_await std::move(wait);
        *log += mark->IsSet() ? '1' : '0';
    };
    TaskCompletionSource<> gate;
    Task<> inside, outside;
    {
        // The marks are taken along when a coroutine starts, not when it continues: all of them
        // continue after this scope has ended.
        const FlowScope scope(mark);
        inside = logMark(&mark, &log, logMark(&mark, &log, gate.Task()));
        inside = logMark(&other, &log, inside);
    }
    // Started outside the scope, so it logs 0 although it waits for work from inside. The whole
    // log is 1 and 1 for mark, 0 for other, which was never set, and 0 for this one.
    outside = logMark(&mark, &log, inside);
    gate.SetResult();
    context.Run();
    EXPECT_EQ(log, "1100");
    // Running the marked work hasn't left the mark set for the caller.
    EXPECT_FALSE(mark.IsSet());
}

Task<int> ReturnFromPool(int answer) {
    co_await OnThreadPool(Yield());
    co_return answer;
}

/// The sum needn't be atomic: all additions run on the thread that started them.
Task<> AddResults(int* sum, int count) {
    // The right side of += is evaluated first, so *sum is read after the co_await. Additions by
    // other coroutines during the wait aren't lost.
    for (int i = 0; i < count; ++i) *sum += co_await ReturnFromPool(1);
}

TEST(Task, ReturnsToItsThread) {
    const auto context = base::Make<ThreadSyncContext>();
    const base::SyncContextScope scope(context);
    int sum = 0;
    // The work comes back to this thread through the context, so RunTask must keep processing its
    // queue until the task ends. The 20 coroutines add 1 a hundred times each, which makes 2000.
    context->RunTask([&] {
        std::vector<Task<>> tasks;
        for (int i = 0; i < 20; ++i) tasks.push_back(AddResults(&sum, 100));
        return WhenAll(std::move(tasks));
    });
    EXPECT_EQ(sum, 2000);
}

// Parameters of an asynchronous function must still exist when it continues.
template <class... P> constexpr bool Outlives = (OutlivesCall<P> && ...);
// Values, handles and pointers are accepted. A pointer itself survives the call, but keeping its
// target alive remains the caller's duty.
static_assert(Outlives<int, std::string, const char*, base::Ref<Counter>, Task<>>);
// References and views are refused, because they may refer to a temporary that is gone when the
// coroutine continues.
static_assert(!Outlives<const std::string&> && !Outlives<std::string&&> && !Outlives<std::string_view> &&
              !Outlives<std::span<const int>>);
// The promise of a member function gets the object and keeps it alive. A function whose first parameter is a pointer
// doesn't count as a member function.
static_assert(std::constructible_from<TaskPromise<void>, Counter&, int&>);
static_assert(!std::constructible_from<TaskPromise<void>, Counter*&>);

}
}
