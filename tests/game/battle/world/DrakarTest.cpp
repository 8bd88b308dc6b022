/*
 * Follows a raider who lights a torch at a fireplace, runs to an enemy ship and burns it down.
 * Small factories and event handlers take the place of the scene and the network, so hits and
 * breaks are applied at once. The steps depend on each other: without the torch the ship cannot be
 * attacked, and the last part needs a ship that is already destroyed.
 */
#include "game/battle/world/Drakar.h"

#include "game/battle/Fight.h"
#include "game/battle/world/Fires.h"

#include <gtest/gtest.h>

namespace ZR_Core::World {
namespace {

/// The parameter is the distance between the raider and the ship. At 2 m, the raider already stands next to it.
struct DrakarTest : testing::TestWithParam<float> {};
INSTANTIATE_TEST_SUITE_P(Distances, DrakarTest, testing::Values(20, 2));

TEST_P(DrakarTest, BurnsDownWhenATorchHitsIt) {
    Fight fight;
    ::BattleController& battle = fight.Battle();
    FlatGround water;
    FlatBody hull(water, {0, 0, GetParam()}, Quaternion::identity);
    Subscriptions factories;
    factories.Add(InteractiveObject::CreateControllerFunc, [](auto&&...) {});
    factories.Add(InteractiveObject::DestroyControllerFunc, [](auto&&...) {});
    factories.Add(Drakar::CreateControllerFunc, [&](Drakar& ship, auto&) { ship.Controller = &hull; });
    factories.Add(Drakar::DestroyControllerFunc, [](Drakar&) {});
    CharacterHuman& raider = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& owner = fight.Add(CharacterViewType::Swordsman, TeamType::Team2, {50, 0, 0}, Vector3f::forward);

    Interactive::FireplaceRespawnData fireplaceData;
    fireplaceData.UID = NoUID;
    fireplaceData.Position = {3, 0, 0};
    fireplaceData.IsBurning = true;
    const auto fireplace = battle.InteractivObjectManager->Create(fireplaceData);
    DrakarRespawnData shipData;
    shipData.UID = NoUID;
    // The account decides whose ship it is. That is why the raider may attack it with a torch and
    // the owner may not.
    shipData.AccountID = owner.AccountID();
    shipData.Position = hull.Position();
    Drakar& ship = *battle.DrakarManager->Create(shipData);
    ship.EventMPTakeHit += [](Punchable& victim, PunchInfo& hit) { victim.TakeHit(hit); };
    ship.EventMpBreak += [](Drakar& broken, const PunchInfo& hit) { broken.OnBreak(hit, /*sync*/ false); };

    // Locks the target, lets the raider run there and advances the fight until isDone holds or 60
    // s have passed. The ships get their own tick after each step. The result comes from a last
    // call of isDone, so a timeout returns false.
    const auto runToTargetUntil = [&](ITarget& target, auto isDone) {
        battle.LockManager->Lock(raider, base::Ref<ITarget>(&target));
        raider.Locomotion().ModeNormal->RunToTarget(/*run*/ true);
        for (const float end = fight.Now + 60; fight.Now < end && !isDone();) {
            fight.Run(Fight::Step);
            battle.DrakarManager->Tick();
        }
        return isDone();
    };
    EXPECT_FALSE(ship.IsInteractableBy(raider));
    ASSERT_TRUE(runToTargetUntil(*fireplace, [&] { return raider.MainWeapon()->IsTorch(); }));
    EXPECT_TRUE(ship.IsInteractableBy(raider) && !ship.IsInteractableBy(owner));
    fight.Run(1); // the raider gets up from the fireplace
    ASSERT_TRUE(runToTargetUntil(ship, [&] { return ship.IsUnderAttack(); }));
    ASSERT_TRUE(runToTargetUntil(ship, [&] { return ship.HealthController->IsBleeding(); })); // it burns
    // The torch is used up by the throw, and the attack is over as soon as the ship burns.
    EXPECT_FALSE(ship.IsUnderAttack() || raider.MainWeapon()->IsTorch());
    EXPECT_TRUE(runToTargetUntil(ship, [&] { return ship.IsDestroyed; }));

    // Subscribed only after the ship is destroyed, because the regular fire before would raise
    // this event too.
    ship.EventStartBleeding += [](auto&&...) { ADD_FAILURE() << "a destroyed ship burns again"; };
    PunchInfo lateHit;
    lateHit.m_type = PunchType::ShotDrakar;
    lateHit.m_bleedingPower = lateHit.m_bleedingTime = 5;
    // Removes the old fire first, so that the late hit would have to start a new one, which the
    // handler above would report.
    ship.HealthController->ClearBleeding();
    ship.CallEventMPTakeHit(lateHit);
    // The managers are emptied by hand while the factories and the hull, which are local
    // variables, still exist.
    battle.DrakarManager->DeInit();
    battle.InteractivObjectManager->DeInit();
}

}
}
