/*
 * Times three queries on a hero who has 20 effects running. HeroQuery starts the effects, then
 * repeatedly calls the lambda that a BENCHMARK_CAPTURE passes in, and compares the thread's
 * allocation count before and after the loop.
 */
#include "AllocationTracker.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectFight.h"
#include "game/effects/formulas/DamageCalculator.h"

#include <benchmark/benchmark.h>

namespace {

/// Asks a hero with 20 effects for a value that depends on them.
template <class Ask> void HeroQuery(benchmark::State& state, Ask ask) {
    EffectFight fight;
    using enum CharacterEffectType;
    for (const auto type :
         {Lion01,    Bull01,        Elephant01, Coyote01,       Puma01,     Jaguar01,     Reflection01,
          Vampirism, Detector,      Health,     Damage,         Experience, Perceptive,   Defence,
          Might,     Concentration, Stone01,    Regeneration01, Shield,     Athleticism01})
        fight.Start(type);
    // With fewer effects, the query would have less to do and the time would look too good, so the
    // benchmark ends before its loop.
    if (fight.Hero->CharacterEffects.Count() < 20) return state.SkipWithError("Not all effects run.");
    // Read after the setup, so that allocations by Start don't count.
    const uint64_t before = ThreadAllocations();
    for (auto _ : state) benchmark::DoNotOptimize(ask(*fight.Hero));
    if (ThreadAllocations() != before) state.SkipWithError("The query allocates memory.");
}

BENCHMARK_CAPTURE(HeroQuery, Ability, [](CharacterHuman& hero) { return hero.CharacterEffects[0]->GetBonusPower(); });
BENCHMARK_CAPTURE(HeroQuery, MaxHealth, [](CharacterHuman& hero) { return hero.HealthController->MaxHealth(); });
BENCHMARK_CAPTURE(HeroQuery, TotalDamage, [](CharacterHuman& hero) {
    return CharacterDamageCalculator(hero, *hero.MainWeapon(), nullptr).TotalDamage();
});

}
