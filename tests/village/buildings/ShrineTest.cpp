/*
 * Checks how the Shrine turns runes and silver into glyphs and how it puts a glyph into an item.
 * The fixture fixes the recipe and the price, and the tests compare the inventories and resources
 * of Owner before and after a call. Enchanting takes two steps that must come in this order:
 * StartItemEnchantment uses up the glyph and stores the options in the item, then
 * ApplyItemEnchantment puts the chosen option into the slot.
 */
#include "village/buildings/Shrine.h"

#include "game/data/kinds/EffectTypes.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using ZR_Core::Managers::BalanceManager;
using Reason = Shrine::NotAllowedToStartRunespellReason;

/// A glyph costs 2 special runes and 10 silver. The player has 3 runes. 101 is the number of the glyph Life01, and
/// 20203 a weapon of the player.
struct ShrineTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Shrine& Building = Owner.Shrine();

    ShrineTest() {
        Village.Environment->ChangeBalance(&BalanceManager::RunescriptRunesCount, [](auto& recipes) {
            recipes = {ZR_Core::MakeRecord(
                RunescriptRunesCountDesc{.Activity = GlyphActivity::Active, .Counts = {{RuneType::Special, 2}}})};
        });
        Village.Environment->ChangeBalance(&BalanceManager::Glyphs, [](auto& glyphs) {
            auto& active = glyphs.GlyphsActivityBalanceDesc[GlyphActivity::Active];
            active.CraftCostResourceType = ResourceType::Silver;
            active.CraftCost = 10;
        });
    }
    // Also checks that the returned bool and the reason agree: production is allowed exactly when
    // the reason is Undefined. Reasons are flags, so one result can name several obstacles.
    Reason GetRefusalReason(int32_t count) const {
        Reason reason{};
        EXPECT_EQ(Building.IsProductionAllowed(GlyphActivity::Active, count, reason), reason == Reason::Undefined);
        return reason;
    }
};

TEST_F(ShrineTest, RunesAndSilverBecomeGlyphs) {
    // The fixture has a recipe for active glyphs alone, so the test depends on Life01 being one of
    // them.
    ASSERT_EQ(ToGlyphActivity(CharacterEffectType::Life01), GlyphActivity::Active);
    const int32_t silver = Owner.Silver(), glyphs = Owner.InventoryJunk->GetGlyph(101).Count();
    Building.Produce(CharacterEffectType::Life01, 1);
    EXPECT_EQ(Owner.Silver(), silver - 10);
    EXPECT_EQ(Owner.InventoryJunk->GetRune(RuneType::Special)->Count, 1);
    EXPECT_EQ(Owner.InventoryJunk->GetGlyph(101).Count(), glyphs + 1);
    const int64_t created = Owner.PlayerVillageStatisticDesc.TotalCreateGlyph;
    // One rune is left from the first glyph. With 10 more there are 11, enough for the 4 * 2 = 8
    // that follow. The statistic must then grow by 4, the number of glyphs, and not by 1 for the
    // call.
    Owner.InventoryJunk->AddRunes(RuneType::Special, 10);
    Building.Produce(CharacterEffectType::Life01, 4);
    EXPECT_EQ(Owner.PlayerVillageStatisticDesc.TotalCreateGlyph, created + 4);
}

TEST_F(ShrineTest, RefusesGlyphsThatThePlayerCannotPayFor) {
    // One glyph takes 2 of the 3 runes, two would take 4. In 32 bits, 2^30 glyphs would need 2 *
    // 2^30 = 2^31 runes, which wraps to a negative number and would look affordable.
    EXPECT_EQ(GetRefusalReason(1), Reason::Undefined);
    EXPECT_EQ(GetRefusalReason(2), Reason::RunesNotAvailable);
    // The price of very many glyphs must not overflow.
    for (const int32_t count : {1 << 30, std::numeric_limits<int32_t>::max()})
        EXPECT_EQ(GetRefusalReason(count), Reason::RunesNotAvailable | Reason::NotEnoughMoney) << count;
    EXPECT_EQ(GetRefusalReason(-1), Reason::RunesNotAvailable);
}

/// An enchantment uses up one glyph. The player then chooses what the item gets: this glyph or a different one.
TEST_F(ShrineTest, TheChosenGlyphIsPutIntoTheItem) {
    const EquipmentItemDesc& item = *Owner.InventoryEquip->GetItem(20203);
    const int32_t glyphs = Owner.InventoryJunk->GetGlyph(101).Count();
    {
        // The options live in this block alone and are changed after the start. Level 3 in the
        // result below shows that the item uses neither the changed level 9 nor the destroyed
        // object.
        EnchantInfo options;
        options.SlotIndex = 0;
        options.Slots = {base::Make<GlyphSlot>(CharacterEffectType::Life01, 1),
                         base::Make<GlyphSlot>(CharacterEffectType::Attack01, 3)};
        Building.StartItemEnchantment(20203, CharacterEffectType::Life01, options);
        options.Slots[1]->Level = 9; // the item must have its own copy of the slots
    }
    EXPECT_EQ(Owner.InventoryJunk->GetGlyph(101).Count(), glyphs - 1);
    // The options have the indices 0 and 1. The refused choice must leave the enchantment pending,
    // since the next call still completes it.
    EXPECT_THROW(Building.ApplyItemEnchantment(20203, 2, /*generatedSlot*/ true), base::ArgumentOutOfRangeException);
    Building.ApplyItemEnchantment(20203, 1, /*generatedSlot*/ true);
    ASSERT_EQ(item.GlyphSlots.Count(), 2);
    EXPECT_EQ(item.GlyphSlots[0]->GlyphType, CharacterEffectType::Attack01);
    EXPECT_EQ(item.GlyphSlots[0]->Level, 3);
    EXPECT_EQ(item.GlyphSlots[1]->GlyphType, NoEffect); // the generated slot
    // An index of -1 means that no enchantment is pending any more.
    EXPECT_EQ(item.EnchantInfo->SlotIndex, -1);
}

}
