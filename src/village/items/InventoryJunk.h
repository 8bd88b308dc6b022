#pragma once

#include "core/collections/BXDictionary.h"
#include "village/items/Goods.h"

/// Materials, runes and glyphs.
class InventoryJunk : public base::Object {
public:
    ActionNative<Material&> EventMaterialCountChanged;
    ActionNative<Rune&> EventRuneCountChanged;
    ActionNative<VillageGlyph&> EventGlyphCountChanged; ///< 0 for one that has gone

    void Init(const VillageDesc& desc);
    void DeInit();
    void Pack(VillageDesc& desc) const;

    // ---- Materials. There is one of each type and quality, also where the player has none.

    const BXList<base::Ref<Material>>& Materials() const { return m_materials; }
    void AddMaterials(MaterialType type, MaterialQuality quality, int32_t count);
    void AddMaterials(const BXList<MaterialDesc>& materials);
    /// The caller has asked whether there are enough. What is missing is logged, and none are left.
    void RemoveMaterials(MaterialType type, MaterialQuality quality, int32_t count);
    void RemoveMaterials(const MaterialDesc& material) {
        RemoveMaterials(material.Type, material.Quality, material.Count);
    }
    /// None for a type that isn't listed. For the quality Any it is the first of the type.
    base::Ref<Material> TryGetMaterialByRef(MaterialType type, MaterialQuality quality) const;
    /// Throws Exception where that gives none.
    Material& GetMaterialByRef(MaterialType type, MaterialQuality quality) const;
    /// The same as a record, which stays as it is.
    MaterialDesc GetMaterial(MaterialType type, MaterialQuality quality) const {
        return GetMaterialByRef(type, quality).Desc();
    }
    bool HasMaterial(MaterialType type, MaterialQuality quality) const {
        return bool(TryGetMaterialByRef(type, quality));
    }

    // ---- Runes, likewise one of each type

    const BXList<base::Ref<Rune>>& Runes() const { return m_runes; }
    void AddRunes(RuneType type, int32_t count);
    void AddRunes(const BXList<RuneDesc>& runes);
    /// Throws AssertionException when there are fewer, and takes none.
    void RemoveRune(RuneType type, int32_t count = 1);
    void RemoveRunes(const RuneDesc& rune) { RemoveRune(rune.Type, rune.Count); }
    base::Ref<Rune> TryGetRuneByRef(RuneType type) const;
    /// None is logged.
    std::optional<RuneDesc> GetRune(RuneType type) const;

    // ---- Glyphs that the player has

    const BXDictionary<CharacterEffectType, base::Ref<VillageGlyph>>& Glyphs() const { return m_glyphs; }
    BXList<base::Ref<VillageGlyph>> GetGlyphsList() const { return m_glyphs.Values(); }
    void AddGlyphs(CharacterEffectType type, int32_t count);
    /// As many as there are.
    void RemoveGlyphs(CharacterEffectType type, int32_t count);
    void RemoveGlyphs(const VillageGlyph& glyph, int32_t count) { RemoveGlyphs(glyph.BalanceID(), count); }
    /// Throws Exception for one that isn't there, unless those are ignored.
    void RemoveGlyphs(const BXList<GlyphDesc>& glyphs, bool ignoreMissingGlyphs);
    bool ContainsGlyph(CharacterEffectType type) const { return m_glyphs.ContainsKey(type); }
    bool ContainsGlyph(const VillageGlyph& glyph) const { return ContainsGlyph(glyph.BalanceID()); }
    bool HasAtLeastOneGlyph(CharacterEffectType type) const;
    bool ContainsAnyPassiveGlyph() const;
    /// Throws KeyNotFoundException for one that isn't there.
    VillageGlyph& GetGlyph(int32_t balanceID) const { return *m_glyphs[static_cast<CharacterEffectType>(balanceID)]; }

private:
    Material& MaterialOf(MaterialType type, MaterialQuality quality);
    Rune& RuneOf(RuneType type);
    void TakeGlyphs(CharacterEffectType type, int32_t count);

    BXList<base::Ref<Material>> m_materials;
    BXList<base::Ref<Rune>> m_runes;
    BXDictionary<CharacterEffectType, base::Ref<VillageGlyph>> m_glyphs;
};
