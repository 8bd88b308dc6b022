/*
 * Checks how the effects running on a character combine into movement and attack speed factors,
 * and which targets a character can reach. The speed test starts effects one after another on the
 * same hero and keeps them running, so its expectations depend on the starts above them. The reach
 * test varies just the distance and the extra reach.
 */
#include "game/characters/CharacterHelper.h"

#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectFight.h"

#include <gtest/gtest.h>

namespace {

using enum CharacterEffectType;

/// Only the strongest slowdown counts, and the strongest acceleration of each category.
TEST(CharacterHelper, SpeedEffectsOfTheSameCategoryDoNotAddUp) {
    EffectFight fight;
    const CharacterHuman& hero = *fight.Hero;
    EXPECT_EQ(GetCalculatedMovementSpeedCoeff(hero), 1);
    // A fatal assertion leaves just the lambda, so the test goes on after a failed start, and the
    // printed JSON shows which effect it was.
    const auto start = [&](CharacterEffectType type, const char* json) {
        ASSERT_TRUE(fight.Start(type, json, hero)) << json;
    };
    start(AccelerationMasterHit, R"({"Duration":9,"MovementDeceleratePercentage":30,"AttackDeceleratePercentage":20})");
    start(ViscosityAreaSlow01, R"({"Duration":9,"MovementAcceleratePercentage":50})"); // slows down by 50%
    EXPECT_FLOAT_EQ(GetMaxMovementSpeedReduction(hero), 0.5f);
    start(AccelerationBlink, R"({"Duration":9,"MovementAcceleratePercentage":20,"AttackAcceleratePercentage":10})");
    start(AccelerationHawkeye, R"({"Duration":9,"MovementAcceleratePercentage":10})");
    // If the 20% and 10% were added or multiplied, this would be 1.3 or 1.32.
    EXPECT_FLOAT_EQ(GetMaxMovementSpeedIncrease(hero), 1.2f);
    EXPECT_FLOAT_EQ(GetCalculatedMovementSpeedCoeff(hero), 0.6f); // 0.5 * 1.2
    EXPECT_FLOAT_EQ(GetCalculatedAttackSpeedCoeff(hero), 0.88f);  // 0.8 * 1.1
}

TEST(CharacterHelper, CharactersCanOnlyInteractWithTargetsInReach) {
    Fight fight;
    const CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    const auto reaches = [&](float distance, float extraReach = 0) {
        return CharacterHelper::IsCanInteract(hero, base::Make<TargetTerrain>(Vector3f(0, 0, distance)), extraReach);
    };
    // The reach lies between 1.5 and 2.5, and an extra reach of 1 is enough to bring 2.5 within
    // it.
    EXPECT_TRUE(reaches(1.5f));
    EXPECT_FALSE(reaches(2.5f));
    EXPECT_TRUE(reaches(2.5f, 1));
    EXPECT_FALSE(CharacterHelper::IsCanInteract(hero, nullptr, 100));
    // No type has the number 7.
    EXPECT_THROW(CharacterHelper::GetInteractInteractivObjectDistance(InteractiveType{7}), base::Exception);
}

}
