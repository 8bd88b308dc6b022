#include "Clocks.h"
#include "Row.h"
#include "engine/app/Application.h"
#include "engine/resources/Resources.h"

#include <benchmark/benchmark.h>

namespace {

/// Loads all templates and models of the game in the background, and measures the longest frame: the player must not
/// notice it.
void LongestFrameOfLoading(benchmark::State& state) {
    Row::LimitTime(state, 0.008);
    for (auto _ : state) {
        engine::Application application({.IsHeadless = true});
        std::vector<engine::LoadRequest<engine::SceneObject>> loads;
        for (const char* folder : {"templates", "models", "entity"})
            for (const std::string& path : engine::Resources::PathsIn(folder))
                loads.push_back(engine::Resources::LoadAsync<engine::SceneObject>(path));
        double longest = 0;
        while (!std::ranges::all_of(loads, [](const auto& load) { return load->IsDone(); })) {
            const double start = ThreadCpuSeconds();
            application.Step(0.02);
            longest = std::max(longest, ThreadCpuSeconds() - start);
        }
        state.SetIterationTime(longest);
    }
}

BENCHMARK(LongestFrameOfLoading)->UseManualTime()->Iterations(1);

}
