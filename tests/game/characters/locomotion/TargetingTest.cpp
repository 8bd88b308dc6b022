#include "game/battle/Fight.h"
#include "game/characters/TargetTerrain.h"

#include <gmock/gmock.h>

namespace {

using Normal = CharacterModeControllerHumanNormal;

/// A player's hero on an empty field. The tests add enemies.
struct TargetingTest : testing::Test {
    static constexpr float DetectionTime = 0.4f; // after this time, the hero has noticed new enemies

    CharacterHuman& AddEnemy(Vector3f position) {
        CharacterHuman& enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, position, -Vector3f::forward);
        enemy.ForceDetected = true;
        return enemy;
    }
    void Press(CharacterAction action, float value = 1) { Hero.StateController().SetState(action, value); }
    bool IsTarget(const CharacterHuman& enemy) const { return Hero.Target().Get() == &enemy; }

    Fight Field;
    CharacterHuman& Hero =
        Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward, /*damage*/ 1);
    Normal& Mode = *Hero.Locomotion().ModeNormal;
};

TEST_F(TargetingTest, AnAttackFindsTheBestEnemyInReach) {
    AddEnemy({3, 0, 0});
    CharacterHuman& ahead = AddEnemy({0, 0, 4});
    AddEnemy({0, 0, 7});
    Field.Run(DetectionTime);
    EXPECT_EQ(Mode.NextTarget().Get(), &ahead);
    Press(CharacterAction::Attack1);
    Field.Run(0.1f);
    EXPECT_TRUE(IsTarget(ahead)); // the enemy to the side is closer, but the angle counts, too

    Field.Run(2);
    Hero.SetTarget(nullptr);
    // Hides the enemies from the hero: now only their own team sees them.
    for (const auto& human : Field.Battle().CharacterManager->Humans()) human->SetDetected(TeamType::Team2);
    Vector3f direction = Vector3f::forward;
    EXPECT_FALSE(Mode.TryFoundDirectionTarget(/*isFirstSearch*/ true, direction)) << "the hero can't see any enemy";
}

TEST_F(TargetingTest, TheStickChoosesTheTarget) {
    AddEnemy({0, 0, 2});
    CharacterHuman& aside = AddEnemy({2, 0, 0});
    Field.Run(DetectionTime);
    Press(CharacterAction::MoveX);
    EXPECT_EQ(Mode.NextTarget().Get(), &aside);
    Press(CharacterAction::Attack1);
    Field.Run(0.1f);
    EXPECT_TRUE(IsTarget(aside));
}

TEST_F(TargetingTest, AShortPressOfTheAimKeyTurnsTheHeroToTheTarget) {
    CharacterHuman& behind = AddEnemy({0, 0, -4});
    Field.Run(DetectionTime);
    Mode.SetEnableAutoAttack(false); // as in a lesson
    Session().GamepadLockMode(Hero, /*lockModeActive*/ true);
    Session().SetTarget(Hero, base::Ref<ITarget>(&behind), /*runToTarget*/ true, {});
    Field.Run(0.1f);
    Session().GamepadLockMode(Hero, /*lockModeActive*/ false);
    Field.Run(2);
    EXPECT_LT(Hero.CharacterController->forward().Z, -0.9f);
}

TEST_F(TargetingTest, PathsToFarTargetsAreUpdatedLessOften) {
    const std::pair<float, int32_t> frames[] = {{10, 1}, {20, 3}, {70, 15}, {200, 90}};
    for (const auto& [distance, interval] : frames)
        EXPECT_EQ(Normal::GetEveryFrameBySqrDistance(distance * distance), interval);
    const auto searches = [this] { return static_cast<FlatAgent&>(*Hero.NavMeshAgent).PathSearchCount; };
    Hero.SetTarget(base::Make<TargetTerrain>(Vector3f(0, 0, 100)));
    Mode.RunToTarget(/*run*/ true);
    Field.Run(1);
    EXPECT_EQ(searches(), 1); // points on the ground never move, so one search is enough
    CharacterHuman& enemy = AddEnemy({0, 0, 25});
    Field.Run(DetectionTime);
    Hero.SetTarget(base::Ref<ITarget>(&enemy));
    Field.Run(1);
    EXPECT_NEAR(searches(), 21, 2); // the first one, and then every third frame for a second
}

TEST_F(TargetingTest, ARunToAPointClearsTheTargetAtItsEnd) {
    Hero.SetTarget(base::Make<TargetTerrain>(Vector3f(0, 0, 3)));
    Mode.RunToTarget(/*run*/ true);
    Field.Run(0.2f);
    EXPECT_TRUE(Hero.StateIsMoving());
    Field.Run(2);
    EXPECT_FALSE(Hero.Target());
    EXPECT_FALSE(Hero.StateIsMoving());
    EXPECT_NEAR(Hero.Position().Z, 1.8f, 0.4f); // stops once the point is in reach

    CharacterHuman& enemy = AddEnemy({0, 0, 30});
    Field.Run(DetectionTime);
    Hero.SetTarget(base::Ref<ITarget>(&enemy));
    Mode.RunToTarget(/*run*/ true);
    Mode.RunToTarget(/*run*/ false);
    EXPECT_TRUE(IsTarget(enemy));  // only points are cleared
    Mode.GamepadLockActive = true; // the player is aiming, so the hero doesn't run
    Mode.RunToTarget(/*run*/ true);
    EXPECT_FALSE(Hero.StateController().IsRunToTarget);
}

// ---- Automatic attacks

struct AutoAttackTest : TargetingTest {
    AutoAttackTest() {
        Enemy.HealthController->GodMode = true;
        Field.Run(DetectionTime);
        Enemy.EventCharacterPunched += [this](Character&, Character&, PunchInfo&) { Hits++; };
    }
    ~AutoAttackTest() override {
        Character::RaycastMeleeHitLineOfSight = [](const Character&, const ITarget&) { return true; };
    }
    void Lock(CharacterHuman& enemy) { Field.Battle().LockManager->Lock(Hero, base::Ref<ITarget>(&enemy)); }

    CharacterHuman& Enemy = AddEnemy({0, 0, 1.2f});
    int Hits = 0;
};

TEST_F(AutoAttackTest, ContinuesUntilThePlayerDoesSomethingElse) {
    const auto moveBriefly = [this] {
        Hero.StateController().SetNextMove(0, 0.6f, /*moveByStick*/ true, /*needResetRunToTarget*/ false,
                                           /*hostTime*/ -1);
        Field.Run(0.1f);
        Hero.StateController().SetNextMove(0, 0, /*moveByStick*/ true, /*needResetRunToTarget*/ false, /*hostTime*/ -1);
    };
    Lock(Enemy);
    Field.Run(4);
    EXPECT_GE(Hits, 3);
    moveBriefly();
    Field.Run(1.5f);
    Hits = 0;
    Field.Run(3);
    EXPECT_EQ(Hits, 0);
    Mode.OnLockOnSameTarget();
    Field.Run(3);
    EXPECT_GT(Hits, 0);

    Mode.SetForceAutoAttack(true); // so that nothing interrupts the attack
    moveBriefly();
    Hits = 0;
    Field.Run(3);
    EXPECT_GT(Hits, 0);
}

TEST_F(AutoAttackTest, ChoosesTheNextEnemyAfterAKill) {
    CharacterHuman& next = AddEnemy({1.5f, 0, 0});
    Field.Run(DetectionTime);
    Lock(Enemy);
    Field.Run(0.5f);
    Enemy.OnDead({});
    Field.Run(0.1f);
    EXPECT_TRUE(IsTarget(next));
    Field.Battle().LockManager->UnLock(Hero, /*resetRunToTarget*/ true); // as when the target gets out of sight
    Field.Run(1);
    EXPECT_FALSE(Hero.Target());
}

TEST_F(AutoAttackTest, WalksAroundObstacles) {
    Character::RaycastMeleeHitLineOfSight = [](const Character&, const ITarget&) { return false; };
    Lock(Enemy);
    Field.Run(0.2f);
    EXPECT_TRUE(Mode.Obstructed());
    EXPECT_TRUE(Hero.StateController().IsRunToTarget);
    EXPECT_FALSE(Hero.StateIsAttacking());
}

}
