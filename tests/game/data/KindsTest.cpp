/*
 * Checks the functions that convert and classify values of the game's enumerations, such as
 * characters, glyph effects, items, cards and commands. They are free functions called with
 * constants, so the tests share no state and can run in any order. Much of the attention goes to
 * values without a counterpart: some conversions throw for them, others return a neutral value
 * such as Undefined or None, so callers can't treat them alike.
 */
#include "base/Errors.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Combat.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/kinds/States.h"

#include <gtest/gtest.h>

namespace {

TEST(CharacterKinds, VariantsBelongToTheirBaseType) {
    using enum CharacterViewType;
    // One row holds a character and what the four conversions must return for it. Base and weapon
    // type are separate because they can differ: GuardianTrollheim has the base Guardian but keeps
    // its own weapon type, while Lancelot02 shares both with Lancelot.
    struct Case {
        CharacterViewType Type, Base, Weapon;
        CharacterViewTypeFlag Flag;
        NPCCharacterType NPC;
    };
    for (const Case& c : {
             // The first row has to name its type, since the element type of the list is deduced
             // from it.
             Case{Swordsman, Swordsman, Swordsman, CharacterViewTypeFlag::Swordsman, NPCCharacterType::Militiaman},
             {Fergus, Fergus, Fergus, CharacterViewTypeFlag::Fergus, NPCCharacterType::Militiaman},
             {Priest, Priest, Priest, CharacterViewTypeFlag::Priest, NPCCharacterType::Priest},
             {Lancelot02, Lancelot, Lancelot, CharacterViewTypeFlag::Lancelot, NPCCharacterType::Lancelot},
             {GuardianTrollheim, Guardian, GuardianTrollheim, CharacterViewTypeFlag::Guardian,
              NPCCharacterType::Guardian},
         }) {
        // Adds the character's name to a failure, which would otherwise not tell the row.
        SCOPED_TRACE(base::EnumText(c.Type));
        EXPECT_EQ(BaseType(c.Type), c.Base);
        EXPECT_EQ(BaseWeaponType(c.Type), c.Weapon);
        EXPECT_EQ(ToCharacterViewTypeFlag(c.Type), c.Flag);
        EXPECT_EQ(ToNPCCharacterType(c.Type), c.NPC);
    }
    EXPECT_EQ(GetNext(Fergus), Guardian);
    // Stepping through the characters includes variants, not just base types.
    EXPECT_EQ(GetPrevious(Swordsman), GuardianTrollheim);
    // The flags are given in another order than the expected list, since a combination of bits
    // can't keep one. Guardian yields the base type alone, without its Trollheim variant.
    const auto types = GetCharacterViewTypes(CharacterViewTypeFlag::Ingvarr | CharacterViewTypeFlag::Guardian |
                                             CharacterViewTypeFlag::Swordsman);
    EXPECT_EQ(types, (BXList{Swordsman, Guardian, Ingvarr}));
}

TEST(CharacterKinds, ConvertOnlyValuesThatExistInTheOtherEnumeration) {
    EXPECT_EQ(ToPremiumCharacterType(CharacterViewType::Fergus), PremiumCharacterType::Fergus);
    EXPECT_EQ(ToPremiumCharacterType(CharacterType::Rurik), PremiumCharacterType::Rurik);
    EXPECT_EQ(ToCharacterViewType(PremiumCharacterType::Witch), CharacterViewType::Witch);
    // A character without a comics bundle gives Undefined, whereas the conversions below throw
    // when the target has no such value.
    EXPECT_EQ(ToComicsBundleType(PremiumCharacterType::Murdoch), ComicsBundleType::Undefined);
    EXPECT_EQ(ToComicsBundleType(PremiumCharacterType::Ingvarr), ComicsBundleType::Ingvarr);
    EXPECT_THROW(ToCharacterType(CharacterViewType::Guardian), base::ArgumentOutOfRangeException);
    EXPECT_THROW(ToPremiumCharacterType(CharacterType::Berserk), base::ArgumentOutOfRangeException);
    // AllCharacters doesn't name a single character, so there is nothing to convert it to.
    EXPECT_THROW(ToPremiumCharacterType(ComicsBundleType::AllCharacters), base::Exception);
    // The cast makes a number without a matching flag, which must not silently become an empty
    // flag.
    EXPECT_THROW(ToCharacterViewTypeFlag(CharacterViewType(50)), base::NotImplementedException);
}

TEST(Kinds, OnlyGlyphsAreActiveOrPassive) {
    using enum CharacterEffectType;
    // For an effect that isn't a glyph neither answer would be right, so the function throws.
    for (auto type : {StunStun01, DoctorAreaHeal, LightningAreaStrike01, StunStone01, EvilSpirit, Health})
        EXPECT_THROW(ToGlyphActivity(type), base::NotImplementedException) << base::EnumText(type);
    EXPECT_EQ(ToGlyphActivity(SilenceArea01), GlyphActivity::Active)
        << "a part of a glyph that counts as a glyph itself";
    EXPECT_EQ(ToGlyphActivity(Shield), GlyphActivity::Passive);
}

TEST(Kinds, AreClassifiedAndConverted) {
    // ToCategory returns a variant. std::get throws if it holds another alternative, so this
    // checks the kind of item as well as the value.
    EXPECT_EQ(std::get<WeaponType>(ToCategory(ResourceItemType::LightAxe)), WeaponType::Axe);
    EXPECT_EQ(std::get<EquipmentItemType>(ToCategory(ResourceItemType::Hood)), EquipmentItemType::Helmet);
    EXPECT_THROW(ToCategory(ResourceItemType::Undefined), base::Exception);
    // Card categories are ranges of numbers, tested here at their borders: 99 is still an item and
    // 100 already an action, 299 is still a lottery card and 300 belongs to no category.
    EXPECT_EQ(GetCategory(CardType(99)), CardCategory::Item);
    EXPECT_EQ(GetCategory(CardType(100)), CardCategory::Action);
    EXPECT_EQ(GetCategory(CardType(299)), CardCategory::Lottery);
    EXPECT_THROW(GetCategory(CardType::None), base::NotImplementedException);
    EXPECT_THROW(GetCategory(CardType(300)), base::NotImplementedException);
    EXPECT_TRUE(IsReactable(PunchType(12))); // a value without a name
    EXPECT_FALSE(IsReactable(PunchType::Valhalla));
    // The two directions differ: a command without a map action becomes None, but None can't be
    // turned back into a command.
    EXPECT_EQ(ToMapActionType(CommandType::Ok), MapActionType::None);
    EXPECT_EQ(ToBattleCommandType(MapActionType::OnMyWay), BattleCommandType::Move);
    EXPECT_THROW(ToCommandType(MapActionType::None), base::Exception);
    EXPECT_TRUE(IsSingleOrTutorialBattle(GameState::ReplayBattle));
    EXPECT_FALSE(IsBattle(GameState::ReplayBattleLoading));
    EXPECT_EQ(base::EnumText(InputType::Default), "Third"); // the same value has two names
}

}
