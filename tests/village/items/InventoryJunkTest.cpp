/*
 * Checks the stock of materials, runes and glyphs: which entries exist, how removals stop at zero,
 * and what happens when something is missing. The fixture fills the stock from a small description
 * and then counts all change events in one number, so a test can tell whether a refused call
 * changed anything.
 */
#include "village/items/InventoryJunk.h"

#include "game/data/kinds/EffectTypes.h"

namespace {

constexpr auto Life = CharacterEffectType::Life01;

struct InventoryJunkTest : testing::Test {
    using enum MaterialType;
    using enum MaterialQuality;
    InventoryJunk Junk;
    int32_t Changes = 0;

    InventoryJunkTest() {
        VillageDesc desc;
        desc.Materials = {{.Type = Wood, .Quality = Ordinary, .Count = 4}};
        // Two entries of one type must be added up: 2 + 3 = 5.
        desc.Glyphs = {{2, static_cast<int32_t>(Life)}, {3, static_cast<int32_t>(Life)}};
        Junk.Init(desc);
        // The handlers are attached after Init, so that Changes starts at 0 whatever the loading
        // reports.
        Junk.EventMaterialCountChanged += [this](Material&) { Changes++; };
        Junk.EventRuneCountChanged += [this](Rune&) { Changes++; };
        Junk.EventGlyphCountChanged += [this](VillageGlyph&) { Changes++; };
    }
};

TEST_F(InventoryJunkTest, HasAPlaceForEachKind) {
    EXPECT_EQ(Junk.Materials().size(), 9);
    EXPECT_EQ(Junk.Runes().size(), 3);
    EXPECT_EQ(Junk.GetGlyph(static_cast<int32_t>(Life)).Count(), 5);
    EXPECT_EQ(Junk.TryGetMaterialByRef(Wood, Any)->Quality(), Ordinary); // the stored wood comes first in the list
    EXPECT_THROW(Junk.GetMaterialByRef(static_cast<MaterialType>(7), Any), base::Exception);
}

TEST_F(InventoryJunkTest, NothingFallsBelowZero) {
    // Removing 5 of 4 stops at 0 without an exception, whereas removing too many runes below
    // throws.
    Junk.RemoveMaterials(Wood, Ordinary, 5);
    EXPECT_EQ(Junk.GetMaterial(Wood, Ordinary).Count, 0);
    EXPECT_THROW(Junk.RemoveMaterials(Wood, Ordinary, -5), base::Exception); // would add materials
    Junk.AddRunes(RuneType::Special, 2);
    EXPECT_THROW(Junk.RemoveRune(RuneType::Special, 3), base::Exception);
    EXPECT_EQ(Junk.GetRune(RuneType::Special)->Count, 2);
    Junk.RemoveGlyphs(Life, 100);
    EXPECT_FALSE(Junk.ContainsGlyph(Life));
    EXPECT_EQ(Changes, 3); // the two calls that threw changed nothing
}

TEST_F(InventoryJunkTest, MissingGlyphsCanBeIgnored) {
    // The missing glyph comes first and the owned one second, so ignoring the former must not end
    // the removal early.
    const BXList<GlyphDesc> used = {{1, static_cast<int32_t>(CharacterEffectType::Attack01)},
                                    {1, static_cast<int32_t>(Life)}};
    EXPECT_THROW(Junk.RemoveGlyphs(used, /*ignoreMissingGlyphs*/ false), base::Exception);
    // A refused removal takes nothing, not even the glyph that the player has.
    EXPECT_EQ(Junk.GetGlyph(static_cast<int32_t>(Life)).Count(), 5);
    Junk.RemoveGlyphs(used, /*ignoreMissingGlyphs*/ true);
    EXPECT_EQ(Junk.GetGlyph(static_cast<int32_t>(Life)).Count(), 4);
}

}
