/*
 * Compares raising an event with calling a vector of std::function, and times adding and removing
 * a handler. Both raising benchmarks end in the same Listener method, so they differ in how they
 * reach it.
 */
#include "core/events/Event.h"

#include <benchmark/benchmark.h>

namespace {

struct Listener : base::Object {
    // Stays a real call, so that the compiler can't fold the additions into the calling loop.
    [[gnu::noinline]] void OnRaise(int value) { Sum += value; }
    int Sum = 0;
};

void EventRaise(benchmark::State& state) {
    std::vector<Listener> listeners(state.range(0));
    ActionNative<int> event;
    // The event gets pointers into the vector, which therefore must not grow afterwards.
    for (Listener& listener : listeners) event += Method<&Listener::OnRaise>(&listener);
    for (auto _ : state) {
        event.SafeInvoke(1);
        benchmark::ClobberMemory();
    }
}
void EventRaise_vs_functions(benchmark::State& state) {
    std::vector<Listener> listeners(state.range(0));
    std::vector<std::function<void(int)>> functions;
    for (Listener& listener : listeners) functions.push_back([&listener](int value) { listener.OnRaise(value); });
    for (auto _ : state) {
        for (const auto& function : functions) function(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(EventRaise)->Arg(0)->Arg(1)->Arg(8);
BENCHMARK(EventRaise_vs_functions)->Arg(0)->Arg(1)->Arg(8);

/// A panel subscribes and unsubscribes while `range` other listeners stay subscribed.
void EventSubscribe(benchmark::State& state) {
    std::vector<Listener> listeners(state.range(0));
    ActionNative<int> event;
    for (Listener& listener : listeners) event += Method<&Listener::OnRaise>(&listener);
    Listener panel;
    for (auto _ : state) {
        event += Method<&Listener::OnRaise>(&panel);
        // Restores the initial number of handlers. Otherwise the event would grow with the
        // iterations.
        event -= Method<&Listener::OnRaise>(&panel);
    }
}
BENCHMARK(EventSubscribe)->Arg(0)->Arg(100);

}
