/*
 * Checks a named monitor that can be entered repeatedly and that reports deadlocks. MonitorHolder
 * supplies a second thread that holds a monitor until it is told to go on, and FailureOf turns the
 * expected lock error into its message. LockTimeoutForce and IsMultithreadMode are shared by the
 * whole program, so each test that changes one puts it back.
 */
#include "core/threading/DdMonitor.h"

#include "WaitUntil.h"
#include "base/Thread.h"
#include "core/threading/AsyncActionSynchronizationContext.h"
#include "core/threading/ThreadingUtils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace BX::Core {
namespace {

/// Holds a monitor on its own thread. After Continue, calls `then` before it releases the monitor.
class MonitorHolder {
public:
    // Returns only when the new thread holds the monitor, so a test can count on the lock from the
    // next line on. The lambda keeps its lock until then() is done.
    explicit MonitorHolder(
        DdMonitor& monitor, std::function<void()> then = [] {})
        : m_thread(base::Thread::Start("holder", [this, &monitor, then] {
              const auto lock = monitor.Lock();
              m_isHolding.Set();
              m_canContinue.Wait();
              m_hasContinued = true;
              then();
          })) {
        m_isHolding.Wait();
    }
    // Setting the event a second time does no harm. The join makes sure that the monitor is
    // released and everything captured by `then` is still there while the thread runs.
    ~MonitorHolder() {
        Continue();
        m_thread->Join();
    }
    void Continue() { m_canContinue.Set(); }
    void ContinueUntilWaiting() {
        Continue();
        // Both conditions are needed: the thread also waits while it is held back by
        // m_canContinue, so its state alone doesn't tell whether it has reached the wait inside
        // `then`.
        WaitUntil([&] { return m_hasContinued && m_thread->State() == base::ThreadState::Waiting; });
    }
    int32_t Id() const { return m_thread->ManagedThreadId(); }

private:
    // These must stay declared before m_thread. Members are initialized in this order, and the
    // thread uses the events and the flag as soon as it starts.
    base::ManualResetEvent m_isHolding, m_canContinue;
    std::atomic<bool> m_hasContinued = false;
    base::Ref<base::Thread> m_thread;
};

// An empty result means that nothing was thrown. Exceptions of other types pass through.
template <class F> std::string FailureOf(F action) {
    try {
        action();
    } catch (const SynchronizationLockException& error) {
        return error.Message();
    }
    return "";
}

TEST(DdMonitor, LetsItsOwnerInAgainAndOthersWait) {
    DdMonitor monitor;
    monitor.Enter();
    monitor.Enter();
    // Two calls of Enter need two of Exit, so the monitor is still held after this one and the
    // other thread can't get in.
    monitor.Exit();
    std::thread([&] {
        EXPECT_FALSE(monitor.TryEnter(0));
        EXPECT_EQ(FailureOf([&] { monitor.Exit(); }), "DdMonitor: Object has not been locked by this thread.");
    }).join();
    monitor.Exit();
    const MonitorHolder other(monitor); // another thread can enter now
}

TEST(DdMonitor, RefusesMisuse) {
    DdMonitor monitor;
    // Nobody holds the monitor here, which gives another message than a monitor held by a
    // different thread.
    EXPECT_EQ(FailureOf([&] { monitor.Exit(); }), "DdMonitor: Can't get monitor state.");
    EXPECT_THROW(monitor.TryEnter(-2), base::ArgumentOutOfRangeException);
}

TEST(DdMonitor, GuardsAgainstManyThreads) {
    DdMonitor monitor;
    int count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 1000; ++round) {
                const auto lock = monitor.Lock();
                // A plain int, so the total is only sure to be 4 * 1000 if the monitor lets in one
                // thread at a time.
                ++count;
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(count, 4000);
}

TEST(DdMonitor, ADeadlockIsReportedToTheThreadThatWouldCauseIt) {
    DdMonitor first("first"), second("second"), earlier("earlier");
    bool otherGotSecond = false;
    {
        // Must be declared before the locks below. They are then released first, which lets the
        // other thread get `second`, and only afterwards does the destructor join it. The other
        // way round, the join would wait forever.
        MonitorHolder other(first, [&] {
            const auto lock = second.Lock();
            otherGotSecond = true;
        });
        const auto earlierLock = earlier.Lock(), secondLock = second.Lock();
        // The other thread holds `first` and must already be waiting for `second`. Only then does
        // this thread close the circle with its own attempt and get the error.
        other.ContinueUntilWaiting();
        const std::string me = std::to_string(base::Thread::Current().ManagedThreadId());
        const std::string otherId = std::to_string(other.Id());
        // The report lists both threads, each with the monitor it wants and those it holds. This
        // thread's two monitors appear in the order in which they were locked.
        EXPECT_THAT(FailureOf([&] { (void)first.Lock(); }),
                    testing::MatchesRegex("\nThread " + otherId + " try to lock second (.|\n)*Thread " + otherId +
                                          " holding object first (.|\n)*\nThread " + me +
                                          " try to lock first (.|\n)*Thread " + me +
                                          " holding object earlier (.|\n)*, second (.|\n)*"));
    }
    // The error was thrown only to this thread. The other one got its lock after this thread had
    // released it, and has been joined by now.
    EXPECT_TRUE(otherGotSecond);
}

TEST(DdMonitor, LockFailsAfterTheGlobalTimeout) {
    DdMonitor monitor;
    const MonitorHolder holder(monitor);
    // Set after the holder has its lock. It applies to every monitor, so it is reset to -1 for the
    // tests that follow.
    DdMonitor::LockTimeoutForce = 10;
    EXPECT_EQ(FailureOf([&] { (void)monitor.Lock(); }), "Lock timeout exception (LockTimeoutForce is set to 10 ms)");
    DdMonitor::LockTimeoutForce = -1;
}

TEST(Settings, AProgramOfOneThreadNeitherLocksNorQueues) {
    Settings::IsMultithreadMode = false;
    DdMonitor monitor;
    // In this mode an Exit without an Enter is no error, while the same call throws again after
    // SetMultithreadMode.
    EXPECT_NO_THROW(monitor.Exit());
    bool ran = false;
    base::Make<AsyncActionSynchronizationContext>()->Post([&] { ran = true; });
    // Checked without a Flush, because Post must run the action before it returns.
    EXPECT_TRUE(ran);
    Settings::SetMultithreadMode();
    EXPECT_THROW(monitor.Exit(), SynchronizationLockException);
}

TEST(ThreadingUtils, RunsADelayedAction) {
    base::ManualResetEvent ran;
    ThreadingUtils::RunDelayedAction(0, [&] { ran.Set(); });
    // The action refers to the local event, so the test must not end before it has run.
    ran.Wait();
    EXPECT_THROW(ThreadingUtils::RunDelayedAction(-1, [] {}), base::ArgumentOutOfRangeException);
    EXPECT_THROW(ThreadingUtils::RunDelayedAction(0, nullptr), base::ArgumentNullException);
}

}
}
