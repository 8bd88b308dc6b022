/*
 * Checks when heroes strike, approach or ignore gates and barrels. The fixture lets each
 * TestBreakable act as the controller of the breakable created from it and passes reported hits on
 * to TakeHit. Tests either lock a target through the LockManager or let Strike find one, then run
 * the Fight and look at targets, positions and Durability.
 */
#include "game/battle/Fight.h"
#include "game/battle/TestBreakable.h"

#include <gtest/gtest.h>

namespace ZR_Core::World {
namespace {

struct BreakablesTest : testing::Test {
    BreakablesTest() {
        // The cast is valid because AddBreakable accepts nothing but TestBreakable points.
        m_factories.Add(BreakableBase::CreateControllerFunc, [](BreakableBase& breakable, IBreakablePoint& point) {
            breakable.Controller = &static_cast<TestBreakable&>(point);
        });
        m_factories.Add(BreakableBase::DestroyControllerFunc, [](BreakableBase&) {});
    }
    // The body of a destructor runs before the members are destroyed, so the breakables are
    // removed while the factories are still subscribed.
    ~BreakablesTest() override { Field.Battle().BreakableManager->DeInit(); }
    BreakableBase& AddBreakable(TestBreakable& point) {
        BreakableBase& breakable = *Field.Battle().BreakableManager->Create(point);
        breakable.EventMPTakeHit += [](Punchable& hit, PunchInfo& punch) { hit.TakeHit(punch); };
        return breakable;
    }
    /// Returns the target of the hero's strike.
    const ITarget* Strike(CharacterHuman& hero) {
        // A short tap: the button is held for 0.1 s and released. The target is read afterwards
        // and is null if the hero found nothing to strike at.
        hero.StateController().SetState(CharacterAction::Attack1, 1.0f);
        Field.Run(0.1f);
        hero.StateController().SetState(CharacterAction::Attack1, 0.0f);
        return hero.Target().Get();
    }

    Fight Field;

private:
    Subscriptions m_factories;
};

TEST_F(BreakablesTest, AHeroBreaksOnlyTheGateInFront) {
    // The second point copies type and team from the first one, which works because declarators
    // are initialised from left to right.
    TestBreakable farPoint(BreakableViewType::Gate, TeamType::Team2, {20, 0, 0}),
        nearPoint(farPoint.Type, farPoint.Team, {0, 0, 1});
    const BreakableBase& farGate = AddBreakable(farPoint);
    BreakableBase& gate = AddBreakable(nearPoint);

    CharacterHuman& hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    Field.Battle().LockManager->Lock(hero, base::Ref<ITarget>(&gate));
    // The limit of 20 s ends the loop even if the gate does not break.
    while (!gate.IsDestroy() && Field.Now < 20) {
        hero.StateController().SetState(CharacterAction::Attack1, true);
        Field.Run(Fight::Step);
    }
    EXPECT_TRUE(gate.IsDestroy());
    EXPECT_EQ(farGate.Durability, 3) << "it was never hit";
}

TEST_F(BreakablesTest, AFinishingMoveIsNotWastedOnAGate) {
    TestBreakable gatePoint(BreakableViewType::Gate, TeamType::Team2, {0, 0, 9});
    BreakableBase& gate = AddBreakable(gatePoint);
    CharacterHuman& hero = Field.Add(CharacterViewType::Strider, TeamType::Team1, {}, Vector3f::forward);
    Field.Battle().LockManager->Lock(hero, base::Ref<ITarget>(&gate));
    IAbility& fatality = *hero.AbilitiesByAbilityType[AbilityType::Fatality];
    // The locked gate is 9 m away. It is reason enough for the primary ability, but not for the
    // finishing move.
    EXPECT_TRUE(hero.AbilitiesByAbilityType[AbilityType::Primary]->IsUsefulActivate());
    EXPECT_FALSE(fatality.IsUsefulActivate());

    const CharacterHuman& enemy =
        Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {2, 0, 8}, -Vector3f::forward);
    Field.Run(0.5f); // until the hero has detected the enemy
    // The hero is still locked on the gate although the enemy is closer, about 8.2 m away. So the
    // finishing move has to choose the enemy by itself instead of using the current target.
    ASSERT_EQ(hero.Target().Get(), &gate);
    EXPECT_TRUE(fatality.IsUsefulActivate());
    fatality.Activate(ZR_Core::AbilityActivateDesc(fatality.EffectDesc(), hero, AbilityType::Fatality));
    Field.Run(3);
    EXPECT_LT(enemy.HealthController->CurrentHealth(), enemy.HealthController->MaxHealth());
    EXPECT_EQ(gate.Durability, 3) << "it was never hit";
}

TEST_F(BreakablesTest, AStrikeMakesThePlayersHeroRunToAGateButNotToABarrel) {
    TestBreakable barrel(BreakableViewType::Barrel, TeamType::Neutral, {0, 0, -3}),
        gate(BreakableViewType::Gate, TeamType::Team2, {5, 0, 0});
    AddBreakable(barrel);
    CharacterHuman& hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    // The barrel is 3 m behind the hero. The 3 s that follow give the hero time to run there by
    // mistake, which the position check would reveal.
    EXPECT_FALSE(Strike(hero));
    Field.Run(3);
    EXPECT_LT(hero.Position().magnitude(), 1);
    // The gate is added only now, because the first strike would have found it too.
    const ITarget* const gateTarget = &AddBreakable(gate);
    EXPECT_EQ(Strike(hero), gateTarget);
}

TEST_F(BreakablesTest, APlayerDoesNotStrikeAtABarrelBehindAWall) {
    TestBreakable barrel(BreakableViewType::Barrel, TeamType::Neutral, {0, 0, 1.5f});
    const ITarget* const barrelTarget = &AddBreakable(barrel);
    CharacterHuman& hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    float& wall = static_cast<FlatScene&>(*Field.SceneController()).Scenario.WallZ;
    // Puts the wall at z = 1, between the hero at 0 and the barrel at 1.5, and keeps the old
    // value. The second strike, without the wall, proves that nothing else held the hero back.
    const float noWall = std::exchange(wall, 1);
    EXPECT_FALSE(Strike(hero));
    Field.Run(3);
    wall = noWall;
    EXPECT_EQ(Strike(hero), barrelTarget);
}

}
}
