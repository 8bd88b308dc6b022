/*
 * Plays three scenes in a running battle to check what the player's second hero does while the
 * player controls the first. In each test, BeginToPlay takes the player's hero away from the bot,
 * CompanionOf finds the other hero of the same account, and both are relocated before the battle
 * runs on until an event or a time limit. Two of the tests put the enemies away again at each
 * check, so that fights don't disturb the scene.
 */
#include "client/battle/Ground.h"
#include "client/battle/WholeBattle.h"
#include "client/input/InputController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/characters/respawn/RespawnController.h"

namespace {

struct CompanionsTest : WholeBattle {
    /// Waits until the player has a hero, and turns off the bot that plays for them. Returns the hero.
    CharacterHuman& BeginToPlay() {
        WaitUntilLoaded();
        InputController& input = *MainManager::Instance()->InputController();
        // Both conditions are needed: the battle must be running, and Player() is dereferenced
        // below.
        if (!RunUntil(60, [&] { return IsBattleInState(BattleSessionState::Battle) && input.Player(); }))
            throw base::Exception("The player has no hero.");
        SetBotPlaying(false);
        return *input.Player();
    }
    // The companion is another human with the hero's account ID. Returns null if there is none,
    // which the tests assert against.
    static base::Ptr<CharacterHuman> CompanionOf(const CharacterHuman& hero) {
        const auto* found = GameProgram().BattleController()->CharacterManager->Humans().Find(
            [&](const auto& other) { return other->AccountID() == hero.AccountID() && other != &hero; });
        return found ? base::Ptr<CharacterHuman>(*found) : nullptr;
    }
    // Has to be called repeatedly, since enemies walk back. Those within 5 units of the far corner
    // are left alone, so that they aren't relocated at each check.
    static void KeepEnemiesAway() {
        const Vector3f away{60, 0, 60};
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
            if (human->TeamUID() != GameProgram().Session()->GetPlayerTeam().TeamUID &&
                Vector3f::Distance(human->Position(), away) > 5)
                human->Relocate(away);
    }
};

/// Without an order from the player, a companion pursues its own goals.
TEST_F(CompanionsTest, RobAHouseWhileThePlayerStandsInFrontOfIt) {
    CharacterHuman& hero = BeginToPlay();
    const auto companion = CompanionOf(hero);
    ASSERT_TRUE(companion);
    RobBuilding& house = *GameProgram().BattleController()->RobBuildingController->RobBuildings()[0];
    const Vector3f door = house.Desc->WayPointPosition();
    hero.Relocate(door + Vector3f(0, 0, -5));
    companion->Relocate(door + Vector3f(2, 0, -5));
    EXPECT_TRUE(RunUntil(30, [&] { return house.Character == companion; }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// The player's hero is inactive while it is inside the house.
TEST_F(CompanionsTest, DefendTheirPostWhileThePlayerRobsAHouse) {
    CharacterHuman& hero = BeginToPlay();
    const auto companion = CompanionOf(hero);
    ASSERT_TRUE(companion);
    BattleSessionBase& session = *GameProgram().Session();
    const auto runUntil = [&](double seconds, auto condition) {
        return RunUntil(seconds, [&] {
            KeepEnemiesAway();
            return condition();
        });
    };
    MainManager::Instance()->InputController()->ModifyPlayerAIMode(
        session.GetLocalPlayerSessionInfo(), session.RespawnController()->FindCharacterRespawnSlot(*companion),
        CompanionMode::Defensive);
    // The condition is never true, so this runs for the full two seconds. The place where the
    // companion stands after that is taken as its post.
    runUntil(2, [] { return false; });
    const Vector3f post = companion->Position();
    RobBuilding& house = *GameProgram().BattleController()->RobBuildingController->RobBuildings()[0];
    const Vector3f door = house.Desc->WayPointPosition();
    // With the house this far off, a companion that followed the player to the door couldn't pass
    // the last check, which allows 5 units.
    ASSERT_GT(Vector3f::Distance(post, door), 20);
    hero.Relocate(door + Vector3f(0, 0, -5));
    session.SetTarget(hero, base::Make<RobDoorTarget>(house), /*runToTarget*/ true);
    const Vector3f besidePost = OnGround(post + (door - post).normalized() * 10); // as if a fight had led it there
    // Holds the companion 10 units from its post until the hero is inside, so it can only walk
    // back while the hero is inactive or later. If it stayed there, the last check would fail.
    EXPECT_TRUE(runUntil(30, [&] {
        companion->Relocate(besidePost);
        return !hero.Active();
    }));
    EXPECT_TRUE(runUntil(60, [&] { return hero.Active(); }));
    runUntil(5, [] { return false; });
    EXPECT_LT(Vector3f::Distance(companion->Position(), post), 5);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// The player gives the order as one hero, and then continues as the other one, far away. The first hero is now the
/// companion, and carries out the order.
TEST_F(CompanionsTest, CarryATorchToTheShipThatThePlayerHasChosen) {
    CharacterHuman& bearer = BeginToPlay();
    const auto nextHero = CompanionOf(bearer);
    ASSERT_TRUE(nextHero);
    const BattleController& battle = *GameProgram().BattleController();
    Drakar& ship = *battle.DrakarManager->GetEnemyDrakars(bearer.TeamUID())[0];
    bearer.Relocate(OnGround(0, -12));
    // On the side opposite to the ship: for a ship at a positive X, the next hero stands at -25.
    // So it isn't the one that sets the ship on fire.
    nextHero->Relocate(OnGround(ship.Position().X > 0 ? -25 : 25, -11));
    ZR_Core::Interactive::GiveTorch(bearer);
    // The order must come before ChangeSoul, while the bearer is still the player's hero.
    GameProgram().Session()->SetTarget(bearer, base::Ref<ITarget>(&ship), /*runToTarget*/ true);
    SessionInfoPlayer& player = GameProgram().Session()->GetLocalPlayerSessionInfo();
    MainManager::Instance()->InputController()->ChangeSoul(player, *player.AIs()[0]);
    EXPECT_TRUE(RunUntil(30, [&] {
        KeepEnemiesAway();
        return ship.HealthController->IsBleeding(); // on fire
    }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
