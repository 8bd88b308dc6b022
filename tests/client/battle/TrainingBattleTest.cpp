/*
 * Plays simulated battles against bots and checks spawning, bot activity, respawn delays, queued
 * strikes, portraits and logged results. Tests begin with a battle that is already set up, and
 * those that need another call EndBattle before BeginBattle. RunUntil lets battle time pass until
 * its condition holds or the given seconds have run out, so a condition that returns false is
 * simply a pause. What happens during that time is collected by lambdas on the battle's events and
 * checked afterwards.
 */
#include "client/battle/TrainingBattle.h"

#include "client/battle/session/HostLog.h"
#include "client/battle/session/RespawnControllerClient.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"

#include <gmock/gmock.h>

namespace {

TEST_F(TrainingBattleTest, IsFoughtToItsEnd) {
    EXPECT_EQ(Battle->Team1->Players.Count(), 3);
    EXPECT_EQ(Battle->Team2->Players.Count(), 3);

    // The player controls the hero as soon as it has spawned.
    const CharacterHuman& hero = SpawnHero();
    const Vector3f start = hero.Position();
    // The target is 4 units away but the check only asks for more than 2, so the hero needn't
    // arrive within the 5 seconds.
    Battle->InputController()->SetPointTarget(start + Vector3f(4, 0, 0), /*spawnTerrainFlag*/ true);
    EXPECT_TRUE(RunUntil(5, [&] { return Vector3f::Distance(hero.Position(), start) > 2; }));

    // The bots must fight, and none may stand idle for long.
    int32_t botDeaths = 0;
    Handlers.Add(Battle->BattleController->CharacterManager->EventCharacterDead,
                 [&](Character& character, const PunchInfo&) { botDeaths += character.IsBotAccountCharacter(); });
    // Holds, for each character, the position and time at which its current rest began.
    // try_emplace leaves an existing entry alone, so slow movement counts as soon as it adds up to
    // more than 1 unit.
    std::map<uint32_t, std::pair<Vector3f, float>> lastMoves;
    float longestRest = 0;
    EXPECT_TRUE(RunUntil(200, [&] {
        for (const auto& character : Battle->BattleController->CharacterManager->Humans()) {
            auto& [position, time] = lastMoves.try_emplace(character->UID(), character->Position(), Now).first->second;
            // The player's hero gets a fresh entry in every frame, so its idleness doesn't count.
            // A bot that last moved at 40 s and is still within 1 unit at 65 s gives a rest of 25,
            // which is below the limit of 30.
            if (!character->IsBotAccountCharacter() || Vector3f::Distance(position, character->Position()) > 1)
                std::tie(position, time) = std::pair(character->Position(), Now);
            longestRest = std::max(longestRest, Now - time);
        }
        return Battle->SessionState() == BattleSessionState::BattleFinished;
    }));
    EXPECT_GT(botDeaths, 0);
    EXPECT_LT(longestRest, 30);
    EXPECT_EQ(Village.ResultRowCount, 1) << "bots get no result";
    EXPECT_TRUE(Village.EndReason);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(TrainingBattleTest, TheNextHeroCanSpawnSomeTimeAfterADeath) {
    CharacterHuman& hero = SpawnHero();
    auto& respawns = Battle->RespawnControllerClient();
    std::vector<int32_t> freeSlots;
    Subscriptions events;
    events.Add(respawns.EventLocalRespawnTimerFinished, [&](int32_t slot) { freeSlots.push_back(slot); });
    Kill(hero);
    const float respawnTime = respawns.GetRemainingRespawnTime(Battle->AccountID(), 0);
    EXPECT_GT(respawnTime, 5);
    // Stops half a second before the timer ends, and the next pause passes its end. With a respawn
    // time of 10, the checks happen at about 9.5 and 10.5 seconds.
    RunUntil(respawnTime - 0.5f, [] { return false; });
    EXPECT_TRUE(respawns.IsSlotReserved(0));
    EXPECT_THAT(freeSlots, testing::IsEmpty());
    RunUntil(1, [] { return false; });
    EXPECT_FALSE(respawns.IsSlotReserved(0));
    EXPECT_THAT(freeSlots, testing::ElementsAre(0));
}

/// The animation of an ability goes on after its hit.
TEST_F(TrainingBattleTest, AStrikePressedDuringAnAbilityFollowsItUnlessTheBattleIsDecided) {
    for (const bool isDecided : {false, true}) {
        if (isDecided) {
            EndBattle();
            BeginBattle({});
        }
        // The second round runs in a new battle, so the hero and the input controller are looked
        // up in each round instead of being kept.
        CharacterHuman& hero = SpawnHero();
        InputController& input = *Battle->InputController();
        const auto isStriking = [&] { return hero.Locomotion().GetCurComboTaskAction() == CharacterAction::Attack2; };
        ASSERT_TRUE(input.WantActivateAbility(*hero.Abilities[0]));
        ASSERT_TRUE(RunUntil(3, [&] { return hero.IsAnimatedAbilityAnimate(); }));
        RunUntil(0.5f, [] { return false; });
        ASSERT_TRUE(hero.IsAnimatedAbilityAnimate());
        EXPECT_TRUE(input.SetState(CharacterAction::Attack2, 1));
        // The battle is decided after the strike was accepted, so this covers a strike that is
        // already waiting when the winner is set.
        if (isDecided) Battle->SessionController->SetTeamWin(hero.TeamUID(), BattleEndReason::TeamSurrendered);
        EXPECT_TRUE(RunUntil(10, [&] { return !hero.IsAnimatedAbilityAnimate(); }));
        // In a decided battle, RunUntil has to run out and return false.
        EXPECT_EQ(RunUntil(0.5f, isStriking), !isDecided);
    }
}

TEST_F(TrainingBattleTest, BotsHaveDifferentPortraits) {
    EndBattle();
    Village.TotalBattles = 100; // the bots of the first battles are chosen differently
    BeginBattle({});
    std::set<AvatarType> portraits;
    // The player's own portrait is left out, since it could make the set larger even if all bots
    // looked the same.
    for (const auto& [account, player] : Battle->PlayersGameplayInfo)
        if (account != Battle->AccountID()) portraits.insert(player->Avatar.Type);
    EXPECT_GT(portraits.size(), 1);
}

/// Collects the points that the events for analytics contain.
struct LoggedPoints : IHostLog {
    void SendLogEventToHost(ZR_Core::LogEventData event) override {
        // With the data [name, x, battle_points, 7], the match is at i = 2 and 7 is stored. Steps
        // of 2 keep values from being read as names.
        for (int32_t i = 0; i < event.EventData.Count(); i += 2) // names and values take turns
            if (event.EventData[i].Get<std::string>() == "battle_points")
                Points.push_back(event.EventData[i + 1].Get<int32_t>());
    }
    std::vector<int32_t> Points;
    // Declared after Points, so the list exists before events can arrive and is destroyed after
    // the registration.
    const BX::Core::Registered<IHostLog> m_registered{*this};
};

TEST_F(TrainingBattleTest, TheFirstTutorialBattleIsLoggedAsAVictory) {
    EXPECT_TRUE(RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; }));
    const LoggedPoints log;
    Battle->LogBattleResults(/*isBattleWithRewards*/ false, /*firstTutorial*/ true);
    EXPECT_THAT(log.Points,
                testing::ElementsAre(Battle->BattleSettings().VictoryPoints, Battle->BattleSettings().VictoryPoints))
        << "two events contain the points";
}

}
