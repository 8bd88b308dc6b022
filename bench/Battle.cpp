#include "Row.h"
#include "client/battle/TrainingBattle.h"
#include "game/characters/CharacterManager.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

constexpr int32_t Heroes = 12, Villagers = 40;

/// An endless battle with all participants, in which all characters survive.
struct EndlessBattle : TrainingBattle {
    EndlessBattle() : TrainingBattle(1.0f / 30) {
        Village.TotalBattles = 100; // in their first battles, players have only one hero at a time
        BeginBattle({.BattleTime = 36000, .VillagerCount = Villagers});
        RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; });
        SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
        Drakar& ship = *BattleController()->DrakarManager->GetCharacterDrakar(me.AccountID);
        for (const int32_t slot : {0, 1})
            Battle->InputController()->SetNextPlayerToSpawn(me, *ship.Characters[slot], slot, /*fromBot*/ false,
                                                            /*changeSoulIfNeeded*/ false);
        Fight(60);
    }
    void Fight(float seconds) {
        RunUntil(seconds, [&] {
            // Must be repeated, since robbing a house makes a character vulnerable again.
            for (const auto& human : BattleController()->CharacterManager->Humans()) human->SetGodMode(true);
            return false;
        });
    }
    /// There may be more villagers than at the start, since robbed houses can add some.
    bool IsFull() const {
        int32_t heroes = 0, villagers = 0;
        for (const auto& human : BattleController()->CharacterManager->Humans())
            if (!human->Dead()) (human->IsNPC() ? villagers : heroes)++;
        return Battle->SessionState() == BattleSessionState::Battle && heroes >= Heroes && villagers >= Villagers;
    }
};

/// Simulates a second of a battle in 30 steps. The limit allows 40 battles per core.
void BattleSecond(benchmark::State& state) {
    Row::LimitTime(state, 0.025);
    EndlessBattle field;
    const auto usedMemory = [] { return static_cast<int64_t>(mallinfo2().uordblks); };
    const int64_t memoryBefore = usedMemory();
    for (auto _ : state) {
        field.Fight(1);
        if (!field.IsFull()) return state.SkipWithError("the battle doesn't run, or there are too few fighters");
    }
    // Some growth is normal, since objects that leave the battle are only freed at its end.
    if (usedMemory() - memoryBefore > state.iterations() * 4096)
        state.SkipWithError("the battle takes more and more memory");
}

BENCHMARK(BattleSecond)->Unit(benchmark::kMillisecond)->Iterations(600)->UseRealTime();

}
