/*
 * Checks the formulas that turn a hero, the worn items, their glyphs and a ship's figurehead into
 * damage, health, ability values and a metascore. The fixture loads a small balance with round
 * numbers, and each test changes the hero or the items and compares the result with a hand
 * calculation. Calculators get their inputs through Refresh. Later changes to the fixture's items
 * and equipment show up without another Refresh, but a different figurehead has to be passed to a
 * new one.
 */
#include "game/effects/formulas/CharacterDescCalculators.h"

#include "core/serialization/JsonSerializer.h"
#include "game/balance/TestBalance.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/formulas/Metascore.h"

#include <gtest/gtest.h>

namespace {

using namespace ZR_Core;

/// A hero with a sword of 20 damage. The shield, chest and helmet add 30, 50 and 10 to the hero's health. Each damage
/// increment adds 3 damage, and each health increment 15 health. With two damage increments, the hero's own damage is
/// 96. The first ability is the "super ability".
struct CharacterDescCalculators : testing::Test {
    CharacterDescCalculators() {
        Balance.Load({
            {"characters", R"([{"CharacterType":"Swordsman","WeaponsCount":"Two","RightWeaponType":"Sword",
                "LeftWeaponType":"Shield","Ability1":"CrownHit","Ability2":"Rush","BaseHealth":1000,"BaseDamage":90},
                {"CharacterType":"Spearman","WeaponsCount":"Two","Ability1":"CrownHit","Ability2":"Dodging"}])"},
            {"abilities", R"([
                {"AbilityType":"CrownHit","Level":1,"Cooldown":28,"Effect":{"DamagePower":140}},
                {"AbilityType":"CrownHit","Level":2,"Cooldown":28,"Effect":{"DamagePower":150}},
                {"AbilityType":"Rush","Level":1,"Cooldown":30,"Effect":{"DamagePercentage":20}},
                {"AbilityType":"Rush","Level":2,"Cooldown":30,"Effect":{"DamagePercentage":20}},
                {"AbilityType":"Dodging","Level":1,"Effect":{"DodgePercentage":60}},
                {"AbilityType":"Dodging","Level":2,"Effect":{"DodgePercentage":80}}])"},
            {"recipes", R"([
                {"ID":1,"ItemType":"RightWeapon","BonusType":"Damage","MinStatModifierValue":20},
                {"ID":2,"ItemType":"LeftWeapon","BonusType":"Health","MinStatModifierValue":30},
                {"ID":3,"ItemType":"Chest","BonusType":"Health","MinStatModifierValue":50},
                {"ID":4,"ItemType":"Helmet","BonusType":"Health","MinStatModifierValue":10},
                {"ID":5,"ItemType":"RightWeapon","BonusType":"Damage","MinStatModifierValue":60}])"},
            {"glyphs_balance_desc", R"([{"GlyphsActivityBalanceDesc":{"Passive":{"Glyphs":[
                {"ID":"Lion01","LevelsCount":5,"BasicEffect":{"ExtraDamagePercentage":10},
                 "LevelStepEffect":{"ExtraDamagePercentage":5}},
                {"ID":"Bull01","LevelsCount":5,"BasicEffect":{"PercentHealthUp":10}},
                {"ID":"Puma01","LevelsCount":5,"BasicEffect":{"PowerPercentage":50}},
                {"ID":"BoostAbility01","LevelsCount":5,"BasicEffect":{"CooldownDecreasePercentage":25}}]}}}])"},
        });
        // Recipe 5 gets no entry, because it serves only as a replacement weapon that the hero
        // doesn't own.
        for (int32_t id = 1; id <= 4; id++) Items.Add(id, MakeItem(id));
        // Together with the base damage this gives 90 + 2 * 3 = 96.
        Hero.DamageIncrement = 2;
        Equipment.RightWeaponID = 1;
        Equipment.LeftWeaponID = 2;
        Equipment.ChestID = 3;
        Equipment.HelmetID = 4;
        Figurehead = MakeFigurehead(CharacterEffectType::Damage, R"({"PercentDamageUp":50})");
    }
    static base::Ref<const DrakkarHeadBalanceDesc> MakeFigurehead(CharacterEffectType type, const char* effect) {
        DrakkarHeadBalanceDesc head(type);
        // The constructor has already created an effect that fits the type, and the JSON fills in
        // just the members it names.
        JsonSerializer::Populate(*head.Effect, effect);
        return MakeRecord(std::move(head));
    }
    static EquipmentItemDesc MakeItem(int32_t recipe) {
        EquipmentItemDesc item;
        // Both ids equal the recipe's number, as does the key in Items, so one number identifies
        // an item everywhere in these tests.
        item.DBID = item.BalanceID = recipe;
        return item;
    }
    void Enchant(int32_t item, CharacterEffectType glyph, int32_t level = 1) {
        Items[item].GlyphSlots.Add(base::Make<GlyphSlot>(glyph, level));
    }
    // The calculator keeps looking at the fixture's data after it is returned, which lets tests
    // add glyphs to items afterwards. Without an argument the hero has no figurehead.
    template <class Calculator> Calculator MakeCalculator(base::Ref<const DrakkarHeadBalanceDesc> head = nullptr) {
        Calculator calculator;
        calculator.Refresh(Hero, Equipment, Items, head);
        return calculator;
    }

    Managers::TestBalance Balance;
    CharacterDesc Hero;
    CharacterEquipmentDesc Equipment;
    BXDictionary<int32_t, EquipmentItemDesc> Items;
    base::Ref<const DrakkarHeadBalanceDesc> Figurehead;
};

TEST_F(CharacterDescCalculators, Damage) {
    auto damage = MakeCalculator<CharacterDescDamageCalculator>();
    EXPECT_EQ(damage.TotalDamage(), 20 + 96);
    EXPECT_EQ(MakeCalculator<CharacterDescDamageCalculator>(Figurehead).TotalDamage(), 116 * 1.5f);
    // The arguments are increments on top of those the hero has, so two more add 2 * 3 = 6.
    EXPECT_EQ(damage.GetTotalDamage(2, 0, 0), 116 + 6);
    const EquipmentItemDesc better = MakeItem(5);
    EXPECT_EQ(damage.TotalDamageWithReplacedItem(better, CharacterSlotType::RightWeapon), 60 + 96);
    EXPECT_EQ(damage.TotalDamage(), 116); // the hero still has the old sword

    Enchant(1, CharacterEffectType::Lion01);
    // At level 3 the glyph gives 10 + 2 * 5 = 20 percent. The 10 percent of the sword's glyph
    // isn't added to it, so the factor is 1.2 and not 1.3.
    Enchant(3, CharacterEffectType::Lion01, 3);
    EXPECT_FLOAT_EQ(damage.TotalDamage(), 116 * 1.2f); // the stronger of two lion effects
    Enchant(2, CharacterEffectType::Puma01);
    damage.SuperAbilityActive = true;
    // The super ability's power takes the place of the hero's own 96 damage. Puma raises it from
    // 140 to 210 but leaves the sword's 20 alone, and the lion bonus applies to the sum: 230 * 1.2
    // = 276.
    EXPECT_FLOAT_EQ(damage.TotalDamage(), (20 + 140 * 1.5f) * 1.2f);
    // The super ability is switched off first, so that only the rush counts below. It adds its 20
    // percent as a separate factor on top of the lion bonus.
    damage.SuperAbilityActive = false;
    damage.AbilityActive = true;
    EXPECT_FLOAT_EQ(damage.TotalDamage(), 116 * 1.2f * 1.2f);
}

TEST_F(CharacterDescCalculators, Health) {
    const auto health = MakeCalculator<CharacterDescHealthCalculator>();
    EXPECT_EQ(health.TotalHealth(), 1000 + 30 + 50 + 10);
    EXPECT_EQ(health.GetTotalHealth(1, 0, 0), 1090 + 15);
    Enchant(4, CharacterEffectType::Bull01);
    EXPECT_FLOAT_EQ(health.TotalHealth(), 1090 * 1.1f);
    // An id of 0 stands for an empty slot. The chest's 50 health disappears before the percentage
    // is applied: 1040 * 1.1 = 1144.
    Equipment.ChestID = 0;
    EXPECT_FLOAT_EQ(health.TotalHealth(), 1040 * 1.1f);
}

TEST_F(CharacterDescCalculators, Abilities) {
    Enchant(1, CharacterEffectType::Puma01);
    Enchant(2, CharacterEffectType::BoostAbility01);
    Enchant(3, CharacterEffectType::Lion01);
    const auto damage = MakeCalculator<CharacterDescDamageCalculator>();
    CharacterDescAbilitiesCalculator abilities;
    abilities.Refresh(Hero, Equipment, Items, damage, Figurehead);
    EXPECT_EQ(abilities.SuperAbilityMainAttribute(), 140);
    // Puma turns 140 into 210, the sword adds 20, and then the lion glyph and the figurehead
    // multiply the sum: 230 * 1.1 * 1.5 = 379.5.
    EXPECT_FLOAT_EQ(abilities.SuperAbilityMainAttributeWithBonus(), 1.1f * 1.5f * (140 * 1.5f + 20));
    // The glyph shortens the super ability's cooldown by a quarter, from 28 to 21. The second
    // ability keeps its 30.
    EXPECT_EQ(abilities.SuperAbilityCooldownWithBonus(), 28 * 0.75f);
    EXPECT_EQ(abilities.AbilityMainAttributeWithBonus(), 20); // no glyph improves it
    EXPECT_EQ(abilities.AbilityCooldownWithBonus(), 30);
    // The balance ends at level 2, so the value for level 3 continues the step between the two
    // known levels: 140, 150, 160.
    EXPECT_EQ(abilities.GetAbilities(2, 0).Ability1, 160); // two levels higher, each adds 10
    EXPECT_EQ(DefaultAbilitiesCalculator(CharacterType::Swordsman, 2).SuperAbilityMainAttribute(), 150);

    abilities.Refresh(Hero, Equipment, Items, damage,
                      MakeFigurehead(CharacterEffectType::Might, R"({"PowerPercentage":10})"));
    EXPECT_EQ(abilities.AbilityMainAttributeWithBonus(), 20)
        << "might increases the health that a rush gives, not its damage";
    // The percentages of the glyph and the figurehead are added before they are applied: 25 + 5 =
    // 30 percent off, so 28 becomes 19.6. Multiplying 0.75 by 0.95 would give 19.95. The rush gets
    // just the figurehead's 5 percent.
    abilities.Refresh(Hero, Equipment, Items, damage,
                      MakeFigurehead(CharacterEffectType::Concentration, R"({"CooldownDecreasePercentage":5})"));
    EXPECT_FLOAT_EQ(abilities.SuperAbilityCooldownWithBonus(), 28 * 0.7f);
    EXPECT_FLOAT_EQ(abilities.AbilityCooldownWithBonus(), 30 * 0.95f);
}

TEST_F(CharacterDescCalculators, BonusesRaiseDodgingToItsLimit) {
    Hero.Type = CharacterViewType::Spearman;
    const auto damage = MakeCalculator<CharacterDescDamageCalculator>();
    CharacterDescAbilitiesCalculator abilities;
    // The figurehead reaches the calculator through Refresh, so each might value needs a new call
    // before the result is read.
    const auto dodgingWith = [&](const char* might) {
        abilities.Refresh(Hero, Equipment, Items, damage, MakeFigurehead(CharacterEffectType::Might, might));
        return abilities.AbilityMainAttributeWithBonus();
    };
    EXPECT_FLOAT_EQ(dodgingWith(R"({"PowerPercentage":10})"), 66);
    // A bonus of 50 percent would turn 60 into 90, but the result stops at 75.
    EXPECT_FLOAT_EQ(dodgingWith(R"({"PowerPercentage":50})"), 75);
    // One level more has a plain value of 80. The limit holds back the bonus but doesn't lower
    // what the balance already gives.
    EXPECT_FLOAT_EQ(abilities.GetAbilitiesWithBonus(0, 1).Ability2, 80); // already above the limit without a bonus
}

TEST_F(CharacterDescCalculators, Metascore) {
    // This load redefines recipes 1 to 4, so the fixture's items now refer to other recipes. Item
    // 3, for example, becomes a chest of rank 3.
    Balance.Load({
        {"characters", R"([{"CharacterType":"Swordsman","WeaponsCount":"Two"},
                           {"CharacterType":"Berserk","WeaponsCount":"One"}])"},
        {"general_settings", R"([{"MaterialMetascoreCoefficient":{"Trash":2.5,"Ordinary":3.5,"Brilliant":10}}])"},
        {"recipes", R"([
            {"ID":1,"CharacterViewTypes":"Swordsman","ItemType":"Chest","Rank":1,"MaxStatModifierValue":20},
            {"ID":2,"CharacterViewTypes":"Swordsman","ItemType":"Chest","Rank":2,"MaxStatModifierValue":40},
            {"ID":3,"CharacterViewTypes":"Swordsman","ItemType":"Chest","Rank":3,"MinStatModifierValue":50,
             "MaxStatModifierValue":60},
            {"ID":4,"CharacterViewTypes":"Berserk","ItemType":"RightWeapon","Rank":1}])"},
    });
    const auto score = [](int32_t recipe, MaterialQuality quality) {
        return CharacterMetascoreCalculator::GetRecipeMetascore(
            *Managers::BalanceManager::Instance().AllRecipes[recipe], quality);
    };
    EXPECT_EQ(score(1, MaterialQuality::Trash), 2); // halves are rounded to the even number
    EXPECT_EQ(score(1, MaterialQuality::Ordinary), 4);
    // Above rank 1, Brilliant's factor 10 counts for all materials. A value of 50 counts as rank 2.5, because the best
    // items of ranks 2 and 3 have 40 and 60.
    EXPECT_EQ(score(3, MaterialQuality::Trash), 25);
    // Berserk carries a single weapon, so its score of 1 * 10 is doubled. Otherwise such heroes
    // would lag behind those with two items in their hands.
    EXPECT_EQ(score(4, MaterialQuality::Brilliant), 20); // for both hands

    CharacterDefaultEquipmentDesc defaultEquipment;
    // Copying just the base part makes the default equipment equal to what the hero wears, so at
    // first no item adds to the score.
    static_cast<CharacterEquipmentDesc&>(defaultEquipment) = Equipment;
    // The two damage increments count, and so do items that aren't the default ones.
    EXPECT_EQ(CharacterMetascoreCalculator(Hero, Equipment, defaultEquipment, Items).Metascore(), 2);
    Items[3].MainMaterial = MaterialQuality::Trash;
    // The id 9 belongs to no item and only has to differ from the worn chest, which now counts
    // with the 25 points calculated above.
    defaultEquipment.ChestID = 9;
    EXPECT_EQ(CharacterMetascoreCalculator(Hero, Equipment, defaultEquipment, Items).Metascore(), 2 + 25);
    const int32_t id = Hero.DBID;
    // Both heroes are copies with the same id, so they share one entry in each dictionary. Each
    // scores 2 + 25 = 27, and the party gets the sum.
    EXPECT_EQ(
        PartyMetascoreCalculator({Hero, Hero}, {{id, Equipment}}, {{id, defaultEquipment}}, {{id, Items}}).Metascore(),
        54);
}

}
