#include "WaitUntil.h"
#include "app/sound/SoundManager.h"
#include "arena/scenario/ControlPoint.h"
#include "battles/BattleMonitor.h"
#include "client/battle/WholeBattle.h"
#include "engine/scene/Scene.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/EffectTypes.h"

#include <fmt/format.h>

namespace ZR_EngineLauncher::Client {
namespace {

using Goals = std::set<std::string>;

/// The goals that the heroes of both teams have reached so far, and after how many seconds.
struct BattleProgress {
    std::map<std::string, float> ReachedGoals;

    bool IsReached(const std::string& goal) const { return ReachedGoals.contains(goal); }
    bool AreReached(const Goals& goals) const {
        return std::ranges::all_of(goals, [&](const auto& goal) { return IsReached(goal); });
    }
    void Update() {
        using ZR_Core::Interactive::KeyGate;
        const BattleController& battle = *GameProgram().BattleController();
        const auto recordGoal = [&](const char* goal, bool isReached) {
            if (isReached) ReachedGoals.try_emplace(goal, battle.CurrBattleTime());
        };
        recordGoal("end", ClientProgram::IsBattleInState(BattleSessionState::BattleFinishing));
        recordGoal("gate broken", battle.BreakableManager->Objects.Exists([](const auto& breakable) {
            return dynamic_cast<const ZR_Core::World::BreakableGate*>(breakable.Get()) && breakable->IsDestroy();
        }));
        const auto keyGates = battle.InteractivObjectManager->GetObjects<KeyGate>();
        recordGoal("barred gate open", keyGates.Exists([](const auto& gate) { return gate->IsOpened; }));
        recordGoal("barred gate opened with its key",
                   keyGates.Exists([](const auto& gate) { return gate->IsOpened && gate->KeyUID != NoUID; }));
        recordGoal("torch lit",
                   battle.CharacterManager->Humans().Exists([](const auto& hero) { return hero->HasTorch(); }));
        recordGoal("ship burned",
                   battle.DrakarManager->Objects.Exists([](const auto& ship) { return ship->IsDestroyed; }));
        const bool hasHammer(battle.CharacterManager->TryGetCharacterWithEffect(CharacterEffectType::ThorHammerAura));
        recordGoal("hammer taken", hasHammer);
        recordGoal("hammer lost", !hasHammer && IsReached("hammer taken"));
        for (const auto& controlPoint : engine::Scene::FindAll<Vevozu::Engine::ControlPoint>())
            recordGoal("sacred place taken", controlPoint->ControllingTeam() != TeamType::Neutral);
        const auto& scenario = *GameProgram().SceneController()->ScenarioManager();
        // The team that defends the village can't rob it.
        recordGoal("village defended by team 1", !scenario.CanRobBuildings(TeamType::Team1));
        recordGoal("village defended by team 2", !scenario.CanRobBuildings(TeamType::Team2));
    }
    std::string ToString() const {
        std::string text = "COURSE";
        for (const auto& [goal, seconds] : ReachedGoals) text += fmt::format(", {} {:.0f} s", goal, seconds);
        return text;
    }
};

/// The third battle of a new player: the first in which bots burn ships.
struct ArenaBattlesTest : WholeBattle, testing::WithParamInterface<std::pair<ArenaType, Goals>> {
    ArenaBattlesTest() { SetBattlesPlayed(2); }
    /// Loads a battle in this arena, instead of the current one.
    void LoadBattle(ArenaType arena) {
        auto& workflow = MainManager::Instance().Workflow();
        workflow.EndBattle();
        const auto unloading = SoundManager::Instance().UnloadBattleSounds();
        WaitUntil([&] { return unloading.IsCompleted(); }, [&] { Step(); });
        workflow.LoadTutorialBattle(BattleMode::Training, arena);
        WaitUntilLoaded();
    }
    /// In two of three battles, the first hero with the hammer would keep it to the end.
    static void KillFirstHammerHolder(const BattleProgress& progress) {
        const BattleController& battle = *GameProgram().BattleController();
        const auto holder = battle.CharacterManager->TryGetCharacterWithEffect(CharacterEffectType::ThorHammerAura);
        if (holder && !progress.IsReached("hammer lost") &&
            battle.CurrBattleTime() > progress.ReachedGoals.at("hammer taken") + 20)
            Kill(*holder);
    }
    /// Runs the battle to its end.
    BattleProgress Fight() {
        BattleProgress progress;
        EXPECT_TRUE(RunUntil(500, [&] {
            progress.Update();
            KillFirstHammerHolder(progress);
            return IsBattleInState(BattleSessionState::BattleFinishing);
        }));
        // `progress` already contains the length of the battle, as the time of the goal "end".
        std::puts((BattleMonitor::DescribeResult(/*seconds*/ 0) + "\n" + progress.ToString()).c_str());
        EXPECT_TRUE(RunUntil(30, [] { return IsBattleInState(BattleSessionState::BattleFinished); }));
        return progress;
    }
};

/// By chance, both teams miss a goal in many battles, but hardly ever in three in a row.
TEST_P(ArenaBattlesTest, ReachTheirGoalsAndEnd) {
    const auto& [arena, goals] = GetParam();
    BattleProgress progress;
    for (int battle = 0; battle < 3 && !progress.AreReached(goals) && Errors.empty(); battle++) {
        WaitUntilLoaded(); // battles start by themselves, in Breendalen
        if (arena != GameProgram().Session()->ArenaType()) LoadBattle(arena);
        progress = Fight();
    }
    EXPECT_TRUE(progress.AreReached(goals)) << progress.ToString();
    EXPECT_THAT(Errors, testing::IsEmpty());
}

const Goals SiegeGoals{"gate broken", "barred gate opened with its key", "torch lit", "ship burned"};

INSTANTIATE_TEST_SUITE_P(
    All, ArenaBattlesTest,
    testing::Values(std::pair(ArenaType::Breendalen, SiegeGoals), std::pair(ArenaType::Lindisfarne, SiegeGoals),
                    std::pair(ArenaType::Paris,
                              Goals{"sacred place taken", "village defended by team 1", "village defended by team 2"}),
                    std::pair(ArenaType::Trollheim, Goals{"hammer taken", "hammer lost"}),
                    std::pair(ArenaType::Nemeton, Goals{"sacred place taken"})),
    [](const auto& info) { return base::EnumText(info.param.first); });

}
}
