/*
 * Tests timers mostly on a manual clock, where callbacks run during Advance and their order can be
 * compared exactly. Two tests use real time instead, because they are about a callback on another
 * thread: one that fails, and one that still runs when its timer is destroyed.
 */
#include "base/Timer.h"

#include "base/ManualClock.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <gtest/gtest.h>

namespace base {
namespace {

using namespace std::chrono_literals;

TEST(Timer, CallsBackOnceOrRepeatedly) {
    ManualClock clock;
    std::string calls;
    Timer once([&] { calls += 'o'; });
    Timer repeated([&] { calls += 'r'; });
    Timer stopped([&] { calls += 's'; });
    once.Start(25ms);
    repeated.Start(10ms, 10ms);
    stopped.Start(5ms);
    stopped.Stop();
    clock.Advance(9ms);
    EXPECT_EQ(calls, "");
    // Now at 40 ms: "r" was due at 10 and 20, "o" at 25, "r" at 30 and 40. One large step must
    // still call back in the order of the due times.
    clock.Advance(31ms);
    EXPECT_EQ(calls, "rrorr");
    once.Start(10ms);
    // Replaces the start before it, so the call is due at 40 + 20 = 60 ms and not at 50.
    once.Start(20ms);
    repeated.Stop();
    clock.Advance(19ms);
    EXPECT_EQ(calls, "rrorr");
    clock.Advance(1ms);
    EXPECT_EQ(calls, "rrorro");
}

/// A period is a number that identifies one call of Start.
TEST(Timer, CallbacksReceiveThePeriodThatStartReturned) {
    ManualClock clock;
    std::vector<Timer::Period> received;
    Timer* self = nullptr;
    Timer::Period restarted = 0;
    Timer timer([&](Timer::Period period) {
        received.push_back(period);
        // Restarts the timer from its own callback at 1 ms, so the second call is due at 2 ms,
        // still within the same Advance.
        if (received.size() == 1) restarted = self->Start(1ms);
    });
    self = &timer;
    const Timer::Period first = timer.Start(1ms);
    clock.Advance(2ms);
    EXPECT_EQ(received, (std::vector{first, restarted}));
    EXPECT_NE(first, restarted);
}

TEST(Timer, UsesTheRealClockAndContinuesAfterAFailedCallback) {
    ManualResetEvent reported, called;
    const auto subscription = Unhandled::Subscribe([&](UnhandledKind kind, const std::exception_ptr&) {
        EXPECT_EQ(kind, UnhandledKind::Timer);
        reported.Set();
    });
    int calls = 0;
    Timer timer([&] {
        if (++calls == 1) throw std::runtime_error("the first one fails");
        called.Set();
    });
    const TimeSpan start = Clock::Device().Elapsed();
    timer.Start(2ms, 1ms);
    reported.Wait();
    called.Wait();
    // The second call is due 2 + 1 = 3 ms after the start.
    EXPECT_GE(Clock::Device().Elapsed() - start, TimeSpan(3ms));
}

TEST(Timer, TheDestructorWaitsForARunningCallback) {
    ManualResetEvent started;
    std::atomic<bool> ended = false;
    {
        Timer timer([&] {
            started.Set();
            std::this_thread::sleep_for(10ms);
            ended = true;
        });
        timer.Start(0ms);
        // Without this, the timer could be destroyed before its callback begins, and ended would
        // stay false.
        started.Wait();
    }
    EXPECT_TRUE(ended);
}

}
}
