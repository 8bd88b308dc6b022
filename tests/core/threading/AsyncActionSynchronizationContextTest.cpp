/*
 * Checks that posted actions run one at a time and in order, that a failing action doesn't stop
 * the next, and how Send differs from Post. Post hands over an action, and Flush returns once the
 * caller's earlier posts have run. An error in a posted action goes to base::Unhandled, an error
 * in a sent one to the caller of Send.
 */
#include "core/threading/AsyncActionSynchronizationContext.h"

#include "base/Errors.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <gtest/gtest.h>

namespace BX::Core {
namespace {

TEST(AsyncActionSynchronizationContext, RunsOneByOneInTheOrderOfEachPoster) {
    constexpr int Posters = 4, Posts = 2000;
    const auto context = base::Make<AsyncActionSynchronizationContext>();
    std::array<int, Posters> next{}; // needs no lock, because the context runs one action at a time
    std::vector<base::Ref<base::Thread>> threads;
    for (int poster = 0; poster < Posters; ++poster)
        threads.push_back(base::Thread::Start("", [&, poster] {
            // The order is only promised for the posts of one thread. Actions of different threads
            // may mix, so each thread has its own counter, and the action takes poster and post by
            // value.
            for (int post = 0; post < Posts; ++post)
                context->Post([&, poster, post] { EXPECT_EQ(next[poster]++, post); });
            context->Flush();
            // Reading the counter here relies on Flush, which must not return before all 2000
            // actions of this thread have run.
            EXPECT_EQ(next[poster], Posts);
        }));
    // The threads use the counters and the context by reference, so they must end before these go
    // out of scope.
    for (const auto& thread : threads) thread->Join();
}

TEST(AsyncActionSynchronizationContext, ContinuesAfterAFailure) {
    std::string reported;
    // The subscription is kept in a variable so that it still exists when the failing action runs.
    const auto subscription = base::Unhandled::Subscribe(
        [&](base::UnhandledKind, const std::exception_ptr& error) { reported += base::ErrorMessage(error); });
    const auto context = base::Make<AsyncActionSynchronizationContext>();
    bool ranNext = false;
    context->Post([] { throw base::IOException("full"); });
    context->Post([&] { ranNext = true; });
    context->Flush();
    EXPECT_TRUE(ranNext);
    EXPECT_EQ(reported, "full");
}

TEST(AsyncActionSynchronizationContext, NothingInterruptsAFlush) {
    const auto context = base::Make<AsyncActionSynchronizationContext>();
    // The interrupt stays pending for this thread. Flush must neither throw because of it nor use
    // it up, so the Sleep at the end still has to throw.
    base::Thread::Current().Interrupt();
    int runCount = 0;
    for (int i = 0; i < 100; ++i) {
        context->Post([&] { ++runCount; });
        context->Flush();
    }
    EXPECT_EQ(runCount, 100);
    EXPECT_THROW(base::Thread::Sleep(std::chrono::milliseconds(1)), base::ThreadInterruptedException);
}

TEST(AsyncActionSynchronizationContext, SendRunsInTheContextAndThrowsToTheSender) {
    const auto context = base::Make<AsyncActionSynchronizationContext>();
    bool ranInner = false;
    context->Send([&] {
        EXPECT_EQ(base::SyncContext::Current(), context.Get());
        const base::SyncContextScope none(nullptr); // a nested Send must not need the current context
        // The outer action is still running, so a nested Send that waited for its turn would never
        // return.
        context->Send([&] { ranInner = true; });
        EXPECT_TRUE(ranInner);
    });
    EXPECT_THROW(context->Send([] { throw base::IOException(); }), base::IOException);
    // Send must restore the caller's context even if the action throws.
    EXPECT_EQ(base::SyncContext::Current(), nullptr);
}

}
}
