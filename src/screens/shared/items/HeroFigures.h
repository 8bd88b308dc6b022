#pragma once

#include "client/village/LuckHelper.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "screens/shared/halves/Halves.h"

namespace ZR_Client::UI::Village {

/// A character's stats: health, damage and the main value of each ability.
class HeroFigures {
public:
    using Slot = SlotStatsInfoType;
    struct Figure {
        float Base = 0;  ///< without equipment
        float Total = 0; ///< with the character's equipment and the ship's figurehead
    };

    /// Characters for sale have no equipment. `others` contains the equipment of another player's characters, but not
    /// their figurehead: it is ignored, or replaced by the local player's if `areOnPlayersShip` is true.
    void Refresh(const ZR_Core::ICharacterInfo& hero, const HeroesOfPlayer* others, bool areOnPlayersShip = false);

    Figure Of(Slot slot) const;
    /// Returns what the current dice add.
    Figure GainOf(Slot slot) const;
    /// Returns what each pip of `die` adds.
    float StepOf(Slot slot, int32_t die) const;
    /// Returns what a single pip would add.
    float PipOf(Slot slot) const;

    /// Returns the text ID of the stat's format.
    std::string UnitOf(Slot slot) const;
    std::string TextOf(Slot slot, float value) const;
    static std::string TextOf(Slot slot, const std::string& format, float value);
    std::string NameOf(Slot slot) const;
    std::string IconOf(Slot slot) const;

    const IAbilitiesCalculator& Abilities() const { return m_dressed ? m_dressed->Abilities : *m_abilities; }
    // The calculators for a character with equipment, or null.
    const CharacterDescHealthCalculator* Health() const { return m_dressed ? &m_dressed->Health : nullptr; }
    const CharacterDescDamageCalculator* Damage() const { return m_dressed ? &m_dressed->Damage : nullptr; }

    static int32_t DieOf(const ZR_Core::CharacterDesc& hero, Slot slot);
    static int32_t PreviousDieOf(const ZR_Core::CharacterDesc& hero, Slot slot);

private:
    struct Clothes {
        ZR_Core::CharacterEquipmentDesc Equipment;
        CharacterDescBaseCalculator::Items Items;
        base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> Head;
    };
    struct Dressed {
        ZR_Core::CharacterDesc Hero; // a copy of the current record
        Clothes Worn;
        CharacterDescHealthCalculator Health;
        CharacterDescDamageCalculator Damage;
        CharacterDescAbilitiesCalculator Abilities;
    };
    static std::optional<Clothes> ClothesOf(const ZR_Core::CharacterDesc& hero, const HeroesOfPlayer* others);
    CharacterEffectType AbilityOf(Slot slot) const;
    double AbilityGain(Slot slot, int32_t levels) const;

    std::unique_ptr<Dressed> m_dressed;
    std::unique_ptr<IHealthCalculator> m_health; // these are for characters without equipment
    std::unique_ptr<IDamageCalculator> m_damage;
    std::unique_ptr<IAbilitiesCalculator> m_abilities;
    ZR_Core::BalanceRecord<ZR_Core::CharacterBalanceDesc> m_balance;
};

}
