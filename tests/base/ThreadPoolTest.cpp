/*
 * Tests the pool through Post, from two sides: many short jobs posted by several threads at once,
 * and jobs that block until a later job releases them. Both tests count their jobs down and wait
 * for an event that follows the last one, so a lost job makes the test hang instead of failing an
 * expectation.
 */
#include "base/ThreadPool.h"

#include "WaitUntil.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <filesystem>

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(ThreadPool, RunsEveryJobAndReportsAFailure) {
    constexpr int JobCount = 10000;
    std::atomic<int> left = JobCount;
    ManualResetEvent done;
    const auto subscription = Unhandled::Subscribe([&](UnhandledKind kind, const std::exception_ptr&) {
        EXPECT_EQ(kind, UnhandledKind::PoolJob);
        done.Set();
    });
    std::vector<Ref<Thread>> threads;
    // Each thread posts 10000 / 4 = 2500 jobs. JobCount must stay divisible by 4, or the count
    // never reaches 0 and done.Wait() never returns.
    for (int i = 0; i < 4; ++i)
        threads.push_back(Thread::Start("", [&] {
            for (int job = 0; job < JobCount / 4; ++job)
                ThreadPool::Post([&] {
                    if (--left == 0) throw std::runtime_error("the last one fails");
                });
        }));
    for (const auto& thread : threads) thread->Join();
    done.Wait();
    EXPECT_EQ(left, 0);
}

TEST(ThreadPool, BlockedJobsDontKeepOthersWaiting) {
    // Twice as many as the pool's usual threads.
    const int blockedCount = 2 * std::max(4u, std::thread::hardware_concurrency());
    ManualResetEvent proceed, allEnded;
    std::atomic<int> left = blockedCount;
    for (int i = 0; i < blockedCount; ++i)
        ThreadPool::Post([&] {
            proceed.Wait();
            if (--left == 0) allEnded.Set();
        });
    // Posted after the blocked jobs, which can't end before it has run.
    ThreadPool::Post([&] { proceed.Set(); });
    allEnded.Wait();

    // The directory has one entry for each thread of this process.
    const auto threads = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); };
    WaitUntil([&] { return threads() < blockedCount; }); // the additional threads end again
}

}
}
