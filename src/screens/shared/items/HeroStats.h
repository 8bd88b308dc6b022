#pragma once

#include "client/village/LuckHelper.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "screens/shared/subpanels/Subpanels.h"

namespace ZR_Client::UI::Village {

/// A character's stats: health, damage and the main value of each ability.
class HeroStats {
public:
    using Slot = SlotStatsInfoType;
    struct StatValue {
        float Base = 0;  ///< without equipment
        float Total = 0; ///< with the character's equipment and the ship's figurehead
    };

    /// If the hero belongs to another player, `otherPlayer` contains that player's heroes and equipment; otherwise it
    /// is null. Another player's figurehead isn't known: the stats include the local player's figurehead instead if
    /// `usesLocalFigurehead` is true, and otherwise none.
    void Refresh(const ZR_Core::ICharacterInfo& hero, const PlayerHeroes* otherPlayer,
                 bool usesLocalFigurehead = false);

    StatValue GetValue(Slot slot) const;
    /// Returns what the current dice will add when the player accepts them.
    StatValue GetDiceGain(Slot slot) const;
    /// Returns what each pip adds on average if the die shows `die`. The pips of abilities can have different values.
    float GetAveragePipValue(Slot slot, int32_t die) const;
    /// Returns what the first pip adds.
    float GetPipValue(Slot slot) const;

    /// Returns the text ID of the stat's format.
    std::string GetUnit(Slot slot) const;
    std::string FormatValue(Slot slot, float value) const;
    static std::string FormatValue(Slot slot, const std::string& format, float value);
    std::string GetName(Slot slot) const;
    std::string GetIcon(Slot slot) const;

    const IAbilitiesCalculator& Abilities() const { return m_equippedHero ? m_equippedHero->Abilities : *m_abilities; }
    // Null if the equipment isn't known, for example because the character hasn't been hired yet.
    const CharacterDescHealthCalculator* Health() const { return m_equippedHero ? &m_equippedHero->Health : nullptr; }
    const CharacterDescDamageCalculator* Damage() const { return m_equippedHero ? &m_equippedHero->Damage : nullptr; }

    static int32_t GetDie(const ZR_Core::CharacterDesc& hero, Slot slot);
    static int32_t GetPreviousDie(const ZR_Core::CharacterDesc& hero, Slot slot);

private:
    struct Outfit {
        ZR_Core::CharacterEquipmentDesc Equipment;
        CharacterDescBaseCalculator::Items Items;
        base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> Head;
    };
    struct EquippedHero {
        ZR_Core::CharacterDesc Hero; // a copy of the current record
        Outfit Outfit;
        CharacterDescHealthCalculator Health;
        CharacterDescDamageCalculator Damage;
        CharacterDescAbilitiesCalculator Abilities;
    };
    static std::optional<Outfit> FindOutfit(const ZR_Core::CharacterDesc& hero, const PlayerHeroes* otherPlayer);
    CharacterEffectType GetAbility(Slot slot) const;
    double GetAbilityGain(Slot slot, int32_t levels) const;

    std::unique_ptr<EquippedHero> m_equippedHero;
    std::unique_ptr<IHealthCalculator> m_health; // these are used if the equipment isn't known
    std::unique_ptr<IDamageCalculator> m_damage;
    std::unique_ptr<IAbilitiesCalculator> m_abilities;
    ZR_Core::BalanceRecord<ZR_Core::CharacterBalanceDesc> m_balance;
};

}
