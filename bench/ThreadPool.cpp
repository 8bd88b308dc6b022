/*
 * Compares posting short jobs to the program's own thread pool with Boost's. Both go through
 * PostJobs, where the jobs count down an atomic counter and the last one wakes the posting thread.
 */
#include "base/ThreadPool.h"

#include "base/Thread.h"

#include <benchmark/benchmark.h>
#include <boost/asio/post.hpp>
#include <boost/asio/thread_pool.hpp>

namespace {

/// Posts `range` short jobs and waits for the last one.
template <class F> void PostJobs(benchmark::State& state, F post) {
    base::ManualResetEvent ended;
    std::atomic<int64_t> left = 0;
    for (auto _ : state) {
        // Both the event and the counter must be set before the first post, or an early job could
        // end the round too soon or have its signal erased.
        ended.Reset();
        left = state.range(0);
        for (int64_t i = 0; i < state.range(0); ++i)
            post([&] {
                if (--left == 0) ended.Set();
            });
        ended.Wait();
    }
}
void PoolPost(benchmark::State& state) {
    PostJobs(state, [](auto job) { base::ThreadPool::Post(job); });
}
void PoolPost_vs_asio(benchmark::State& state) {
    boost::asio::thread_pool pool;
    PostJobs(state, [&](auto job) { boost::asio::post(pool, job); });
}
BENCHMARK(PoolPost)->Arg(1)->Arg(1000)->UseRealTime();
BENCHMARK(PoolPost_vs_asio)->Arg(1)->Arg(1000)->UseRealTime();

}
