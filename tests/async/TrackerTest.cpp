/*
 * Checks objects that count running operations: Track hands out a handle, destroying the handle
 * ends the operation, and WhenCompleted returns a task that ends once no handle is left.
 * TaskTracker can also admit a single operation at a time, which is tested on one thread and with
 * two racing ones.
 */
#include "async/TaskTracker.h"
#include "core/diagnostics/Assert.h"

#include <barrier>

#include <gtest/gtest.h>

namespace Duskel::Async {
namespace {

TEST(Tracker, AllWaitersContinueWhenNothingIsTracked) {
    Tracker tracker;
    EXPECT_TRUE(tracker.WhenCompleted().IsCompleted());
    for (int cycle = 0; cycle < 2; ++cycle) {
        // The optionals let the test end each operation with reset. The second cycle shows that a
        // tracker can be used again after it was idle.
        std::optional one = tracker.Track(), two = tracker.Track();
        const Task<> first = tracker.WhenCompleted(), second = tracker.WhenCompleted();
        one.reset();
        EXPECT_TRUE(tracker.IsTracking());
        EXPECT_FALSE(first.IsCompleted());
        two.reset();
        EXPECT_FALSE(tracker.IsTracking());
        EXPECT_TRUE(first.IsCompleted() && second.IsCompleted());
    }
}

TEST(Tracker, CanBeDestroyedBeforeTrackedObjects) {
    std::optional<Tracker> tracker(std::in_place);
    std::optional track = tracker->Track();
    const Task<> whenCompleted = tracker->WhenCompleted();
    // The handle outlives its tracker here, so its release mustn't depend on the tracker object.
    tracker.reset();
    track.reset();
    EXPECT_EQ(whenCompleted.GetStatus(), TaskCompletionCase::Succeeded);
}

TEST(TaskTracker, LetsOneOperationRunAtATime) {
    BX::Core::Asynchrony::TaskTracker tracker;
    {
        const auto track = tracker.TrackSingly();
        EXPECT_FALSE(tracker.TryTrackSingly());
        try {
            (void)tracker.TrackSingly();
            FAIL();
        } catch (const BX::Core::AssertionException& error) {
            EXPECT_TRUE(error.Message().ends_with("not be invoked when TaskTracker is already tracking."));
        }
    }
    EXPECT_FALSE(tracker.IsTracking());
    EXPECT_TRUE(tracker.TryTrackSingly());
}

TEST(TaskTracker, NoWaitLastsForeverWhenThreadsRace) {
    BX::Core::Asynchrony::TaskTracker tracker;
    std::atomic<int> running = 0, admitted = 0;
    std::barrier barrier(2);
    const auto work = [&] {
        for (int i = 0; i < 2000; ++i) {
            // Both threads start each round together, so they compete for the single place.
            barrier.arrive_and_wait();
            if (const auto track = tracker.TryTrackSingly()) {
                // Only an admitted thread changes this counter, so a value of 2 would mean that
                // both were admitted at once.
                EXPECT_EQ(++running, 1);
                ++admitted;
                --running;
            }
            Duskel::Async::Task<> wait;
            // The last task was requested before the tracker was seen idle. It must not belong to
            // a wait that nobody completes.
            do wait = tracker.WhenCompleted();
            while (tracker.IsTracking());
            barrier.arrive_and_wait(); // nothing is tracked any more
            EXPECT_TRUE(wait.IsCompleted());
        }
    };
    std::thread one(work), two(work);
    one.join();
    two.join();
    EXPECT_GT(admitted, 0);
}

}
}
