/*
 * Measures what a frame of many small components costs in a headless application, and compares it
 * with bare loops over the same work. The component and both comparisons call the same
 * Fall::Advance, so the differences between their times are the cost of what surrounds it: the
 * engine, a plain vector or virtual calls. Two further benchmarks time making objects from a
 * template and starting the application.
 */
#include "engine/scene/Scene.h"

#include "base/Describe.h"
#include "engine/app/Application.h"
#include "engine/template/Instantiate.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

constexpr float FrameTime = 0.01f; // only every second frame has a physics step

/// The work of a small component in a frame.
struct Fall {
    float Height = 100;
    float Speed = 0;
    void Advance() {
        Speed -= 9.81f * FrameTime;
        Height += Speed * FrameTime;
        // Starting again at 100 keeps the numbers bounded however many iterations run. A fall
        // takes about 4.5 s, or 450 frames.
        if (Height < 0) Height = 100, Speed = 0;
    }
};

struct Stone : engine::Component {
    ::Fall Fall;
    float Weight = 1;
    RECORD(Stone)

private:
    void OnFrame() override { Fall.Advance(); }
};
DESCRIBE(Stone, Base<engine::Component>, Weight)

void SceneFrame(benchmark::State& state) {
    constexpr size_t MaxBytes = 600; // per object with one component
    engine::Application application({.IsHeadless = true});
    const size_t memoryBefore = mallinfo2().uordblks;
    for (int i = 0; i < state.range(0); ++i) engine::Scene::Create("stone").Add<Stone>();
    // The first frame runs before memory is read again, so that whatever it allocates for the
    // objects counts too.
    application.Step(FrameTime);
    const size_t bytes = (mallinfo2().uordblks - memoryBefore) / state.range(0);
    if (bytes > MaxBytes) state.SkipWithError("Objects take too much memory.");
    for (auto _ : state) application.Step(FrameTime);
}

void SceneFrame_vs_vector(benchmark::State& state) {
    std::vector<Fall> stones(state.range(0));
    for (auto _ : state) {
        for (Fall& stone : stones) stone.Advance();
        // Makes the compiler assume that memory is read here, so it can't drop the writes.
        benchmark::ClobberMemory();
    }
}

void SceneFrame_vs_pointers(benchmark::State& state) {
    struct Ticker {
        virtual ~Ticker() = default;
        virtual void Tick() = 0;
    };
    struct Falling : Ticker {
        ::Fall Fall;
        void Tick() override { Fall.Advance(); }
    };
    std::vector<std::unique_ptr<Ticker>> stones;
    for (int i = 0; i < state.range(0); ++i) stones.push_back(std::make_unique<Falling>());
    for (auto _ : state)
        for (const auto& stone : stones) stone->Tick();
}

base::Ref<engine::SceneObject> MakeTemplate(int64_t count) {
    const auto root = base::Make<engine::SceneObject>();
    // The root counts as one of the objects: 50 gives 49 stones.
    for (int64_t i = 0; i < count - 1; ++i) root->AddChild(base::Make<engine::SceneObject>()).Add<Stone>();
    return root;
}

void SceneInstantiate(benchmark::State& state) {
    engine::Application application({.IsHeadless = true});
    const auto pile = MakeTemplate(state.range(0));
    for (auto _ : state) {
        engine::DestroyNow(engine::Instantiate(*pile));
        application.Step(0);
    }
}

void SceneStart(benchmark::State& state) {
    for (auto _ : state) {
        engine::Application application({.IsHeadless = true});
        application.Step(0);
    }
}

BENCHMARK(SceneFrame)->Arg(10000);
BENCHMARK(SceneFrame_vs_vector)->Arg(10000);
BENCHMARK(SceneFrame_vs_pointers)->Arg(10000);
BENCHMARK(SceneInstantiate)->Arg(50);
BENCHMARK(SceneStart)->UseRealTime();

}
