#pragma once

#include "core/collections/BXDictionary.h"
#include "village/items/Goods.h"

/// Materials, runes and glyphs.
class InventoryJunk : public base::Object {
public:
    ActionNative<Material&> EventMaterialCountChanged;
    ActionNative<Rune&> EventRuneCountChanged;
    ActionNative<VillageGlyph&> EventGlyphCountChanged; ///< count 0 when the last one is gone

    void Init(const VillageDesc& desc);
    void DeInit();
    void Pack(VillageDesc& desc) const;

    // ---- Materials. There is an object for each type and quality, even if the player has none.

    const BXList<base::Ref<Material>>& Materials() const { return m_materials; }
    void AddMaterials(MaterialType type, MaterialQuality quality, int32_t count);
    void AddMaterials(const BXList<MaterialDesc>& materials);
    /// Callers have to check first that there are enough. Logs an error if some are missing, and leaves 0.
    void RemoveMaterials(MaterialType type, MaterialQuality quality, int32_t count);
    void RemoveMaterials(const MaterialDesc& material) {
        RemoveMaterials(material.Type, material.Quality, material.Count);
    }
    /// Returns null for an unknown type. With the quality Any, returns the first material of the type.
    base::Ref<Material> TryGetMaterialByRef(MaterialType type, MaterialQuality quality) const;
    /// Throws Exception instead of returning null.
    Material& GetMaterialByRef(MaterialType type, MaterialQuality quality) const;
    /// Returns a copy of the record.
    MaterialDesc GetMaterial(MaterialType type, MaterialQuality quality) const {
        return GetMaterialByRef(type, quality).Desc();
    }
    /// True for each valid type and quality, even if the player has none.
    bool HasMaterial(MaterialType type, MaterialQuality quality) const {
        return bool(TryGetMaterialByRef(type, quality));
    }

    // ---- Runes. There is an object for each type

    const BXList<base::Ref<Rune>>& Runes() const { return m_runes; }
    void AddRunes(RuneType type, int32_t count);
    void AddRunes(const BXList<RuneDesc>& runes);
    /// If there are fewer, throws AssertionException and changes nothing.
    void RemoveRune(RuneType type, int32_t count = 1);
    void RemoveRunes(const RuneDesc& rune) { RemoveRune(rune.Type, rune.Count); }
    base::Ref<Rune> TryGetRuneByRef(RuneType type) const;
    /// Returns a copy of the record. For an unknown type, logs an error and returns nullopt.
    std::optional<RuneDesc> GetRune(RuneType type) const;

    // ---- Glyphs that the player has

    const BXDictionary<CharacterEffectType, base::Ref<VillageGlyph>>& Glyphs() const { return m_glyphs; }
    BXList<base::Ref<VillageGlyph>> GetGlyphsList() const { return m_glyphs.Values(); }
    void AddGlyphs(CharacterEffectType type, int32_t count);
    /// Removes no more than there are.
    void RemoveGlyphs(CharacterEffectType type, int32_t count);
    void RemoveGlyphs(const VillageGlyph& glyph, int32_t count) { RemoveGlyphs(glyph.BalanceID(), count); }
    /// Throws Exception for a glyph that the player doesn't have, unless `ignoreMissingGlyphs` is true.
    void RemoveGlyphs(const BXList<GlyphDesc>& glyphs, bool ignoreMissingGlyphs);
    bool ContainsGlyph(CharacterEffectType type) const { return m_glyphs.ContainsKey(type); }
    bool ContainsGlyph(const VillageGlyph& glyph) const { return ContainsGlyph(glyph.BalanceID()); }
    /// Unlike ContainsGlyph, also checks the count, which can be 0 in a stored record.
    bool HasAtLeastOneGlyph(CharacterEffectType type) const;
    bool ContainsAnyPassiveGlyph() const;
    /// Throws KeyNotFoundException if the player doesn't have it.
    VillageGlyph& GetGlyph(int32_t balanceID) const { return *m_glyphs[static_cast<CharacterEffectType>(balanceID)]; }

private:
    Material& GetOrAddMaterial(MaterialType type, MaterialQuality quality);
    Rune& GetOrAddRune(RuneType type);
    void SubtractGlyphs(CharacterEffectType type, int32_t count);

    BXList<base::Ref<Material>> m_materials;
    BXList<base::Ref<Rune>> m_runes;
    BXDictionary<CharacterEffectType, base::Ref<VillageGlyph>> m_glyphs;
};
