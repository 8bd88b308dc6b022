#include "FrameCosts.h"
#include "arena/scenario/RespawnPoint.h"
#include "arena/scenario/ScenarioManager.h"
#include "client/battle/WholeBattle.h"
#include "client/battle/session/SingleBattleSession.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"

#include <benchmark/benchmark.h>

// A battle as players experience it, including graphics, user interface and sound.

namespace {

/// The arena Breendalen, with NPCs added to the heroes until there are `fighters` characters.
struct Arena : ClientProgram {
    static constexpr double FrameTime = 1.0 / 60;

    explicit Arena(int64_t fighters) : ClientProgram(Vector2i{1280, 720}) {
        BX::Core::RandomUtils::Seed(1);
        WaitUntilLoaded();
        FrameCosts::ChooseQuality();
        BattleRenderer::Instance().IsCutscene = true; // switches the camera off: nothing has to be drawn yet
        const int32_t me = GameProgram().Session()->GetLocalPlayerSessionInfo().AccountID;
        // A bot controls the player's hero.
        GameProgram().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(me);
        RunUntil(30, [] { return IsBattleInState(BattleSessionState::Battle); });
        RunUntil(10, [] { return false; }); // until the teams meet
        while (LivingFighterCount() < fighters) AddFighter();
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans()) human->SetGodMode(true);
        RunUntil(4, [] { return false; }); // until the added fighters have joined in
        BattleRenderer::Instance().IsCutscene = false;
        for (int i = 0; i < 30; i++) Step(FrameTime);    // prepares everything that is visible for the first time
        engine::MainThreadWork::IsDeterministic = false; // files are read on other threads, as in the game
    }
    static int64_t LivingFighterCount() {
        return std::ranges::count_if(GameProgram().BattleController()->CharacterManager->Humans(),
                                     [](const auto& human) { return human->Alive; });
    }

private:
    /// Uses the spawn points of the scenario's NPCs in turn.
    void AddFighter() {
        std::vector<RespawnPoint*> points;
        for (const auto& point : Vevozu::Engine::ScenarioSettings::Active->_respawnPoints)
            if (!point->IsForPlayers()) points.push_back(point.Get());
        ZR_Core::CharacterRespawnData data = points[m_next++ % points.size()]->ToRespawnData();
        GameProgram().Session()->RespawnControllerServer()->RespawnNPC(data);
        Step();
    }
    size_t m_next = 0;
};

void BattleFrame(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    Arena arena(state.range(0));
    FrameCosts::Measure(state, [&] { arena.Step(Arena::FrameTime); });
    if (!arena.Errors.empty()) return state.SkipWithError(arena.Errors[0].c_str());
    if (Arena::LivingFighterCount() < state.range(0)) state.SkipWithError("There are too few fighters.");
}
BENCHMARK(BattleFrame)->Arg(40)->Iterations(FrameCosts::IsDrawn() ? 30 : 600);

}
