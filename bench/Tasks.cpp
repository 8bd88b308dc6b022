// Boost doesn't recognise that this compiler supports coroutines.
#define BOOST_ASIO_HAS_CO_AWAIT
#define BOOST_ASIO_HAS_STD_COROUTINE

#include "AllocationTracker.h"
#include "async/LightweightTask.h"
#include "async/TaskFunctions.h"
#include "async/ThreadSyncContext.h"

#include <benchmark/benchmark.h>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/use_awaitable.hpp>

// The cost of one co_await in a loop.

namespace {

using namespace Duskel::Async;
namespace asio = boost::asio;

/// Runs a coroutine that contains the loop of the benchmark. After the first iteration it must not allocate.
void Run(benchmark::State& state, Task<> (*loop)(benchmark::State*, uint64_t*)) {
    // Coroutines that wait are continued by this context's Tick, so it must be current before the
    // loop starts and stay so until the task is completed.
    const auto context = base::Make<ThreadSyncContext>();
    const base::SyncContextScope scope(context);
    uint64_t allocations = 0;
    // The loops need to be lambdas without captures to convert to a function pointer, so they get
    // everything as arguments. The pointers to locals stay valid because Run doesn't return before
    // the task is completed.
    const Task<> task = loop(&state, &allocations);
    while (!task.IsCompleted()) context->Tick();
    // The loop stores the count after its first await, so that one may allocate. From there on a
    // single allocation on this thread, in whichever iteration, makes the counts differ and fails
    // the benchmark.
    if (ThreadAllocations() != allocations) state.SkipWithError("Waiting allocates.");
}
// Chosen for loops with one parameter. run() returns when no work is left, which is when the
// coroutine has ended.
void Run(benchmark::State& state, asio::awaitable<void> (*loop)(benchmark::State*)) {
    asio::io_context context;
    asio::co_spawn(context, loop(&state), asio::detached);
    context.run();
}

// A function that isn't a coroutine, and whose result is available immediately.

[[gnu::noinline]] Task<int> Immediate(int value) { return value; }
void TaskAwaitImmediate(benchmark::State& state) {
    Run(state, [](benchmark::State* state, uint64_t* allocations) -> Task<> {
        // Comes before the count, so that memory which is allocated once and then reused isn't
        // held against the loop.
        benchmark::DoNotOptimize(co_await Immediate(1));
        *allocations = ThreadAllocations();
        for (auto _ : *state) benchmark::DoNotOptimize(co_await Immediate(1));
    });
}
BENCHMARK(TaskAwaitImmediate);

// A coroutine that completes without awaiting anything.

[[gnu::noinline]] Task<int> Finished(int value) { co_return value; }
void TaskAwaitFinished(benchmark::State& state) {
    Run(state, [](benchmark::State* state, uint64_t* allocations) -> Task<> {
        benchmark::DoNotOptimize(co_await Finished(1));
        *allocations = ThreadAllocations();
        for (auto _ : *state) benchmark::DoNotOptimize(co_await Finished(1));
    });
}
// Not inlined, like its counterpart, so that the compiler can't merge the coroutine into the loop
// and leave out its frame.
[[gnu::noinline]] asio::awaitable<int> AsioFinished(int value) { co_return value; }
void TaskAwaitFinished_vs_asio(benchmark::State& state) {
    Run(state, [](benchmark::State* state) -> asio::awaitable<void> {
        for (auto _ : *state) benchmark::DoNotOptimize(co_await AsioFinished(1));
    });
}
BENCHMARK(TaskAwaitFinished);
BENCHMARK(TaskAwaitFinished_vs_asio);

// For a member coroutine, C++ offers the object to the promise's constructor and allocation
// function as a further argument, so it can take another path than a free function.
struct Object : base::Object {
    [[gnu::noinline]] Task<int> Finished(int value) { co_return value; }
};
void TaskAwaitFinishedMember(benchmark::State& state) {
    Run(state, [](benchmark::State* state, uint64_t* allocations) -> Task<> {
        const auto object = base::Make<Object>();
        benchmark::DoNotOptimize(co_await object->Finished(1));
        *allocations = ThreadAllocations();
        for (auto _ : *state) benchmark::DoNotOptimize(co_await object->Finished(1));
    });
}
BENCHMARK(TaskAwaitFinishedMember);

// A coroutine that waits for its turn in the queue.

[[gnu::noinline]] Task<int> Pending(int value) {
    // Suspends, so control goes back to Run, whose Tick continues the coroutine. Each iteration
    // thus includes a pass through the queue.
    co_await Yield();
    co_return value;
}
void TaskAwaitPending(benchmark::State& state) {
    Run(state, [](benchmark::State* state, uint64_t* allocations) -> Task<> {
        benchmark::DoNotOptimize(co_await Pending(1));
        *allocations = ThreadAllocations();
        for (auto _ : *state) benchmark::DoNotOptimize(co_await Pending(1));
    });
}
[[gnu::noinline]] asio::awaitable<int> AsioPending(int value) {
    // Posts the rest of the coroutine to its io_context, so it passes through that queue although
    // there is nothing to wait for.
    co_await asio::post(asio::use_awaitable);
    co_return value;
}
void TaskAwaitPending_vs_asio(benchmark::State& state) {
    Run(state, [](benchmark::State* state) -> asio::awaitable<void> {
        for (auto _ : *state) benchmark::DoNotOptimize(co_await AsioPending(1));
    });
}
BENCHMARK(TaskAwaitPending);
BENCHMARK(TaskAwaitPending_vs_asio);

// A reusable task that is completed by other code.

void TaskAwaitReusable(benchmark::State& state) {
    Run(state, [](benchmark::State* state, uint64_t* allocations) -> Task<> {
        const auto signal = EmptyLightweightTask::Completed();
        const auto wait = [](base::Ref<EmptyLightweightTask> signal) -> Task<> { co_await *signal; };
        // Reuse comes first, as a signal that is still completed wouldn't make anyone wait. Then
        // the coroutine starts and stops at the signal, and Complete lets it finish.
        const auto once = [&] {
            signal->Reuse();
            Task<> waiting = wait(signal);
            signal->Complete();
            return waiting;
        };
        co_await once();
        *allocations = ThreadAllocations();
        for (auto _ : *state) co_await once();
    });
}
BENCHMARK(TaskAwaitReusable);

}
