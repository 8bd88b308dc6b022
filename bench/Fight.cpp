/*
 * Times one step of a battle with 40 or 400 characters, after checking that 300 steps in a row
 * don't allocate.
 */
#include "game/battle/Fight.h"

#include "AllocationTracker.h"

#include <benchmark/benchmark.h>

namespace {

/// A tick of a battle in which all characters fight in pairs. It must not allocate.
void FightTick(benchmark::State& state) {
    constexpr float Damage = 0; // all fighters survive
    Fight fight;
    BXList<CharacterHuman*> fighters;
    for (int64_t i = 0; i < state.range(0); ++i) {
        const bool isFirst = i % 2 == 0;
        // Both members of a pair get the same position here, 20 pairs to a row. For example, 44
        // and 45 get x = 22 % 20 * 3 = 6 and z = 1 * 4; then 45 moves to z = 5.2 and faces 44.
        const Vector3f position{static_cast<float>(i / 2 % 20) * 3, 0, static_cast<float>(i / 40) * 4};
        fighters.Add(&fight.Add(CharacterViewType::Swordsman, isFirst ? TeamType::Team1 : TeamType::Team2,
                                isFirst ? position : position + Vector3f{0, 0, 1.2f},
                                isFirst ? Vector3f::forward : -Vector3f::forward, Damage));
    }
    const auto tick = [&] {
        for (CharacterHuman* fighter : fighters) fighter->StateController().SetState(CharacterAction::Attack1, true);
        fight.Run(Fight::Step);
    };
    // Lets buffers grow to their lasting size before allocations are counted.
    for (int i = 0; i < 300; ++i) tick();
    const uint64_t before = ThreadAllocations();
    for (int i = 0; i < 300; ++i) tick();
    if (ThreadAllocations() != before) state.SkipWithError("A tick allocates memory.");
    for (auto _ : state) tick();
}

BENCHMARK(FightTick)->Arg(40)->Arg(400);

}
