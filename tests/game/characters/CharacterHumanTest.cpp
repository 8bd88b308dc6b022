/*
 * Checks what hits, stuns and long idling do to a hero, in short simulated fights. Hits are built
 * by MakeHit and passed straight to the hero's hit event, so no attack has to be played. The torch
 * test runs once per hero type and follows a torch from the hand to the ground: the fixture's
 * listener is registered with the scenario manager and stores the data of what is dropped. Many
 * expectations build on the state left by earlier steps, so the steps can't be reordered freely.
 */
#include "game/battle/world/Fires.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectFight.h"

#include <gmock/gmock.h>

namespace {

using enum CharacterEffectType;
using ArmingType = CharacterHuman::ArmingType;

PunchInfo MakeHit(CharacterHuman& enemy, float damage) {
    PunchInfo hit;
    hit.m_type = PunchType::Default;
    hit.m_enemy = &enemy;
    hit.m_damageDone = damage;
    return hit;
}

TEST(CharacterHuman, ShieldsAbsorbAHitTogetherUnlessItPenetratesThem) {
    EffectFight fight;
    CharacterHuman& hero = *fight.Hero;
    // 5% of the hero's 1000 health makes 50. The shield has to recharge for 0.1 seconds first,
    // which is why the fight runs for 0.2 seconds before the next effect.
    ASSERT_TRUE(fight.Start(Shield, R"({"AbsorbPercentage":5,"RechargeDuration":0.1})", hero));
    fight.Run(0.2f);
    ASSERT_TRUE(fight.Start(Rush, R"({"Duration":9,"HealthPercentage":3,"StepCount":3})", hero));
    ASSERT_FLOAT_EQ(hero.Absorb, 80); // 50 from the shield, 30 from the rush
    PunchInfo hit = MakeHit(*fight.Enemy, 60);
    hero.CallEventMPTakeHit(hit);
    EXPECT_FLOAT_EQ(hero.Absorb, 20); // one shield is used up, the other one absorbs the rest
    EXPECT_FLOAT_EQ(hit.m_absorbedAmount, 60);
    EXPECT_EQ(hero.HealthController->CurrentHealth(), 1000);

    // A new hit is needed because the first one already carries an absorbed amount of 60. With the
    // flag, the remaining 20 are left alone and the full 60 comes off the health: 1000 - 60 = 940.
    hit = MakeHit(*fight.Enemy, 60);
    hit.m_punchInfoFlags = PunchInfoFlags::PenetrateShield;
    hero.CallEventMPTakeHit(hit);
    EXPECT_FLOAT_EQ(hero.Absorb, 20);
    EXPECT_EQ(hero.HealthController->CurrentHealth(), 940);
}

/// Records which torches are dropped.
struct TorchListener : ZR_Core::IScenarioListener {
    void OnInteractiveExpired(InteractiveObject&) override {}
    void OnTorchPickedUp(CharacterHuman&, ZR_Core::Interactive::Torch&) override {}
    void OnThorHammerPickedUp(CharacterHuman&, ZR_Core::Interactive::ThorHammer&) override {}
    void OnRespawnInteractivObject(InteractiveObjectRespawnData& data) override {
        // The cast is unchecked: it relies on torches being the only objects that these fights
        // drop. The data is copied, so it can be read after the call.
        Torches.push_back(static_cast<TorchRespawnData&>(data));
    }
    std::vector<TorchRespawnData> Torches;
};

// Field is declared before Hero and Enemy because their initializers add characters to it. The
// constructor body runs after that, so the listener misses whatever happens while the two are
// added.
struct TorchTest : testing::TestWithParam<CharacterViewType> {
    TorchTest() { Field.SceneController()->ScenarioManager()->Listener = &Listener; }
    // Hands the hero a new torch directly, without an object on the ground. The weapon is created
    // for the swordsman, whatever the tested hero is.
    void PickUpTorch() {
        const ZR_Core::WeaponInfo torch(NoUID, WeaponType::Torch);
        Hero.AttachTorch(*Field.Battle().WeaponManager->CreateWeapon(EquipmentItemType::RightWeapon, torch,
                                                                     CharacterViewType::Swordsman));
    }
    Fight Field;
    TorchListener Listener;
    CharacterHuman& Hero = Field.Add(GetParam(), TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& Enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 1}, -Vector3f::forward);
};

/// Their weapons: sword and shield, two swords, a sword in the left hand, and an axe. The shield stays in the hand
/// while the hero carries a torch.
INSTANTIATE_TEST_SUITE_P(Heroes, TorchTest,
                         testing::Values(CharacterViewType::Swordsman, CharacterViewType::Rurik,
                                         CharacterViewType::Gunnar, CharacterViewType::Berserk));

TEST_P(TorchTest, IsLostWithTheFirstHit) {
    // Remembered before the torch changes what is in the hands, to check later that the same
    // weapons are back.
    const auto right = Hero.RightWeapon, left = Hero.LeftWeapon;
    const ArmingType arming = Hero.CharacterArmingType();
    PickUpTorch();
    EXPECT_EQ(Hero.CharacterArmingType(), ArmingType::Torch);
    EXPECT_TRUE(Hero.HasTorch());
    EXPECT_EQ(Hero.ComboController().GetCurMode(), 1); // the strikes with a torch

    // Prepares a throw at the enemy, so that the hit has a pending throw to cancel.
    Hero.SetTarget(base::Ref<ITarget>(&Enemy));
    Hero.Locomotion().ModeNormal->OnSetStateThrow(Hero);
    EXPECT_TRUE(Field.Battle().ThrowingManager->GetThrowTarget(Hero));
    PunchInfo hit = MakeHit(Enemy, 1);
    Hero.CallEventMPTakeHit(hit);
    EXPECT_EQ(hit.m_type, PunchType::NotLockable); // knocks the character down
    EXPECT_FALSE(Field.Battle().ThrowingManager->GetThrowTarget(Hero))
        << "otherwise the hero would throw their own weapon";
    EXPECT_TRUE(Hero.RightWeapon == right && Hero.LeftWeapon == left);
    EXPECT_EQ(Hero.CharacterArmingType(), arming);
    ASSERT_EQ(Listener.Torches.size(), 1u);
    EXPECT_EQ(Listener.Torches[0].Name, "torch");
    EXPECT_GT(Listener.Torches[0].AliveTime, 0);

    // The list still holds the torch from the first half, so a size of 1 means that this drop
    // added none.
    Field.IsRemote = true;
    PickUpTorch();
    Hero.TryDropFire(/*createTorch*/ true);
    EXPECT_EQ(Listener.Torches.size(), 1u) << "only the host creates the torch on the ground";
}

TEST(CharacterHuman, IsProtectedFromStunsUntilTheProtectionEnds) {
    EffectFight fight;
    const auto protection = fight.Start(LivingFortress, R"({"Duration":9})", *fight.Hero);
    EXPECT_FALSE(fight.Hero->IsCanBeStunned());
    // The protection therefore has to depend on whether the effect has finished, not on whether it
    // is still present.
    protection->OnFinished(FinishMode::Normal, fight.Now); // it is removed later, with the next tick
    EXPECT_TRUE(fight.Hero->IsCanBeStunned());
}

TEST(CharacterHuman, StaysStunnedForTheGivenTime) {
    Fight fight;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    std::vector<bool> changes;
    hero.EventCharacterStunChanged += [&](Character&, bool isStunned, auto) { changes.push_back(isStunned); };
    // A time of 0 must not count as a stun, and the 1 second replaces the 0.5 instead of adding to
    // it: the hero is still stunned after 0.9 seconds and free after 1.1. The listener hears of
    // one start and one end, although the time was set three times.
    hero.SetStunningTime(0);
    hero.SetStunningTime(0.5f);
    hero.SetStunningTime(1);
    fight.Run(0.9f);
    EXPECT_TRUE(hero.IsStunned());
    fight.Run(0.2f);
    EXPECT_THAT(changes, testing::ElementsAre(true, false));
    hero.SetGodMode(true);
    EXPECT_FALSE(hero.IsCanBeStunned());
}

TEST(CharacterHuman, HeroesWhoStandForLongPlayAGestureThatAnyInputEnds) {
    using enum CharacterAction;
    for (const CharacterAction input : {MoveX, Attack1, Attack2, Block}) {
        // Each input gets a fresh fight, since the idle time must start from zero.
        EffectFight fight;
        fight.Enemy->SetDetected({}); // otherwise, the hero would attack
        fight.Hero->SetTarget(nullptr);
        const auto isGesturing = [&] { return fight.Hero->StateIsFunny(); };
        // The two waits add up, so the gesture must start between 11 and 26 seconds after the
        // beginning.
        EXPECT_FALSE(fight.RunUntil(11, isGesturing));
        EXPECT_TRUE(fight.RunUntil(15, isGesturing));
        fight.Run(0.5f);
        fight.Hero->StateController().SetState(input, true);
        EXPECT_TRUE(fight.RunUntil(0.1f, [&] { return !isGesturing(); })) << base::EnumText(input);
    }
}

}
