/*
 * Checks that a queue fed by four threads delivers each producer's items in order, that destroying
 * a queue releases what is still inside, and that a ring queue stays first-in, first-out as it
 * fills up.
 */
#include "base/MultiProducerQueue.h"

#include "base/RingQueue.h"
#include "base/Thread.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(MultiProducerQueue, KeepsTheOrderOfEachProducer) {
    constexpr int Producers = 4, Items = 20000;
    MultiProducerQueue<std::pair<int, int>> queue;
    std::vector<Ref<Thread>> threads;
    for (int producer = 0; producer < Producers; ++producer)
        threads.push_back(Thread::Start("", [&, producer] {
            for (int item = 0; item < Items; ++item) queue.Enqueue({producer, item});
        }));
    // Holds the next item expected from each producer, since items of different threads may
    // interleave in any way.
    std::array<int, Producers> next{};
    std::pair<int, int> received;
    // Ends after 80000 successful dequeues, so a lost item would show as a hang.
    for (int left = Producers * Items; left > 0;)
        if (queue.TryDequeue(received)) {
            EXPECT_EQ(received.second, next[received.first]++);
            --left;
        }
    EXPECT_TRUE(queue.IsEmpty());
    for (const auto& thread : threads) thread->Join();
}

TEST(MultiProducerQueue, FreesItemsThatWereNeverTaken) {
    const auto value = std::make_shared<int>(1);
    {
        MultiProducerQueue<std::shared_ptr<int>> queue;
        queue.Enqueue(std::shared_ptr(value));
        queue.Enqueue(std::shared_ptr(value));
        std::shared_ptr<int> taken;
        EXPECT_TRUE(queue.TryDequeue(taken));
    }
    // One copy was taken and one left behind, so only the queue's destructor can bring the count
    // back to 1.
    EXPECT_EQ(value.use_count(), 1);
}

TEST(RingQueue, KeepsItsOrderWhileItGrows) {
    RingQueue<int> queue;
    int pushed = 0, popped = 0;
    // Each round leaves two more items behind, so 40 remain at the end.
    for (int round = 0; round < 20; ++round) {
        for (int i = 0; i < 7; ++i) queue.Push(pushed++);
        for (int i = 0; i < 5; ++i) EXPECT_EQ(queue.Pop(), popped++);
    }
    EXPECT_EQ(queue.Size(), size_t(pushed - popped));
}

}
}
