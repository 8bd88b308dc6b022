/*
 * Checks how values marked as Localizable are collected from described records, including records
 * nested in them. The text of each mark is parsed into an attribute, which decides the order of
 * the values and the strings they are shown with.
 */
#include "game/data/util/LocalizableInfo.h"

#include "base/Describe.h"
#include "base/Errors.h"

#include <gmock/gmock.h>

namespace ZR_Core::Utils::test {

struct PoisonDesc {
    float Damage = 0.1f;
    RECORD(PoisonDesc)
};
DESCRIBE(PoisonDesc, Localizable(Damage, "unit_points key=ab_poison"))

struct JumpDesc {
    int32_t Id = 1;
    float Duration = 2.5f;
    int32_t Power = 40;
    std::optional<PoisonDesc> Poison = PoisonDesc();
    RECORD(JumpDesc)
};
// Power is described last but marked "main", which moves it to the front of the result. Id has no
// mark and is left out, and Poison contributes its own Damage instead of itself.
DESCRIBE(JumpDesc, Id, Localizable(Duration, "unit_seconds"), Localizable(Poison, ""),
         Localizable(Power, "unit_percent main weapon"))

struct ComboDesc {
    JumpDesc Last;
    RECORD(ComboDesc)
};
DESCRIBE(ComboDesc, Localizable(Last, "main"))

TEST(LocalizableInfo, FindsTheValuesThatPlayersSee) {
    JumpDesc jump;
    const auto figures = LocalizableInfoAttributeUtils::GetLocalizableMembers(jump.AsRecord());
    const auto names = figures.ConvertAll([](const auto& figure) { return std::string(figure.Name); });
    ASSERT_THAT(names, testing::ElementsAre("Power", "Duration", "Damage")); // the main value comes first
    EXPECT_EQ(std::get<int32_t>(figures[0].Value), 40);
    EXPECT_EQ(figures[0].Attribute.ValueLocalizationString, "unit_percent");
    EXPECT_TRUE(figures[0].Attribute.IsAffectedByWeaponDamage);
    EXPECT_EQ(std::get<float>(figures[2].Value), 0.1f);
    EXPECT_EQ(figures[2].Attribute.KeyLocalizationString, "ab_poison");
    // Collecting all members needs every nested record to be present, while the search for the
    // main one below still works without Poison.
    jump.Poison.reset();
    EXPECT_THROW(LocalizableInfoAttributeUtils::GetLocalizableMembers(jump.AsRecord()), base::NullReferenceException);

    EXPECT_EQ(LocalizableInfoAttributeUtils::GetLocalizableMainMember(jump.AsRecord())->Name, "Power");
    EXPECT_EQ(LocalizableInfoAttributeUtils::GetLocalizableMainMember(ComboDesc().AsRecord())->Name, "Power");
    // Damage is localizable but not marked "main", so there is no main member.
    EXPECT_FALSE(LocalizableInfoAttributeUtils::GetLocalizableMainMember(PoisonDesc().AsRecord()));
}

}
