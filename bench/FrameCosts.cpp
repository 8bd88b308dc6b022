#include "FrameCosts.h"

#include "AllocationTracker.h"
#include "Clocks.h"
#include "Row.h"
#include "client/presentation/quality/QualityManager.h"
#include "engine/app/AllocatorSettings.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <vector>

#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

namespace {

int64_t DrawCalls = 0;

/// Replaces an OpenGL function with one that also counts its calls.
template <auto& Function> void Count() {
    static auto function = Function;
    Function = [](auto... values) {
        ++DrawCalls;
        function(values...);
    };
}
/// Starts counting draw calls. One call may draw several meshes, or one mesh at several positions.
void CountDrawCalls() {
    static bool areCounted = false;
    if (std::exchange(areCounted, true)) return;
    Count<epoxy_glDrawElements>();
    Count<epoxy_glDrawElementsInstanced>();
    Count<epoxy_glMultiDrawElements>();
    Count<epoxy_glDrawArrays>();
}

/// Returns the percentile of the values.
template <class T> T Percentile(std::vector<T> values, size_t percent) {
    std::ranges::sort(values);
    return values[(values.size() - 1) * percent / 100];
}

}

void FrameCosts::ChooseDriver() {
    engine::AllocatorSettings::Configure(); // as in the game
    setenv("GALLIUM_NOOP", "1", 0);         // the null driver, unless the variable is already set
    // Avoids waiting for a driver thread. With one, Mesa 22.3 would also crash sooner or later: its null driver
    // allocates too little memory for what such a thread writes.
    setenv("GALLIUM_THREAD", "0", 1);
}

bool FrameCosts::IsDrawn() {
    const char* noop = std::getenv("GALLIUM_NOOP");
    return noop && noop == std::string_view("0");
}

void FrameCosts::ChooseQuality() {
    const char* wanted = std::getenv("QUALITY");
    if (!wanted) return;
    QualityManager& quality = QualityManager::Instance();
    quality.SetPendingSettings(quality.AvailableSettings()[std::atoi(wanted)]);
    quality.ApplyPendingSettings();
}

void FrameCosts::Measure(benchmark::State& state, const std::function<void()>& runFrame) {
    CountDrawCalls();
    std::vector<double> times; // in milliseconds
    std::vector<uint64_t> allocations;
    std::vector<int64_t> draws;
    std::optional<AllocationTracker> allocationTracker;
    if (std::getenv("ALLOCATIONS")) allocationTracker.emplace(); // prints where memory is allocated
    for (auto _ : state) {
        const double start = ThreadCpuSeconds();
        const uint64_t allocated = ThreadAllocations();
        const int64_t drawCalls = DrawCalls;
        runFrame();
        allocations.push_back(ThreadAllocations() - allocated);
        times.push_back((ThreadCpuSeconds() - start) * 1000);
        draws.push_back(DrawCalls - drawCalls);
    }
    allocationTracker.reset();
    const auto limit = [](double value) { return IsDrawn() ? std::numeric_limits<double>::infinity() : value; };
    Row::Add(state, "ms, 50th percentile", Percentile(times, 50), limit(4));
    Row::Add(state, "ms, 99th percentile", Percentile(times, 99));
    Row::Add(state, "draw calls", double(Percentile(draws, 99)), limit(300));
    Row::Add(state, "allocations", double(Percentile(allocations, 50)), limit(0));
}
