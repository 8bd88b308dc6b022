#pragma once

#include "base/DateTime.h"
#include "core/events/Event.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

// The materials, runes and glyphs of a village. Everything that shows one of them refers to the same object.

class Material : public base::Object {
public:
    explicit Material(const MaterialDesc& desc) : m_desc(desc) {}

    ActionNative<Material&> EventCountChanged;

    MaterialType Type() const { return m_desc.Type; }
    MaterialQuality Quality() const { return m_desc.Quality; }
    int32_t Count() const { return m_desc.Count; }
    void SetCount(int32_t count);
    const MaterialDesc& Desc() const { return m_desc; }

private:
    MaterialDesc m_desc;
};

class Rune : public base::Object {
public:
    explicit Rune(const RuneDesc& desc) : m_desc(desc) {}

    ActionNative<Rune&> EventCountChanged;

    RuneType Type() const { return m_desc.Type; }
    int32_t Count() const { return m_desc.Count; }
    /// Throws AssertionException for a negative count.
    void SetCount(int32_t count);
    const RuneDesc& Desc() const { return m_desc; }

private:
    RuneDesc m_desc;
};

/// Glyphs of one type.
class VillageGlyph : public base::Object {
public:
    explicit VillageGlyph(CharacterEffectType type, int32_t count = 1)
        : VillageGlyph(GlyphDesc{.Count = count, .BalanceID = static_cast<int32_t>(type)}) {}
    explicit VillageGlyph(const GlyphDesc& desc) : m_desc(desc), m_activityType(desc.ActivityType()) {}

    CharacterEffectType BalanceID() const { return m_desc.CharacterEffectType(); }
    GlyphActivity ActivityType() const { return m_activityType; }
    int32_t Count() const { return m_desc.Count; }
    /// Throws ArgumentOutOfRangeException for a negative count.
    void SetCount(int32_t count);
    const GlyphDesc& Desc() const { return m_desc; }

private:
    GlyphDesc m_desc;
    GlyphActivity m_activityType;
};

/// The chance that the next attempt gives a glyph of this kind, in percent. Not used at the moment.
class RunescriptChance {
public:
    explicit RunescriptChance(const RunescriptChanceDesc& desc) : m_desc(desc) {}

    GlyphActivity Activity() const { return m_desc.Activity; }
    void SetActivity(GlyphActivity activity) { m_desc.Activity = activity; }
    float Chance() const { return m_desc.Chance; }
    /// Limits it to the range from 0 to 100.
    void SetChance(float chance) { m_desc.Chance = std::clamp(chance, 0.f, 100.f); }
    base::DateTime LastTryTime() const { return m_desc.LastTryTime; }
    void SetLastTryTime(base::DateTime time) { m_desc.LastTryTime = time; }
    const RunescriptChanceDesc& Desc() const { return m_desc; }

private:
    RunescriptChanceDesc m_desc;
};

/// An amount of something that players can exchange.
struct CurrencyExhangeInfo {
    CraftingCurrencyType CurrencyType{};
    float Amount = 0;
};
