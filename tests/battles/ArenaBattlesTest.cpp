#include "app/sound/SoundManager.h"
#include "arena/scenario/ControlPoint.h"
#include "battles/BattleWatch.h"
#include "client/battle/WholeBattle.h"
#include "engine/scene/Scene.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"

namespace ZR_EngineLauncher::Client {
namespace {

using Goals = std::set<std::string>;

/// What the heroes of both teams have reached so far.
void Look(Goals& reached) {
    const BattleController& battle = *Main().BattleController();
    const auto note = [&](const char* goal, bool isReached) {
        if (isReached) reached.insert(goal);
    };
    note("gate broken", battle.BreakableManager->Objects.Exists([](const auto& breakable) {
        return dynamic_cast<const ZR_Core::World::BreakableGate*>(breakable.Get()) && breakable->IsDestroy();
    }));
    note("barred gate opened", battle.InteractivObjectManager->GetObjects<ZR_Core::Interactive::KeyGate>().Exists(
                                   [](const auto& gate) { return gate->IsOpened; }));
    note("torch lit", battle.CharacterManager->Humans().Exists([](const auto& hero) { return hero->HasTorch(); }));
    note("ship burned", battle.DrakarManager->Objects.Exists([](const auto& ship) { return ship->IsDestroyed; }));
    const bool hasHammer(battle.CharacterManager->TryGetCharacterWithEffect(CharacterEffectType::ThorHammerAura));
    note("hammer taken", hasHammer);
    note("hammer lost", !hasHammer && reached.contains("hammer taken"));
    for (const auto& place : engine::Scene::FindAll<Vevozu::Engine::ControlPoint>())
        note("sacred place taken", place->ControllingTeam() != TeamType::Neutral);
    const auto& scenario = *Main().SceneController()->ScenarioManager();
    note("village defended by team 1", !scenario.CanRobBuildings(TeamType::Team1));
    note("village defended by team 2", !scenario.CanRobBuildings(TeamType::Team2));
}

struct ArenaBattlesTest : WholeBattle, testing::WithParamInterface<std::pair<ArenaType, Goals>> {};

TEST_P(ArenaBattlesTest, ReachTheirGoalsAndEnd) {
    const auto& [arena, goals] = GetParam();
    WaitUntilLoaded();
    if (arena != Main().Session()->ArenaType()) {
        auto& workflow = MainManager::Instance().Workflow();
        workflow.EndBattle();
        const auto silence = SoundManager::Instance().UnloadBattleSounds();
        while (!silence.IsCompleted()) Step();
        workflow.LoadTutorialBattle(BattleMode::Training, arena);
        WaitUntilLoaded();
    }
    Goals reached;
    float& end = Main().Session()->SessionController->EndBattleTime;
    const float usualEnd = std::exchange(end, 2 * end); // chance may keep all of them from the ships for long
    EXPECT_TRUE(RunUntil(500, [&] {
        Look(reached);
        if (std::ranges::includes(reached, goals)) end = usualEnd;
        return IsIn(BattleSessionState::BattleFinishing);
    }));
    std::puts(BattleWatch::Result(0).c_str());
    EXPECT_THAT(reached, testing::IsSupersetOf(goals));
    EXPECT_TRUE(RunUntil(30, [] { return IsIn(BattleSessionState::BattleFinished); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(
    All, ArenaBattlesTest,
    testing::Values(std::pair(ArenaType::Breendalen, Goals{"gate broken", "torch lit", "ship burned"}),
                    std::pair(ArenaType::Lindisfarne, Goals{"barred gate opened", "torch lit", "ship burned"}),
                    std::pair(ArenaType::Paris,
                              Goals{"sacred place taken", "village defended by team 1", "village defended by team 2"}),
                    std::pair(ArenaType::Trollheim, Goals{"hammer taken", "hammer lost"}),
                    std::pair(ArenaType::Nemeton, Goals{"sacred place taken"})),
    [](const auto& info) { return base::EnumText(info.param.first); });

}
}
