/*
 * Tests threads, their interruption, and the reporting of errors that nobody catches. The tests
 * bring two threads into a known order by polling the state or a counter and by setting events,
 * because an interrupt has a different effect depending on where the target is at that moment.
 */
#include "base/Thread.h"

#include "WaitUntil.h"
#include "base/Errors.h"
#include "base/Unhandled.h"

#include <gtest/gtest.h>

namespace base {
namespace {

using namespace std::chrono_literals;

void WaitForState(const Thread& thread, ThreadState state) {
    WaitUntil([&] { return thread.State() == state; });
}

TEST(Thread, KnowsItselfAndItsState) {
    ManualResetEvent proceed;
    Thread* currentThread = nullptr;
    const auto thread = Thread::Start("worker", [&] {
        currentThread = &Thread::Current();
        proceed.Wait();
    });
    // In this state the thread is inside proceed.Wait() and can't end, so Join(0ms) has to report
    // a timeout.
    WaitForState(*thread, ThreadState::Waiting);
    EXPECT_FALSE(thread->Join(0ms));
    proceed.Set();
    thread->Join();
    EXPECT_EQ(currentThread, thread.Get());
    EXPECT_FALSE(thread->IsAlive());
    EXPECT_NE(thread->ManagedThreadId(), Thread::Current().ManagedThreadId());
    EXPECT_THROW(thread->Abort(), NotSupportedException);
}

// The first interrupt ends never.Wait(). The second arrives while the thread can't be interrupted
// and stays pending: Wait(1h) finds its event already set and leaves it alone, Sleep(1h) uses it
// up, and the last wait simply times out. That makes two interrupted waits.
TEST(Thread, InterruptEndsTheCurrentWaitOrElseTheNextOne) {
    ManualResetEvent never, interruptedAgain;
    int interruptedWaits = 0;
    const auto thread = Thread::Start("", [&] {
        try {
            never.Wait();
        } catch (const ThreadInterruptedException&) {
            ++interruptedWaits;
        }
        interruptedAgain.WaitUninterrupted(); // not interruptible, so the state is Running
        EXPECT_TRUE(interruptedAgain.Wait(1h)) << "an interrupt doesn't affect a wait that needn't block";
        try {
            Thread::Sleep(1h);
        } catch (const ThreadInterruptedException&) {
            ++interruptedWaits;
        }
        EXPECT_FALSE(never.Wait(1ms)) << "one interrupt only ends one wait";
    });
    WaitForState(*thread, ThreadState::Waiting);
    thread->Interrupt();
    WaitForState(*thread, ThreadState::Running);
    thread->Interrupt();
    // Must follow the second Interrupt. Otherwise the thread could pass Wait(1h) before the
    // interrupt is pending, and that check would prove nothing.
    interruptedAgain.Set();
    thread->Join();
    EXPECT_EQ(interruptedWaits, 2);
}

TEST(Thread, NoInterruptIsLostBetweenWaits) {
    constexpr int Rounds = 2000;
    ManualResetEvent never;
    std::atomic<int> interruptedWaits = 0;
    const auto thread = Thread::Start("", [&] {
        // An interrupt may also arrive in the catch block or while the condition is evaluated. It
        // must then end the next wait, or the main thread waits forever for its round.
        while (interruptedWaits < Rounds) try {
                never.Wait();
            } catch (const ThreadInterruptedException&) {
                ++interruptedWaits;
            }
    });
    for (int round = 1; round <= Rounds; ++round) {
        thread->Interrupt();
        // Waiting for each round keeps two interrupts from merging into one, which would leave the
        // count short of Rounds.
        WaitUntil([&] { return interruptedWaits >= round; });
    }
    thread->Join();
}

TEST(Unhandled, GetsTheErrorsOfThreadsUntilTheSubscriptionEnds) {
    std::mutex mutex;
    std::vector<std::string> reports;
    const auto fail = [] { throw InvalidOperationException("lost"); };
    // The handler fails after each report, so the test also shows that such a failure neither
    // keeps the second subscriber from being called nor leaves Run. The mutex is there because
    // reports come from two threads.
    auto record = [&](UnhandledKind kind, const std::exception_ptr& error) {
        std::lock_guard guard(mutex);
        reports.push_back(std::to_string(int(kind)) + ErrorMessage(error));
        throw InvalidOperationException("The handler fails too.");
    };
    {
        const auto first = Unhandled::Subscribe(record), second = Unhandled::Subscribe(record);
        Thread::Start("", fail)->Join();
        Unhandled::Run(UnhandledKind::Frame, fail);
    }
    // Both subscriptions have ended with the block, so this error must add no fifth report.
    Unhandled::Run(UnhandledKind::Frame, fail);
    // The numbers are UnhandledKind::Thread and UnhandledKind::Frame.
    EXPECT_EQ(reports, (std::vector<std::string>{"0lost", "0lost", "3lost", "3lost"}));
}

TEST(Unhandled, ErrorsInViewsDoNotEndTheGame) {
    std::vector<bool> endsGame;
    const auto subscription =
        Unhandled::Subscribe([&](UnhandledKind kind, const auto&) { endsGame.push_back(IsFatal(kind)); });
    // Reports an error of the kind Frame, wherever it is called. Inside RunVisual it must not be
    // fatal, but the same call outside must be, hence false, false, true.
    const auto failInACallback = [] {
        Unhandled::Run(UnhandledKind::Frame, [] { throw InvalidOperationException("lost"); });
    };
    Unhandled::RunVisual(failInACallback);
    Unhandled::RunVisual([] { throw InvalidOperationException("lost"); });
    failInACallback();
    EXPECT_EQ(endsGame, (std::vector{false, false, true}));
}

}
}
