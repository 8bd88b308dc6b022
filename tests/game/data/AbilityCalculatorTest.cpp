/*
 * Checks how an ability of any level is extrapolated from the descriptions of its first two
 * levels, and how effect types map to description classes. GetAbility takes the difference between
 * the two levels as a step and adds it once for each level above the first, also inside nested
 * effects, while members that aren't numbers come from the first level. Both descriptions need
 * effects of the same class, which the JSON reader creates from the ability's type.
 */
#include "game/data/balance/AbilityCalculator.h"

#include "base/Errors.h"
#include "core/serialization/JsonSerializer.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/kinds/EffectTypes.h"

#include <gtest/gtest.h>

namespace ZR_Core::Managers {
namespace {

// Adds the outer braces, so that callers write only the members.
AbilityDesc Ability(const std::string& members) { return JsonSerializer::FromJson<AbilityDesc>("{" + members + "}"); }

TEST(AbilityCalculatorTest, GrowsByTheStepBetweenItsFirstTwoLevels) {
    const AbilityDesc first = Ability(R"("AbilityType":"Rush","Level":1,"Cooldown":1.0,
                   "Effect":{"InteractType":"Block","Duration":10.0,"StepCount":100})");
    const AbilityDesc second = Ability(R"("AbilityType":"Rush","Level":2,"Cooldown":1.3,
                   "Effect":{"InteractType":"Pause","Duration":9.7,"StepCount":130})");

    // Level 3 lies two steps above level 1, so each number is first + step * (3 - 1).
    const AbilityDesc third = AbilityCalculator::GetAbility(first, second, 3);
    EXPECT_EQ(third.Level, 3);
    // As floats, 1.3 - 1.0 is slightly less than 0.3, and steps are truncated to hundredths.
    EXPECT_EQ(third.Cooldown, 1.0f + 0.29f * 2.0f);
    const auto& effect = dynamic_cast<const RushEffectDesc&>(*third.Effect);
    EXPECT_EQ(effect.CharacterEffectType, CharacterEffectType::Rush);
    // The second level says Pause, but kinds are taken from the first.
    EXPECT_EQ(effect.InteractType, CharacterEffectInteractType::Block);
    // A step may be negative: 9.7 - 10.0 gives -0.30, and two of them make 9.4. The whole number
    // below it grows by 30 twice, from 100 to 160.
    EXPECT_EQ(effect.Duration, 10.0f + -0.30f * 2.0f);
    EXPECT_EQ(effect.StepCount, 160);

    const AbilityDesc below = AbilityCalculator::GetAbility(first, second, 0);
    EXPECT_EQ(below.Level, 0);
    EXPECT_EQ(below.Cooldown, 1.0f - 0.29f);
    EXPECT_TRUE(base::AreEqual(*below.Effect, *first.Effect)); // effects are never weaker than on level 1

    // The level may come from a damaged message.
    const AbilityDesc lowest = AbilityCalculator::GetAbility(first, second, std::numeric_limits<int32_t>::min());
    // The level minus one doesn't fit into 32 bits here, yet the effect must still be that of
    // level 1.
    EXPECT_TRUE(base::AreEqual(*lowest.Effect, *first.Effect));
}

TEST(AbilityCalculatorTest, EffectsOfAnEffectGrowToo) {
    const AbilityDesc first =
        Ability(R"("AbilityType":"Parry","Level":1,"Effect":{"StunParryDesc":{"Duration":1.5,"StunType":"Stupor"}})");
    const AbilityDesc second =
        Ability(R"("AbilityType":"Parry","Level":2,"Effect":{"StunParryDesc":{"Duration":2.0}})");
    const AbilityDesc fifth = AbilityCalculator::GetAbility(first, second, 5);
    // The step is 2.0 - 1.5 = 0.5, and level 5 is four steps up: 1.5 + 4 * 0.5 = 3.5. The stun
    // type is given only on the first level.
    const StunEffectDesc& stun = *dynamic_cast<const ParryEffectDesc&>(*fifth.Effect).StunParryDesc;
    EXPECT_EQ(stun.Duration, 3.5f);
    EXPECT_EQ(stun.StunType, StunningType::Stupor);
    // The result must have a nested effect of its own; growing a shared one would change the first
    // level, too.
    EXPECT_EQ(dynamic_cast<const ParryEffectDesc&>(*first.Effect).StunParryDesc->Duration, 1.5f);
}

TEST(AbilityCalculatorTest, AnEffectThatIsMissingOrOfAnotherClassIsAnError) {
    const auto calculate = [](const char* first, const char* second) {
        AbilityCalculator::GetAbility(Ability(first), Ability(second), 2);
    };
    // An ability without the Effect member still gets the effect of its type, so only the explicit
    // null is missing here.
    EXPECT_THROW(calculate(R"("AbilityType":"Parry")", R"("AbilityType":"Parry","Effect":{"StunParryDesc":null})"),
                 base::NullReferenceException);
    EXPECT_THROW(calculate(R"("AbilityType":"Parry")", R"("AbilityType":"Rush")"), base::InvalidCastException);
}

TEST(EffectDescs, HaveTheClassOfTheirType) {
    std::vector<CharacterEffectType> typesWithoutDesc;
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        try {
            EXPECT_EQ(CreateEffectBalanceDesc(type)->CharacterEffectType, type);
        } catch (const base::NotImplementedException&) {
            typesWithoutDesc.push_back(type);
        }
    }
    using enum CharacterEffectType;
    // A new effect type fails here until it gets a description or is added to this list, which
    // follows the order of EnumValues.
    EXPECT_EQ(typesWithoutDesc, (std::vector{StuporJerk, Attack02, Attack03, SpeederSpeed}));

    // The type and the values of a passive ability are optional.
    const auto read = [](const char* text) { return JsonSerializer::FromJson<PassiveAbilityDesc>(text); };
    EXPECT_EQ(read("{}").EffectDesc->CharacterEffectType, None);
    EXPECT_TRUE(dynamic_cast<const ShieldEffectDesc*>(read(R"({"Type":"Shield"})").EffectDesc.Get()));
    // The type stands after the values that depend on it, so the reader must not rely on the order
    // of the members.
    const auto shield = read(R"({"EffectDesc":{"RechargeDuration":4},"Type":"Shield"})").EffectDesc;
    EXPECT_EQ(dynamic_cast<const ShieldEffectDesc&>(*shield).RechargeDuration, 4);
}

}
}
