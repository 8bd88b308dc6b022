/*
 * Counts the materials, runes and glyphs of the player, loads them from the village's description
 * and packs them again. Materials and runes have an object for each valid type from Init on, and
 * their counts go up and down in place. Glyphs are in a map by type: an entry is created when the
 * first one is added and removed when the last one is gone. After Init, each change of a count is
 * followed by an event with the changed object, so listeners can read the new count from it.
 */
#include "village/items/InventoryJunk.h"

#include "core/diagnostics/Assert.h"
#include "core/diagnostics/Guards.h"
#include "village/session/Amounts.h"

using BX::Core::Assert;
using BX::Core::Int32Guard;

void InventoryJunk::Init(const VillageDesc& desc) {
    // Makes a repeated Init start from nothing instead of adding to the previous content.
    DeInit();
    for (const MaterialDesc& material : desc.Materials) m_materials.Add(base::Make<Material>(material));
    for (const RuneDesc& rune : desc.Runes) m_runes.Add(base::Make<Rune>(rune));
    for (const GlyphDesc& glyph : desc.Glyphs) {
        // Several records of one type are merged, as the map has one entry per type: counts of 3
        // and 4 give 7. SaturatingAdd stops at the limit where a plain sum would overflow.
        if (const auto* existing = m_glyphs.Find(glyph.CharacterEffectType()))
            (*existing)->SetCount(SaturatingAdd((*existing)->Count(), glyph.Count));
        else
            m_glyphs.Add(glyph.CharacterEffectType(), base::Make<VillageGlyph>(glyph));
    }
    // Fills the gaps after the stored records are in, so that existing counts are kept and only
    // missing combinations get a new object. Any is a wildcard for searches, not a quality that a
    // material can have.
    for (const MaterialType type : base::EnumValues<MaterialType>())
        for (const MaterialQuality quality : base::EnumValues<MaterialQuality>())
            if (quality != MaterialQuality::Any) GetOrAddMaterial(type, quality);
    for (const RuneType type : base::EnumValues<RuneType>()) GetOrAddRune(type);
}

void InventoryJunk::DeInit() {
    m_materials.Clear();
    m_runes.Clear();
    m_glyphs.Clear();
}

// Materials and runes that the player has none of are written as well.
void InventoryJunk::Pack(VillageDesc& desc) const {
    desc.Materials = m_materials.ConvertAll([](const auto& material) { return material->Desc(); });
    desc.Runes = m_runes.ConvertAll([](const auto& rune) { return rune->Desc(); });
    desc.Glyphs = m_glyphs.Values().ConvertAll([](const auto& glyph) { return glyph->Desc(); });
}

// ---- Materials

static std::string DescribeMaterial(MaterialType type, MaterialQuality quality) {
    return base::EnumText(type) + ", quality: " + base::EnumText(quality);
}

// Compares the quality exactly, while TryGetMaterialByRef lets Any match all of them. Pass a real
// quality: with Any, this would create an object of its own. The reference stays valid when the
// list grows, as the list holds Refs.
Material& InventoryJunk::GetOrAddMaterial(MaterialType type, MaterialQuality quality) {
    const auto* existing = m_materials.Find(
        [&](const auto& material) { return material->Type() == type && material->Quality() == quality; });
    return existing ? **existing
                    : *m_materials.Add(base::Make<Material>(MaterialDesc{.Type = type, .Quality = quality}));
}

void InventoryJunk::AddMaterials(MaterialType type, MaterialQuality quality, int32_t count) {
    Material& material = GetOrAddMaterial(type, quality);
    material.SetCount(SaturatingAdd(material.Count(), count));
    EventMaterialCountChanged.SafeInvoke(material);
}
void InventoryJunk::AddMaterials(const BXList<MaterialDesc>& materials) {
    for (const MaterialDesc& material : materials) AddMaterials(material.Type, material.Quality, material.Count);
}

void InventoryJunk::RemoveMaterials(MaterialType type, MaterialQuality quality, int32_t count) {
    Int32Guard::ShouldNotBeNegative(count, "count");
    // With Any, TryGetMaterialByRef would return the first material of the type, and the count
    // would be taken from an arbitrary quality. So Any is treated as not found.
    const auto material = quality == MaterialQuality::Any ? nullptr : TryGetMaterialByRef(type, quality);
    if (!material) return Assert::Throw("Cannot find material with type: " + DescribeMaterial(type, quality));
    if (material->Count() < count) Assert::Throw("Negative materials count! Type: " + DescribeMaterial(type, quality));
    // With 3 in stock and 5 to remove, 3 - 5 = -2 becomes 0.
    material->SetCount(std::max(material->Count() - count, 0)); // Throw has only logged the error
    EventMaterialCountChanged.SafeInvoke(*material);
}

base::Ref<Material> InventoryJunk::TryGetMaterialByRef(MaterialType type, MaterialQuality quality) const {
    const auto* found = m_materials.Find([&](const auto& material) {
        // The first match in the list's order wins, so with Any the result depends on how the
        // stored records were ordered.
        return material->Type() == type && (quality == MaterialQuality::Any || material->Quality() == quality);
    });
    return found ? *found : nullptr;
}
Material& InventoryJunk::GetMaterialByRef(MaterialType type, MaterialQuality quality) const {
    const auto material = TryGetMaterialByRef(type, quality);
    if (!material)
        throw base::Exception("Material has not been found in inventory, type: " + DescribeMaterial(type, quality));
    // The list still holds the object after the local Ref is gone, so the reference is good until
    // DeInit.
    return *material;
}

// ---- Runes

Rune& InventoryJunk::GetOrAddRune(RuneType type) {
    const auto rune = TryGetRuneByRef(type);
    return rune ? *rune : *m_runes.Add(base::Make<Rune>(RuneDesc{.Type = type}));
}

void InventoryJunk::AddRunes(RuneType type, int32_t count) {
    Rune& rune = GetOrAddRune(type);
    rune.SetCount(SaturatingAdd(rune.Count(), count));
    EventRuneCountChanged.SafeInvoke(rune);
}
void InventoryJunk::AddRunes(const BXList<RuneDesc>& runes) {
    for (const RuneDesc& rune : runes) AddRunes(rune.Type, rune.Count);
}

void InventoryJunk::RemoveRune(RuneType type, int32_t count) {
    Int32Guard::ShouldNotBeNegative(count, "count");
    const auto rune = TryGetRuneByRef(type);
    if (!rune) return Assert::Throw("Cannot find rune with type: " + base::EnumText(type));
    // There is no clamp here, unlike in RemoveMaterials. With 2 runes and 3 to remove, SetCount
    // gets -1, and the exception promised in the header depends on it refusing that; the event is
    // then not reached.
    rune->SetCount(rune->Count() - count);
    EventRuneCountChanged.SafeInvoke(*rune);
}

base::Ref<Rune> InventoryJunk::TryGetRuneByRef(RuneType type) const {
    const auto* found = m_runes.Find([&](const auto& rune) { return rune->Type() == type; });
    return found ? *found : nullptr;
}
std::optional<RuneDesc> InventoryJunk::GetRune(RuneType type) const {
    if (const auto rune = TryGetRuneByRef(type)) return rune->Desc();
    Assert::Throw("Rune has not been found in inventory, Rune Type: " + base::EnumText(type));
    // Reached because Assert::Throw logs and returns.
    return std::nullopt;
}

// ---- Glyphs

void InventoryJunk::AddGlyphs(CharacterEffectType type, int32_t count) {
    const auto* existing = m_glyphs.Find(type);
    const base::Ref<VillageGlyph> glyph = existing ? *existing : m_glyphs.Add(type, base::Make<VillageGlyph>(type, 0));
    glyph->SetCount(SaturatingAdd(glyph->Count(), count));
    EventGlyphCountChanged.SafeInvoke(*glyph);
}

// The lookup fails for a type that isn't there, so both callers check ContainsGlyph first.
void InventoryJunk::SubtractGlyphs(CharacterEffectType type, int32_t count) {
    Int32Guard::ShouldNotBeNegative(count, "count");
    // A copy of the Ref, because Remove drops the one in the map and the event still needs the
    // glyph.
    const base::Ref<VillageGlyph> glyph = m_glyphs[type];
    glyph->SetCount(std::max(glyph->Count() - count, 0));
    // Removed before the event, so listeners that look at the map no longer find the type, while
    // the glyph they receive has count 0.
    if (glyph->Count() == 0) m_glyphs.Remove(type);
    EventGlyphCountChanged.SafeInvoke(*glyph);
}
void InventoryJunk::RemoveGlyphs(CharacterEffectType type, int32_t count) {
    // A missing type is only logged here, whereas the overload for lists throws an exception.
    if (!ContainsGlyph(type)) return Assert::Throw("Cannot find glyph with balance ID: " + base::EnumText(type));
    SubtractGlyphs(type, count);
}
// Works through the list one by one. If a missing glyph causes the exception, those before it have
// already been removed and their events raised.
void InventoryJunk::RemoveGlyphs(const BXList<GlyphDesc>& glyphs, bool ignoreMissingGlyphs) {
    for (const GlyphDesc& glyph : glyphs) {
        const CharacterEffectType type = glyph.CharacterEffectType();
        if (ContainsGlyph(type))
            SubtractGlyphs(type, glyph.Count);
        else if (!ignoreMissingGlyphs)
            throw base::Exception("Cannot find glyph " + base::EnumText(type));
    }
}

bool InventoryJunk::HasAtLeastOneGlyph(CharacterEffectType type) const {
    const auto* glyph = m_glyphs.Find(type);
    return glyph && (*glyph)->Count() > 0;
}
// Looks at the entries whatever their count, so a stored passive glyph with count 0 also makes
// this true.
bool InventoryJunk::ContainsAnyPassiveGlyph() const {
    return std::ranges::any_of(m_glyphs,
                               [](const auto& glyph) { return glyph.Value->ActivityType() == GlyphActivity::Passive; });
}
