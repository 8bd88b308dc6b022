/*
 * Compares base::Ref and base::Weak with std::shared_ptr and std::weak_ptr in three operations:
 * creating an object, copying a reference and locking a weak one. The pairs for copying share one
 * template, so that their loops are the same.
 */
#include "base/Object.h"

#include <benchmark/benchmark.h>

namespace {

struct Shared : base::Object {
    int Value = 1;
};

template <class Reference> void Copy(benchmark::State& state, const Reference& reference) {
    // The copy is destroyed at the end of each iteration, so the time includes releasing the
    // reference. The caller's reference keeps the object alive, so nothing is freed here.
    for (auto _ : state) {
        Reference copy = reference;
        benchmark::DoNotOptimize(copy);
    }
}

void RefMake(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(base::Make<Shared>());
}
void RefMake_vs_shared_ptr(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(std::make_shared<int>(1));
}
void RefCopy(benchmark::State& state) { Copy(state, base::Make<Shared>()); }
void RefCopy_vs_shared_ptr(benchmark::State& state) { Copy(state, std::make_shared<int>(1)); }

void WeakLock(benchmark::State& state) {
    const auto object = base::Make<Shared>();
    const base::Weak<Shared> weak(object);
    for (auto _ : state) benchmark::DoNotOptimize(weak.Lock());
}
void WeakLock_vs_weak_ptr(benchmark::State& state) {
    const auto object = std::make_shared<int>(1);
    const std::weak_ptr<int> weak(object);
    for (auto _ : state) benchmark::DoNotOptimize(weak.lock());
}

BENCHMARK(RefMake);
BENCHMARK(RefMake_vs_shared_ptr);
BENCHMARK(RefCopy);
BENCHMARK(RefCopy_vs_shared_ptr);
BENCHMARK(WeakLock);
BENCHMARK(WeakLock_vs_weak_ptr);

}
