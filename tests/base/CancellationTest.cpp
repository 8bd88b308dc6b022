/*
 * Tests how a cancellation travels from a source through its tokens to callbacks and linked
 * sources, at once or after a delay. The cases concentrate on order and lifetime: callbacks that
 * remove each other, sources that are replaced or destroyed, and a registration that is disposed
 * while its callback runs on another thread.
 */
#include "base/Cancellation.h"

#include "WaitUntil.h"
#include "base/ManualClock.h"

#include <gtest/gtest.h>

namespace base {
namespace {

using namespace std::chrono_literals;

TEST(Cancellation, RunsEachCallbackOnceAndTheLastFirst) {
    std::string order;
    CancellationSource source;
    const CancellationToken token = source.Token();
    auto a = token.Register([&] { order += 'a'; });
    auto b = token.Register([&] { order += 'b'; });
    auto c = token.Register([&] { order += 'c'; });
    EXPECT_TRUE(b.Unregister());
    source.Cancel();
    source.Cancel();
    // The source is already canceled, so this callback runs at once, during Register. With 'b'
    // removed and the second Cancel without effect, the order is "cad".
    auto late = token.Register([&] { order += 'd'; });
    EXPECT_EQ(order, "cad");
    EXPECT_THROW(token.ThrowIfCancellationRequested(), OperationCanceledException);
}

TEST(Cancellation, ACallbackCanReplaceTheSource) {
    std::string order;
    CancellationSource source;
    // Callbacks run in reverse order, so the second one unregisters the first before it can run.
    CancellationRegistration first = source.Token().Register([&] { order += 'a'; });
    CancellationRegistration second = source.Token().Register([&] {
        // A callback that disposes its own registration mustn't wait for itself to end.
        second.Dispose();
        first.Dispose();
        // This replaces the source while its Cancel is still running. The new source starts
        // without a cancellation, as the last check shows.
        source = CancellationSource();
        order += 'b';
    });
    source.Cancel();
    EXPECT_EQ(order, "b");
    EXPECT_FALSE(source.IsCancellationRequested());
}

TEST(Cancellation, ReachesLinkedSourcesWhileTheyExist) {
    CancellationSource outer;
    // The empty token adds no way to cancel.
    CancellationSource inner({outer.Token(), CancellationToken()});
    { CancellationSource gone({outer.Token()}); }
    outer.Cancel();
    EXPECT_TRUE(inner.IsCancellationRequested());
    EXPECT_TRUE(CancellationSource({CancellationToken::Canceled()}).IsCancellationRequested());
}

TEST(Cancellation, HappensAfterADelayOrWithAnotherToken) {
    ManualClock clock;
    CancellationSource source;
    source.CancelAfter(10ms);
    // The later call replaces the earlier delay, so nothing happens at 10 ms.
    source.CancelAfter(30ms);
    CancellationSource follower;
    { const auto temporaryLink = follower.CancelAfter(source.Token()); }
    clock.Advance(29ms);
    EXPECT_FALSE(source.IsCancellationRequested());
    clock.Advance(1ms);
    EXPECT_TRUE(source.IsCancellationRequested());
    // The first link was destroyed with its block, before the source was canceled.
    EXPECT_FALSE(follower.IsCancellationRequested());
    // The token is already canceled, so the new link passes this on at once.
    const auto link = follower.CancelAfter(source.Token());
    EXPECT_TRUE(follower.IsCancellationRequested());
}

TEST(Cancellation, DisposeWaitsForACallbackOnAnotherThread) {
    CancellationSource source;
    std::atomic<bool> started = false, ended = false;
    auto registration = source.Token().Register([&] {
        started = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ended = true;
    });
    std::thread canceler([&] { source.Cancel(); });
    // Without this wait, Dispose could remove the callback before it starts, and ended would
    // remain false.
    WaitUntil([&] { return started.load(); });
    registration.Dispose();
    EXPECT_TRUE(ended);
    canceler.join();
}

}
}
