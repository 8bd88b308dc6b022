/*
 * Checks the numbers that effects produce in a fight: damage, health, speed, cooldowns and times.
 * Most checks are rows of a table, and each row starts effects with its own values in a new fight,
 * lets time pass if needed and returns one figure to compare with a result worked out by hand. Two
 * further tests compare measurements with each other instead, once for two effects started in
 * either order and once for a war cry with and without its owner's glyphs. The rows build on an
 * unmodified weapon hit of 100 and a full health of 1000.
 */
#include "game/battle/world/Fires.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectFight.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "game/effects/kinds/Spirits.h"
#include "game/effects/kinds/Stances.h"

#include <gmock/gmock.h>

namespace {

using enum CharacterEffectType;

// One row of the table. Measure gets a fight of its own, may change it freely and may hold further
// expectations about steps on the way; its return value is compared with Expected, and Name
// identifies the row when that fails.
struct ExpectedValue {
    const char* Name;
    float Expected;
    std::function<float(EffectFight&)> Measure;
};

float HealthOf(const base::Ptr<CharacterHuman>& human) { return human->HealthController->CurrentHealth(); }
// Sets 500 of the usual 1000 health, so that healing has room to show.
void Wound(const base::Ptr<CharacterHuman>& human) { human->HealthController->SetInitialValue(500); }
// Needs no Run after an effect has started, because the calculator takes the effects into account
// when it is asked for the damage.
float DamageWithEffects(EffectFight& f) {
    return CharacterDamageCalculator(*f.Hero, *f.Hero->MainWeapon(), f.Enemy.Get()).NonBlockedDamage();
}
float SpeedOf(const base::Ptr<CharacterHuman>& human) { return human->Locomotion().MovementSpeedCoef(); }

/// Adds an ally with half of its health.
CharacterHuman& AddWoundedAlly(EffectFight& f, float distance) {
    CharacterHuman& ally = f.Add(CharacterViewType::Swordsman, TeamType::Team1, {distance, 0, 0}, Vector3f::forward);
    Wound(&ally);
    return ally;
}

// The lambdas run only inside a test, when an EffectFight exists. Expected values are written as
// formulas where this shows which bonuses are added and which are multiplied.
const ExpectedValue ExpectedValues[] = {
    {"a hit with a lion glyph, an attack glyph and a figurehead", 100 * 1.1f * 1.35f,
     [](EffectFight& f) {
         // The glyph's 10 % is a factor of its own, while the 15 % and 20 % of the other two are
         // added first: 100 * 1.1 * 1.35 = 148.5.
         f.Start(Lion01, R"({"ExtraDamagePercentage":10,"IsSummable":true})");
         f.Start(Attack01, R"({"DamagePercentage":15,"Duration":9})");
         f.Start(Damage, R"({"PercentDamageUp":20})");
         return DamageWithEffects(f);
     }},
    {"a hit on a hero with every kind of defence", 100 * 0.9f * (1 - 0.2f - 0.05f - 0.3f),
     [](EffectFight& f) {
         // Only the elephant glyph is a separate factor. The other three add up to 55 %, which
         // leaves 100 * 0.9 * 0.45 = 40.5.
         f.Start(Elephant01, R"({"DefencePercentage":10})");
         f.Start(Defence01, R"({"DefencePercentage":20,"Duration":9})");
         f.Start(Defence, R"({"PercentDefenceUp":5})");
         f.Start(LivingFortress, R"({"DefencePercentage":30,"Duration":9})");
         // The roles are swapped here: the enemy strikes and the hero's defence counts.
         return CharacterDamageCalculator(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get()).NonBlockedDamage();
     }},
    {"a hit on a living fortress with a jaguar glyph", 100 * (1 - 0.3f * 1.5f),
     [](EffectFight& f) {
         // The glyph raises the defence in proportion, from 30 % to 45 %, and doesn't add 50
         // points to it. So 55 of 100 damage remain.
         f.Start(Jaguar01, R"({"PowerPercentage":50})");
         f.Start(LivingFortress, R"({"DefencePercentage":30,"Duration":9})");
         return CharacterDamageCalculator(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get()).NonBlockedDamage();
     }},
    {"a hit on a living fortress, whose defence a bonus can raise to 75 % at most", 25,
     [](EffectFight& f) {
         // The bonus of 200 % would triple the defence of 40 % to 120 %. The limit of 75 % leaves
         // 25 damage.
         f.Start(Ability02, R"({"PowerPercentage":200,"Duration":9})");
         f.Start(LivingFortress, R"({"DefencePercentage":40,"Duration":9})");
         return CharacterDamageCalculator(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get()).NonBlockedDamage();
     }},
    {"a hit on a provoking hero, half way through the fading of the effect", 50,
     [](EffectFight& f) {
         f.Hero->SetTarget(nullptr);
         f.Start(Provocation, R"({"Duration":2,"PostDuration":4})");
         const CharacterDamageCalculator hit(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get());
         // During the first 2 s, the effect blocks all damage.
         EXPECT_EQ(hit.NonBlockedDamage(), 0);
         // These 4 s are the Duration of 2 s and half of the PostDuration of 4 s. The same
         // calculator now returns 50, since it looks at the effect again in each call.
         f.Run(4);
         return hit.NonBlockedDamage();
     }},
    {"a hit on a hero with more than 100 % defence", 0,
     [](EffectFight& f) {
         // Unlike the living fortress above, this defence isn't limited to 75 %. The damage stops
         // at 0 and doesn't become negative, which would heal.
         f.Start(Defence01, R"({"DefencePercentage":120,"Duration":9})");
         return CharacterDamageCalculator(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get()).NonBlockedDamage();
     }},
    {"a thrown weapon, which ignores the strength of the hero", 110,
     [](EffectFight& f) {
         f.Hero->RPGDamage = 50;
         f.Start(Attack01, R"({"DamagePercentage":10,"Duration":9})");
         // The hero's strength is added before the percentage: (100 + 50) * 1.1 = 165.
         EXPECT_EQ(DamageWithEffects(f), 165);
         CharacterDamageCalculator thrown(*f.Hero, *f.Hero->MainWeapon(), f.Enemy.Get());
         // Leaves out the 50 of RPGDamage but keeps the glyph's bonus: 100 * 1.1 = 110.
         thrown.UseBaseDamageAsAbility = true;
         return thrown.NonBlockedDamage();
     }},
    {"a blocked hit on a hero with a shell glyph", 0,
     [](EffectFight& f) {
         const CharacterDamageCalculator hit(*f.Enemy, *f.Enemy->MainWeapon(), f.Hero.Get());
         const auto damageDespiteBlock = Rules().BlockDamagePercentage;
         // A percentage can be compared with a damage here because the full hit is 100.
         EXPECT_FLOAT_EQ(hit.BlockedDamage(), static_cast<float>(damageDespiteBlock));
         f.Start(Shell01, R"({"Duration":9})");
         return hit.BlockedDamage();
     }},
    {"the health with a bull glyph and a figurehead", 1000 * 1.1f * 1.2f,
     [](EffectFight& f) {
         f.Start(Bull01, R"({"PercentHealthUp":10})");
         f.Start(Health, R"({"PercentHealthUp":20})");
         return f.Hero->HealthController->MaxHealth();
     }},
    {"the cooldown of the primary ability, with a glyph for each ability and a figurehead", 0.65f,
     [](EffectFight& f) {
         const ::Ability& ability = *f.Hero->Abilities[0];
         const float fullCooldown = ability.Cooldown();
         // This glyph is for another ability and mustn't count. Only 25 % and 10 % are added,
         // which leaves 0.65 of the cooldown.
         f.Start(BoostAbility02, R"({"CooldownDecreasePercentage":50})");
         const auto glyph = f.Start(BoostAbility01, R"({"CooldownDecreasePercentage":25})");
         f.Start(Concentration, R"({"CooldownDecreasePercentage":10})");
         const float left = ability.Cooldown() / fullCooldown;
         // Ending the glyph early must take back its part alone, so the figurehead's 10 % remains.
         // The value to return has been measured before this.
         glyph->Finish(FinishMode::CharacterDied);
         f.Run(Fight::Step);
         EXPECT_FLOAT_EQ(ability.Cooldown(), fullCooldown * 0.9f);
         return left;
     }},
    {"a hit on a vulnerable enemy", 120,
     [](EffectFight& f) {
         f.Start(VulnerabilityFearWave, R"({"ExtraDamagePercentage":20,"Duration":9})");
         return DamageWithEffects(f);
     }},
    {"the speed with two slowing effects, of which the stronger one counts", 0.5f,
     [](EffectFight& f) {
         // The result is 0.5, and neither 0.7 * 0.5 = 0.35 nor 1 - 0.8 = 0.2.
         f.Start(AccelerationJerk, R"({"MovementDeceleratePercentage":30,"Duration":9})");
         f.Start(AccelerationReap, R"({"MovementDeceleratePercentage":50,"Duration":9})");
         return SpeedOf(f.Enemy);
     }},
    {"the speed with a slowing effect and a wind glyph", 0.7f * 1.2f,
     [](EffectFight& f) {
         // The hero is named as the target, since this effect otherwise goes to the enemy, as in
         // the row above.
         f.Start(AccelerationJerk, R"({"MovementDeceleratePercentage":30,"Duration":9})", *f.Hero);
         f.Start(Wind01, R"({"MovementAcceleratePercentage":20,"Duration":9})");
         return SpeedOf(f.Hero);
     }},
    {"the speed with two wind glyphs, of which the stronger one counts, a figurehead and an ability", 1.45f,
     [](EffectFight& f) {
         // Of the two glyphs only the 20 % count, and the others are added to them: 1 + 0.2 + 0.1
         // + 0.15 = 1.45.
         f.Start(Wind01, R"({"MovementAcceleratePercentage":20,"Duration":9})");
         f.Start(Wind01, R"({"MovementAcceleratePercentage":10,"Duration":9})");
         f.Start(Speed, R"({"MovementAcceleratePercentage":10,"Duration":9})", *f.Hero);
         f.Start(AccelerationHawkeye, R"({"MovementAcceleratePercentage":15,"Duration":9})", *f.Hero);
         return SpeedOf(f.Hero);
     }},
    {"a life glyph: heals immediately, and then each second", 800,
     [](EffectFight& f) {
         Wound(f.Hero);
         f.Start(Life01, R"({"HealthToRegen":60,"Duration":6,"Period":1})"); // 60 %, in six parts
         // By now three parts of 10 % have arrived, at 0, 1 and 2 s: 500 + 3 * 100 = 800.
         f.Run(2.5f);
         return HealthOf(f.Hero);
     }},
    {"regeneration", 530,
     [](EffectFight& f) {
         // Without a target the hero doesn't fight, so no punch delays the regeneration. Three
         // intervals give 1 % of 1000 each.
         f.Hero->SetTarget(nullptr);
         Wound(f.Hero);
         f.Start(Regeneration01, R"({"RegenInterval":1,"RegenPercentage":1,"RegenPunchPenalty":9})");
         f.Run(3.1f);
         return HealthOf(f.Hero);
     }},
    {"regeneration during a fight", 500,
     [](EffectFight& f) {
         // The hero keeps the target and attacks. The penalty of 9 s then outlasts the measured
         // 3.1 s, so nothing is regenerated.
         Wound(f.Hero);
         f.Start(Regeneration01, R"({"RegenInterval":1,"RegenPercentage":1,"RegenPunchPenalty":9})");
         f.Run(3.1f);
         return HealthOf(f.Hero);
     }},
    {"the first hit with vampirism", 510,
     [](EffectFight& f) {
         Wound(f.Hero);
         f.Start(Vampirism, R"({"LifeStealPercentage":10})");
         // Long enough for one hit but not for a second one: 10 % of 100 damage are 10 health.
         f.Run(0.5f);
         return HealthOf(f.Hero);
     }},
    {"a hit that is reflected", 980,
     [](EffectFight& f) {
         f.Start(Reflection01, R"({"ReflectDamagePercentage":20})");
         // The hero mustn't strike, or the enemy would lose more than the reflected 20.
         f.Hero->SetTarget(nullptr);
         f.Enemy->SetTarget(base::Ref<ITarget>(f.Hero.Get()));
         f.Run(0.5f);
         return HealthOf(f.Enemy);
     }},
    {"a shield that has charged", 100,
     [](EffectFight& f) {
         f.Hero->SetTarget(nullptr);
         f.Start(Shield, R"({"AbsorbPercentage":10,"RechargeDuration":1})");
         // Just past the recharge time of 1 s. The shield then absorbs 10 % of the full health of
         // 1000.
         f.Run(1.1f);
         return f.Hero->Absorb;
     }},
    {"the temporary health of an irrepressible hero, after its first decrease", 187.5f,
     [](EffectFight& f) {
         f.Start(Irrepressible,
                 R"({"HealthPercentage":25,"Duration":1,"HealthDecreaseTime":8,"HealthDecreaseSteps":4})");
         // The effect gives 25 % of 1000, which is 250, and keeps it for the Duration of 1 s. Then
         // it takes 250 / 4 = 62.5 every 8 / 4 = 2 s, first at 3 s.
         f.Run(3.1f);
         return f.Hero->Absorb;
     }},
    {"poison: 30 % of a hit, in three parts over six seconds", 970,
     [](EffectFight& f) {
         f.Hero->SetTarget(nullptr);
         f.Start(BackstabPoison, R"({"TotalDamageOverTimePercentage":30,"Duration":6,"Ticks":3})");
         // Just past the third tick, as the ticks are 6 / 3 = 2 s apart. Together they take 30 %
         // of a weapon hit of 100.
         f.Run(6.1f);
         return HealthOf(f.Enemy);
     }},
    {"two stuns in a row", 4,
     [](EffectFight& f) {
         const float start = f.Now;
         f.Hero->SetTarget(nullptr);
         f.Start(StunStone01, R"({"Duration":2})");
         f.Run(0.5f);
         // Starts while the first stun still has 1.5 s left. The durations add up to 4 s; a mere
         // replacement would end at 2.5 s.
         f.Start(StunStone01, R"({"Duration":2})");
         while (f.Enemy->IsStunned()) f.Run(Fight::Step);
         // Rounds down to tenths, since the loop notices the end up to a step late.
         return std::floor((f.Now - start) * 10) / 10;
     }},
    {"the damage bonus of a blade master's fifth hit", 0.35f,
     [](EffectFight& f) {
         const auto buff = f.Start(BladeMasterBuff, R"({"DamagePercent":10,"MaxDamagePercent":35,"Duration":9})");
         PunchInfo hit;
         hit.m_attackTaskId = 1;
         // Reports four hits by hand, without waiting for attacks. They would give 40 %, but
         // MaxDamagePercent limits the bonus for the fifth to 35 %.
         for (int i = 0; i < 4; i++) f.Hero->EventCharacterPunch.SafeInvoke(*f.Hero, *f.Enemy, hit);
         return buff->As<ICharacterEffectDamage>()->DamageFraction();
     }},
    {"the visibility of an invisible hero who is hit", 0.01f,
     [](EffectFight& f) {
         f.Hero->SetTarget(nullptr);
         f.Start(Invisibility01, R"({"Duration":9,"DetectionReductionPercentage":99,"PartialInvisibilityTime":1})");
         f.Run(1.5f);
         // 0 means entirely invisible and 1 normally visible. This is reached only after the
         // PartialInvisibilityTime of 1 s.
         EXPECT_EQ(f.Hero->InvisibilityRangeModifier, 0);
         f.Enemy->SetTarget(base::Ref<ITarget>(f.Hero.Get()));
         // The hit makes the hero partly visible, by 1 - 0.99 = 0.01. The measurement has to come
         // within 1 s of the hit, before that has passed again.
         f.Run(0.5f);
         return f.Hero->InvisibilityRangeModifier;
     }},
    {"the seconds until the nearer of two fires burns again, after dew has put it out", 20,
     [](EffectFight& f) {
         Subscriptions factories;
         // Empty handlers take the place of those that would create and destroy controllers for
         // the fires. They have to be registered before the first fire is created.
         factories.Add(ZR_Core::Interactive::InteractiveObject::CreateControllerFunc, [](auto&&...) {});
         factories.Add(ZR_Core::Interactive::InteractiveObject::DestroyControllerFunc, [](auto&&...) {});
         const auto add = [&](float distance) {
             ZR_Core::Interactive::FireplaceRespawnData data;
             data.UID = NoUID;
             data.Position = {distance, 0, 0};
             data.IsBurning = true;
             return base::Ptr<Fireplace>(
                 dynamic_cast<Fireplace*>(f.Battle().InteractivObjectManager->Create(data).Get()));
         };
         // Both fires are within the Radius of 9. The farther one is created first, so choosing
         // simply the first fire would fail.
         const auto farther = add(6), nearer = add(-4);
         f.Start(Dew, R"({"Radius":9,"ExtraFireplaceCooldown":20})");
         f.Run(Fight::Step);
         EXPECT_EQ(farther->CurrRespawnTime, 0);
         // Removes the fires while the handlers above are still registered, as these end with this
         // function.
         f.Battle().InteractivObjectManager->DeInit();
         return nearer->CurrRespawnTime;
     }},
    {"how often an effect reveals an invisible hero with Thor's hammer, in a second", 2,
     [](EffectFight& f) {
         float shownCount = 0;
         Subscriptions subscriptions;
         subscriptions.Add(ICharacterEffectAura::EventInvisibleEffectShown,
                           [&](const std::string& effect, Vector3f) { shownCount += effect == "mist"; });
         // Makes the enemy the local player, so that the hero is seen through an opponent's eyes.
         f.Session()->LocalIDOnServer = f.Enemy->AccountID();
         f.Start(ThorHammerAura, R"({"InvisibleEffect":"mist"})");
         f.Hero->InvisibilityRangeModifier = 0;
         f.Run(0.9f);
         return shownCount;
     }},
    {"a wounded ally who is healed by a doctor", 700,
     [](EffectFight& f) {
         // The ally is within the Radius of 5 and gets 20 % of 1000 health once: 500 + 200 = 700.
         const base::Ptr<CharacterHuman> ally = &AddWoundedAlly(f, 3);
         f.Start(Doctor, R"({"TargetCategory":"Allies","Radius":5,"EffectBalanceDesc":{"MaxHealthHealPercent":20}})");
         f.Run(0.1f);
         return HealthOf(ally);
     }},
    {"a lightning that strikes only one of two enemies", 800,
     [](EffectFight& f) {
         f.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, -1}, Vector3f::forward);
         f.Hero->SetTarget(nullptr);
         f.Start(Lightning01, R"({"TargetCategory":"Enemies","Radius":5,"TargetCountLimit":1,
                                  "PreferNearestTarget":true,"EffectBalanceDesc":{"LightningDamage":200}})");
         f.Run(0.1f);
         // The sum doesn't depend on which enemy is struck: 800 + 1000 - 1000 = 800. If both were
         // struck, it would be 600. Object 2 is the added enemy, after the hero and the first
         // enemy.
         return HealthOf(f.Enemy) + HealthOf(f.Battle().CharacterManager->Objects[2].Get()) - 1000;
     }},
    {"the time until the second healing spirit reaches the healthier ally", 2.5f,
     [](EffectFight& f) {
         f.Hero->SetTarget(nullptr);
         const CharacterHuman& weakestAlly = AddWoundedAlly(f, 3);
         // This ally is healthier but nearer, which shows that health decides the order and not
         // distance.
         AddWoundedAlly(f, 2).HealthController->SetInitialValue(600);
         const float start = f.Now;
         // The first spirit starts after HealingInterval, and the second one when the first has arrived.
         const auto effect = f.Start(HealingSpirit, R"({"TargetCategory":"Allies","Radius":9,"SpiritTravelTime":0.5,
                                                        "HealingInterval":1.5})");
         const auto& spirits = dynamic_cast<CharacterEffectSpirit&>(*effect).AffectedTargets;
         while ((spirits.empty() || !spirits[1].IsReached) && f.Now < start + 9) f.Run(Fight::Step);
         EXPECT_EQ(spirits[0].Target.Get(), &weakestAlly);
         // The time consists of 1.5 s until the first spirit starts and two journeys of 0.5 s.
         // Rounding down removes the delay of up to a step.
         return std::floor((f.Now - start) * 10) / 10;
     }},
};

TEST(Effects, GiveTheSameResultInAnyOrder) {
    const auto measureWith = [](CharacterEffectType first, CharacterEffectType second) {
        EffectFight fight;
        // Names the hero as the target for all types, so that AccelerationJerk also changes the
        // measured hero and not the enemy.
        for (const auto type : {first, second}) fight.Start(EffectFight::GetEffectDesc(type), *fight.Hero);
        const CharacterDamageCalculator hitOnHero(*fight.Enemy, *fight.Enemy->MainWeapon(), fight.Hero.Get());
        return std::array{DamageWithEffects(fight), SpeedOf(fight.Hero), fight.Hero->HealthController->MaxHealth(),
                          fight.Hero->Abilities[0]->Cooldown(), hitOnHero.NonBlockedDamage()};
    };
    const std::array types{Lion01, Attack01,      Damage,           Bull01,         Health,        Elephant01,
                           Might,  Concentration, AccelerationJerk, BoostAbility01, Athleticism01, Wind01};
    // The comparison of the types picks each pair once and skips pairs of the same type, which may
    // replace each other. FloatEq allows for the rounding of products in a different order.
    for (const auto first : types)
        for (const auto second : types)
            if (first < second)
                EXPECT_THAT(measureWith(first, second),
                            testing::Pointwise(testing::FloatEq(), measureWith(second, first)))
                    << base::EnumText(first) << " and " << base::EnumText(second);
}

/// The owner's glyphs also strengthen the effect of a war cry on allies and enemies.
TEST(Effects, TheStrengthOfAWarCryDependsOnItsOwner) {
    using enum CharacterViewType;
    // Returns the strength of a war cry: the percentage of the bonus that the ally has received
    // or, if there is none, the health that the enemy has lost. Both must grow by the same factor.
    const auto measureWarCry = [](CharacterViewType hero, AbilityType ability, bool hasGlyphs) {
        EffectFight fight(hero, 6); // out of reach
        const CharacterHuman& ally = AddWoundedAlly(fight, 3);
        // Every hero gets both glyphs, but the expected factor is 1.5, so only one of them may
        // count for each war cry.
        for (const auto glyph : {Puma01, Jaguar01})
            if (hasGlyphs) fight.Start(glyph, R"({"PowerPercentage":50})");
        const float enemyHealth = HealthOf(fight.Enemy);
        fight.Activate(ability);
        fight.Run(3);
        for (const auto& effect : ally.CharacterEffects)
            if (const auto* bonus = dynamic_cast<const ZR_Core::PowerEffectDesc*>(&effect->Desc()))
                return bonus->PowerPercentage;
        return enemyHealth - HealthOf(fight.Enemy); // Murdoch's war cry hurts enemies instead
    };
    const std::pair<CharacterViewType, AbilityType> warCries[] = {
        {Murdoch, AbilityType::Primary}, {Fergus, AbilityType::Primary}, {Fergus, AbilityType::Secondary}};
    for (const auto& [hero, ability] : warCries) {
        const float usual = measureWarCry(hero, ability, /*hasGlyphs*/ false);
        // Without this check, a war cry that does nothing would pass the next one, as 0 equals 0 *
        // 1.5.
        EXPECT_GT(usual, 0) << base::EnumText(hero);
        EXPECT_FLOAT_EQ(measureWarCry(hero, ability, /*hasGlyphs*/ true), usual * 1.5f) << base::EnumText(hero);
    }
}

TEST(Effects, HaveTheExpectedValues) {
    for (const ExpectedValue& value : ExpectedValues) {
        EffectFight fight;
        // The relative part of the tolerance suits large values, such as 1320, and the fixed part
        // keeps it above zero for rows that expect 0.
        EXPECT_NEAR(value.Measure(fight), value.Expected, value.Expected * 1e-5f + 1e-3f) << value.Name;
        // Exceptions in effects are logged and don't reach the test by themselves, so a row could
        // otherwise pass despite an error.
        EXPECT_TRUE(fight.LoggedErrors.empty()) << value.Name;
    }
}

}
