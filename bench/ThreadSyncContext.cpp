/*
 * Compares the program's queue for callbacks with Boost's io_context. Ours and Asio give both the
 * same Post and Tick, so that the two templates run the same code on either. PostAndTick posts and
 * runs on one thread, while PostFromThreads lets other threads post as this one runs the
 * callbacks.
 */
#include "async/ThreadSyncContext.h"

#include "AllocationTracker.h"

#include <barrier>

#include <benchmark/benchmark.h>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>

// The queue of a thread: measures a callback from Post to its end.

namespace {

struct Ours {
    template <class F> void Post(F callback) { Context->Post(callback); }
    void Tick() { Context->Tick(); }
    base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
};

struct Asio {
    template <class F> void Post(F callback) { boost::asio::post(Context, callback); }
    void Tick() {
        // poll() leaves the io_context stopped once it has run out of work. Without restart() the
        // next poll would return without running anything.
        Context.restart();
        Context.poll();
    }
    boost::asio::io_context Context;
};

/// Each iteration is a frame: posts `range` callbacks and runs them.
template <class Queue> void PostAndTick(benchmark::State& state) {
    Queue queue;
    int64_t ran = 0;
    const auto frame = [&] {
        for (int64_t i = 0; i < state.range(0); ++i) queue.Post([&ran] { ++ran; });
        queue.Tick();
    };
    // Lets the queue grow to the size it needs before allocations are counted.
    frame();
    const uint64_t allocations = ThreadAllocations();
    for (auto _ : state) frame();
    if (std::same_as<Queue, Ours> && ThreadAllocations() != allocations) state.SkipWithError("Posting allocates.");
}
void ContextPostTick(benchmark::State& state) { PostAndTick<Ours>(state); }
void ContextPostTick_vs_asio(benchmark::State& state) { PostAndTick<Asio>(state); }
BENCHMARK(ContextPostTick)->Arg(1)->Arg(1000);
BENCHMARK(ContextPostTick_vs_asio)->Arg(1)->Arg(1000);

/// `range` threads post 10,000 callbacks each, while this thread runs them.
template <class Queue> void PostFromThreads(benchmark::State& state) {
    constexpr int64_t Callbacks = 10'000;
    Queue queue;
    std::barrier gate(state.range(0) + 1);
    std::atomic<bool> ended = false;
    int64_t ran = 0;
    std::vector<std::jthread> threads;
    for (int64_t thread = 0; thread < state.range(0); ++thread)
        threads.emplace_back([&] {
            for (gate.arrive_and_wait(); !ended; gate.arrive_and_wait())
                for (int64_t i = 0; i < Callbacks; ++i) queue.Post([&ran] { ++ran; });
        });
    for (auto _ : state) {
        gate.arrive_and_wait();
        // The counter needn't be atomic, and setting it to 0 after the gate loses nothing, because
        // callbacks run only in Tick on this thread. Four threads make 40,000 callbacks per
        // iteration.
        for (ran = 0; ran < state.range(0) * Callbacks;) queue.Tick();
    }
    // Must be set before the last gate: the threads look at it right after passing, and then leave
    // so that they can be joined.
    ended = true;
    gate.arrive_and_wait();
}
void ContextPostFromThreads(benchmark::State& state) { PostFromThreads<Ours>(state); }
void ContextPostFromThreads_vs_asio(benchmark::State& state) { PostFromThreads<Asio>(state); }
BENCHMARK(ContextPostFromThreads)->Arg(1)->Arg(4)->UseRealTime();
BENCHMARK(ContextPostFromThreads_vs_asio)->Arg(1)->Arg(4)->UseRealTime();

}
