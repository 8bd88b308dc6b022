#pragma once

#include "UnhandledErrors.h"
#include "app/Program.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "game/battle/FlatField.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterContent.h"

#include <gtest/gtest.h>

/// Runs local battles of three against three, one after another, like the program does, but on a flat field and without
/// a window. The player has two heroes but hasn't spawned them yet.
struct TrainingBattle : IMainManager, FixedStepTime {
    explicit TrainingBattle(float step = 1.0f / 60);
    ~TrainingBattle() override;

    struct Rules {
        float BattleTime = 150;
        /// The number of villagers. If there are any, the battle also has houses, breakable objects, fires, loot, a
        /// grail and a key gate.
        int32_t VillagerCount = 0;
    };
    void BeginBattle(Rules rules);
    static void AddVillagers(LocalBattleSession& battle, int32_t count);
    void EndBattle();
    void Tick();
    template <class Until> bool RunUntil(float seconds, Until condition) {
        for (const float end = Now + seconds; Now < end && !condition();) Tick();
        return condition();
    }

    /// A player whose village has two heroes.
    struct TwoHeroVillage : IBattleVillage {
        Player LocalPlayer() const override;
        int32_t SeasonNumber() const override { return 12; } // when all heroes have been released
        int32_t LeagueNumber() const override { return 1; }
        void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override;

        int32_t TotalBattles = 0; ///< so far; in the first battles, players have only one hero at a time
        int32_t ResultRowCount = 0;
        std::optional<BattleEndReason> EndReason;
    };

    const float Step;
    ::Program<PlainLauncher> Program;
    UnhandledErrors Errors{base::ErrorMessage};
    std::vector<std::string> LoggedErrors;
    TwoHeroVillage Village;
    Subscriptions Handlers;
    base::Ref<TutorialBattleSession> Battle;

    GameState CurrentGameState() const override { return GameState::SingleBattle; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return Battle.Get(); }
    base::Ptr<::BattleController> BattleController() const override { return Battle->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return Battle->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override { return &Battle->BattleSettings(); }
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }

private:
    CharacterContent m_files;
    FlatGround m_ground, m_water;
    std::vector<std::unique_ptr<FlatBody>> m_bodies;
    std::vector<std::unique_ptr<FlatAgent>> m_agents;
    bool m_hasVillage = false;
};

/// A test that starts in a running battle.
struct TrainingBattleTest : testing::Test, TrainingBattle {
    explicit TrainingBattleTest(int32_t totalBattles = 0) {
        Village.TotalBattles = totalBattles;
        BeginBattle({});
    }
    /// Spawns the player's first hero and returns it.
    CharacterHuman& SpawnHero() {
        EXPECT_TRUE(RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; }));
        SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
        Drakar& ship = *Battle->BattleController->DrakarManager->GetCharacterDrakar(me.AccountID);
        InputController& input = *Battle->InputController();
        input.SetNextPlayerToSpawn(me, *ship.Characters[0], /*slot*/ 0, /*fromBot*/ false,
                                   /*changeSoulIfNeeded*/ false);
        EXPECT_TRUE(RunUntil(15, [&] { return input.Player() != nullptr; }));
        return *input.Player();
    }
};
