/*
 * Exercises a work queue that is bound to one thread: which thread may run it, in what order
 * callbacks run, how their errors reach the caller, and how closing or destroying it affects those
 * who wait. The thread that builds the fixture owns the context, and callbacks append to a log, so
 * the order of execution can be compared as text. A second fixture adds a watchdog with a manual
 * clock. Its tests advance that clock, often from inside a callback, and then check whether the
 * owner thread was interrupted.
 */
#include "async/ThreadSyncContext.h"

#include "WaitUntil.h"
#include "async/TaskCompletionSource.h"
#include "base/ManualClock.h"
#include "base/ThreadPool.h"
#include "base/Unhandled.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Duskel::Async {
namespace {

using namespace std::chrono_literals;

class ThreadSyncContextTest : public testing::Test {
protected:
    void Post(char mark) {
        m_context->Post([this, mark] { m_log += mark; });
    }
    void PostFailing() {
        m_context->Post([] { throw base::IOException("broken"); });
    }
    /// Returns the type of the error that Tick wraps.
    std::string GetTickErrorType() {
        // Errors of other types pass through and fail the test. If Tick doesn't throw, the result
        // is the empty string.
        try {
            m_context->Tick();
        } catch (const InvokeCallbackException& error) {
            return base::ErrorTypeName(error.Inner());
        }
        return "";
    }

    base::Ref<ThreadSyncContext> m_context = base::Make<ThreadSyncContext>();
    std::string m_log;
};

TEST_F(ThreadSyncContextTest, TickAlsoRunsWorkThatIsQueuedMeanwhile) {
    // Post('c') only queues, Send on the owner's thread runs 'a' at once, then the callback
    // appends 'b'. The queued 'c' still runs within the same Tick, which gives "abc".
    m_context->Post([this] {
        Post('c');
        m_context->Send([this] { m_log += 'a'; });
        m_log += 'b';
    });
    EXPECT_EQ(m_log, "");
    m_context->Tick();
    EXPECT_EQ(m_log, "abc");
    EXPECT_THROW(m_context->Post(nullptr), base::ArgumentNullException);
}

TEST_F(ThreadSyncContextTest, AFailureEndsTheTickAndLeavesTheRestQueued) {
    // The first Tick runs 'a' and stops at the failing callback. That callback has left the queue
    // by then, so the second Tick continues with 'b' instead of failing again.
    Post('a');
    PostFailing();
    Post('b');
    EXPECT_EQ(GetTickErrorType(), "base.IOException");
    EXPECT_EQ(m_log, "a");
    m_context->Tick();
    EXPECT_EQ(m_log, "ab");
    // On the owner's thread, Send passes the error on as it is, without the wrapper that Tick
    // adds.
    EXPECT_THROW(m_context->Send([] { throw base::IOException(); }), base::IOException);
}

TEST_F(ThreadSyncContextTest, AFailureOfANestedTickIsWrappedOnce) {
    // The inner Tick throws an InvokeCallbackException out of a callback of the outer Tick. If the
    // outer one wrapped it again, Inner() would be the wrapper and not the IOException.
    m_context->Post([this] {
        PostFailing();
        m_context->Tick();
    });
    EXPECT_EQ(GetTickErrorType(), "base.IOException");
}

TEST_F(ThreadSyncContextTest, OtherThreadsPostAndSendWhileTheOwnerRuns) {
    constexpr int Rounds = 500;
    base::CancellationSource end;
    // Plain integers are enough, since only callbacks and the catch block change them, and both
    // run on the owner's thread.
    int runCount = 0, failures = 0;
    const auto other = base::Thread::Start("", [&] {
        EXPECT_THROW(m_context->Tick(), base::InvalidOperationException);
        EXPECT_THROW(m_context->Run({}), base::InvalidOperationException);
        for (int round = 1; round <= Rounds; ++round) {
            m_context->Post([&] { ++runCount; });
            int countAfterSend = 0;
            // Send returns after the owner has run the callback, so countAfterSend can be read
            // here. The work posted just before it has run too, so in round 3 the count is 3.
            m_context->Send([&] { countAfterSend = runCount; });
            EXPECT_EQ(countAfterSend, round);
        }
        // The error surfaces in the owner's Run. If Send threw it here, end.Cancel() would be
        // skipped and the owner's loop would go on.
        m_context->Send([] { throw base::IOException("only the owner's Run throws this"); });
        end.Cancel();
    });
    // A failure ends Run early, so the loop enters it again until the other thread cancels the
    // token.
    while (!end.IsCancellationRequested()) try {
            m_context->Run(end.Token());
        } catch (const InvokeCallbackException&) {
            ++failures;
        }
    other->Join();
    EXPECT_EQ(runCount, Rounds);
    EXPECT_EQ(failures, 1);
}

TEST_F(ThreadSyncContextTest, RunChecksItsTokenBeforeEachCallback) {
    base::CancellationSource outer, inner;
    // The nested Run executes the cancellation of its own token and stops before 'a'. Then '|' is
    // logged and the outer token is canceled, so the outer Run leaves 'a' queued as well.
    m_context->Post([&] {
        m_context->Post([&] { inner.Cancel(); });
        Post('a');
        m_context->Run(inner.Token());
        m_log += '|';
        outer.Cancel();
    });
    m_context->Run(outer.Token());
    EXPECT_EQ(m_log, "|");
    // With a token that is already canceled, Run executes nothing. The Tick after it shows that
    // 'a' was kept.
    m_context->Run(outer.Token());
    m_context->Tick();
    EXPECT_EQ(m_log, "|a");
}

TEST_F(ThreadSyncContextTest, AClosedContextFinishesItsQueueAndAcceptsNoMoreWork) {
    Post('a');
    // The token passed to Run can't be canceled, so Close is what ends it. Close may come before
    // or after Run starts; 'a' has to run in both cases.
    const auto other = base::Thread::Start("", [&] { m_context->Close(); });
    m_context->Run({});
    other->Join();
    EXPECT_EQ(m_log, "a");
    EXPECT_THROW(Post('b'), base::InvalidOperationException);
}

TEST_F(ThreadSyncContextTest, RunTaskRunsTheQueueUntilTheTaskHasEnded) {
    TaskCompletionSource<> gate;
    const auto other = base::Thread::Start("", [&] {
        // This Send needs the owner to run its queue. The gate opens only afterwards, so RunTask
        // would hang if it just waited for the task.
        m_context->Send([] {});
        gate.SetResult();
    });
    m_context->RunTask([&] { return gate.Task(); });
    other->Join();
    Post('a');
    m_context->RunTask([&] { return gate.Task(); });
    EXPECT_EQ(m_log, "") << "the queue doesn't run if the task has already ended";
}

TEST_F(ThreadSyncContextTest, RunTaskWrapsAFailureAndReportsAnEarlyEnd) {
    // The co_return makes the lambda a coroutine, so the error ends up in the task. Without it,
    // the lambda itself would throw before there is a task.
    EXPECT_THROW(m_context->RunTask([]() -> Task<> {
        throw base::IOException();
        co_return;
    }),
                 InvokeCallbackException);
    TaskCompletionSource<> never;
    // The queued callback closes the context while the task is still pending, and the task can no
    // longer be waited for.
    m_context->Post([this] { m_context->Close(); });
    EXPECT_THROW(m_context->RunTask([&] { return never.Task(); }), SyncContextClosedException);
}

TEST_F(ThreadSyncContextTest, RunTaskWithAFailureHandlerContinuesAfterFailures) {
    const TaskCompletionSource<> end;
    int failures = 0;
    m_context->Post([] { throw base::Exception("first"); });
    m_context->Post([] { throw base::Exception("second"); });
    // The captured copy completes the same task as the original, which is what lets RunTask return
    // after both failures.
    m_context->Post([end] { end.SetResult(); });
    m_context->RunTask([&] { return end.Task(); }, [&] { ++failures; });
    EXPECT_EQ(failures, 2);
}

TEST_F(ThreadSyncContextTest, ASenderIsReleasedWhenItsContextIsDestroyed) {
    base::ManualResetEvent started;
    // The thread gets a raw pointer. A counted reference would keep the context alive when the
    // test drops its own.
    const auto sender = base::Thread::Start("", [&started, context = m_context.Get()] {
        started.Set();
        context->Send([] {});
    });
    started.Wait();
    // The event only tells that the thread has started. Its state shows that it really blocks in
    // Send before the context is destroyed.
    WaitUntil([&] { return sender->State() == base::ThreadState::Waiting; });
    m_context = nullptr;
    sender->Join();
}

class WatchdogTest : public ThreadSyncContextTest {
protected:
    // The members of this class are constructed before this body runs, so the manual clock exists
    // when the timeout is set.
    WatchdogTest() { m_context->SetCallbackTimeout(1s); }
    ~WatchdogTest() override { m_context = nullptr; } // ends the watchdog before its clock is destroyed

    // A pending interruption is thrown by the next wait of the thread, even a very short one.
    // Catching it uses it up, so each call reports only what has happened since the last one.
    static bool WasInterrupted() {
        try {
            base::Thread::Sleep(1us);
            return false;
        } catch (const base::ThreadInterruptedException&) {
            return true;
        }
    }

    base::ManualClock m_clock;
    // Declared before the subscription, whose handler writes to it, so it is destroyed later.
    std::vector<std::string> m_reports;
    base::Unhandled::Subscription m_subscription =
        base::Unhandled::Subscribe([this](base::UnhandledKind, const std::exception_ptr& error) {
            m_reports.push_back(base::ErrorMessage(error));
        });
};

TEST_F(WatchdogTest, InterruptsACallbackThatWaitsTooLong) {
    m_context->Post([&] {
        // 1.5 s exceed the timeout of 1 s while the callback is still running, and the
        // interruption ends the long sleep.
        m_clock.Advance(1500ms);
        base::Thread::Sleep(1h);
    });
    EXPECT_EQ(GetTickErrorType(), "base.ThreadInterruptedException");
    // Outside ticking mode, time without a running callback doesn't count.
    m_clock.Advance(1h);
    EXPECT_FALSE(WasInterrupted());
    EXPECT_THAT(m_reports, testing::IsEmpty());
}

TEST_F(WatchdogTest, ReportsAThreadThatDoesntRespond) {
    // This callback never waits, so the interruption can't take effect in it. It is reported and
    // stays pending until WasInterrupted sleeps.
    m_context->Post([&] { m_clock.Advance(1h); });
    m_context->Tick();
    EXPECT_TRUE(WasInterrupted());
    const std::string id = std::to_string(m_context->Thread->ManagedThreadId());
    EXPECT_THAT(m_reports, testing::ElementsAre("Thread #" + id +
                                                " didn't respond in 00:00:01. Failed to interrupt/abort it. "
                                                "Thread state was 'Running' at timeout and wasn't changed."));
}

TEST_F(WatchdogTest, InTickingModeTheTimeBetweenTicksCounts) {
    m_clock.Advance(1h);
    m_context->SetTickingRunMode(true);
    // The frames add up to about 25 s, so this holds only if each Tick starts the time anew.
    for (int frame = 0; frame < 20; ++frame) {
        // The timeout is 1 s, but the watchdog only checks it every 250 ms.
        m_clock.Advance(1249ms);
        EXPECT_FALSE(WasInterrupted());
        m_context->Tick();
    }
    m_context->SuspendWatchdog(); // until the next Tick
    m_clock.Advance(1h);
    EXPECT_FALSE(WasInterrupted());
    m_context->Tick();
    m_context->SetTickingRunMode(false);
    m_clock.Advance(1h);
    EXPECT_FALSE(WasInterrupted());
    m_context->SetTickingRunMode(true);
    // This is more than the timeout plus one check interval, 1000 + 250 ms, so a check must notice
    // it.
    m_clock.Advance(1500ms);
    EXPECT_TRUE(WasInterrupted());
}

TEST_F(WatchdogTest, CanBeDisabledAndEnabledAgain) {
    m_context->SetTickingRunMode(true);
    // Exactly -1 ms turns the watchdog off.
    m_context->SetCallbackTimeout(-1ms);
    m_clock.Advance(1h);
    EXPECT_FALSE(WasInterrupted());
    m_context->SetCallbackTimeout(900us); // rounded down to 0 ms
    m_context->Tick();
    // Rounding towards zero would give -1 ms and disable the watchdog. The rejected call leaves
    // the timeout of 0 ms in force, as the next lines show.
    EXPECT_THROW(m_context->SetCallbackTimeout(-1500us), base::ArgumentOutOfRangeException); // rounded down to -2 ms
    m_clock.Advance(500ms);
    EXPECT_TRUE(WasInterrupted());
}

}
}
