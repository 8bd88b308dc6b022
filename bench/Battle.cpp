#include "client/battle/TrainingBattle.h"
#include "game/characters/CharacterManager.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

/// A second of a battle of 12 heroes and 40 people, all of whom bots decide for, in 30 steps. It must take 25 ms at
/// most, so that one core carries 40 battles, and no more memory in the end than after a minute.
void BattleSecond(benchmark::State& state) {
    constexpr int32_t People = 40;
    TrainingBattle field(1.0f / 30);
    field.Village.TotalBattles = 100;
    field.Begin({.BattleTime = 3600, .People = People});
    field.RunUntil(60, [] { return false; });
    const size_t before = mallinfo2().uordblks;
    int64_t fighters = 0;
    for (auto _ : state) {
        field.RunUntil(1, [] { return false; });
        fighters += field.BattleController()->CharacterManager->Humans().Count();
    }
    state.counters["fighters"] = static_cast<double>(fighters) / static_cast<double>(state.iterations());
    state.counters["KB more"] = (static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before)) / 1024;
}

BENCHMARK(BattleSecond)->Unit(benchmark::kMillisecond)->Iterations(600);

}
