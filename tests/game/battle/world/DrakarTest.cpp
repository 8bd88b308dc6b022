#include "game/battle/world/Drakar.h"

#include "game/battle/Fight.h"
#include "game/battle/world/Fires.h"

#include <gtest/gtest.h>

namespace ZR_Core::World {
namespace {

/// The side from which the enemy approaches. It may already stand next to the ship.
struct DrakarTest : testing::TestWithParam<float> {};
INSTANTIATE_TEST_SUITE_P(From, DrakarTest, testing::Values(20, 2));

TEST_P(DrakarTest, BurnsDownWhenATorchHitsIt) {
    Fight fight;
    ::BattleController& battle = fight.Battle();
    FlatGround water;
    FlatBody hull(water, {0, 0, GetParam()}, Quaternion::identity);
    Subscriptions makers;
    makers.Add(InteractiveObject::CreateControllerFunc, [](auto&&...) {});
    makers.Add(InteractiveObject::DestroyControllerFunc, [](auto&&...) {});
    makers.Add(Drakar::CreateControllerFunc, [&](Drakar& ship, auto&) { ship.Controller = &hull; });
    makers.Add(Drakar::DestroyControllerFunc, [](Drakar&) {});
    CharacterHuman& raider = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& owner = fight.Add(CharacterViewType::Swordsman, TeamType::Team2, {50, 0, 0}, Vector3f::forward);

    Interactive::FireplaceRespawnData hearth;
    hearth.UID = NoUID;
    hearth.Position = {3, 0, 0};
    hearth.IsBurning = true;
    const auto fireplace = battle.InteractivObjectManager->Create(hearth);
    DrakarRespawnData boat;
    boat.UID = NoUID;
    boat.AccountID = owner.AccountID();
    boat.Position = hull.Position();
    Drakar& ship = *battle.DrakarManager->Create(boat);
    ship.EventMPTakeHit += [](Punchable& victim, PunchInfo& hit) { victim.TakeHit(hit); };
    ship.EventMpBreak += [](Drakar& broken, const PunchInfo& hit) { broken.OnBreak(hit, false); };

    const auto use = [&](ITarget& target, auto isDone) {
        battle.LockManager->Lock(raider, base::Ref<ITarget>(&target));
        raider.Locomotion().ModeNormal->RunToTarget(true);
        for (const float end = fight.Now + 60; fight.Now < end && !isDone();) {
            fight.Run(Fight::Step);
            battle.DrakarManager->Tick();
        }
        return isDone();
    };
    EXPECT_FALSE(ship.IsInteractableBy(raider));
    ASSERT_TRUE(use(*fireplace, [&] { return raider.MainWeapon()->IsTorch(); }));
    EXPECT_TRUE(ship.IsInteractableBy(raider) && !ship.IsInteractableBy(owner));
    fight.Run(1); // the hero gets up
    ASSERT_TRUE(use(ship, [&] { return ship.IsUnderAttack(); }));
    ASSERT_TRUE(use(ship, [&] { return ship.HealthController->IsBleeding(); }));
    EXPECT_FALSE(ship.IsUnderAttack() || raider.MainWeapon()->IsTorch());
    EXPECT_TRUE(use(ship, [&] { return ship.IsDestroyed; }));

    ship.EventStartBleeding += [](auto&&...) { ADD_FAILURE() << "a destroyed ship doesn't burn again"; };
    PunchInfo late;
    late.m_type = PunchType::ShotDrakar;
    late.m_bleedingPower = late.m_bleedingTime = 5;
    ship.HealthController->ClearBleeding();
    ship.CallEventMPTakeHit(late);
    battle.DrakarManager->DeInit();
    battle.InteractivObjectManager->DeInit();
}

}
}
