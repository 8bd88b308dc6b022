#pragma once

#include "client/village/LuckHelper.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "screens/shared/halves/Halves.h"

namespace ZR_Client::UI::Village {

/// What a hero is worth: his health, his damage, and the main figure of each ability.
class HeroFigures {
public:
    using Slot = SlotStatsInfoType;
    struct Figure {
        float Base = 0;  ///< his own
        float Total = 0; ///< with what he wears, and with the ship's head
    };

    /// Who is for sale wears nothing. `others` has what another player's heroes wear, but not the head of his ship:
    /// none counts, or that of the player who looks at them.
    void Refresh(const ZR_Core::ICharacterInfo& hero, const HeroesOfPlayer* others, bool areOnPlayersShip = false);

    Figure Of(Slot slot) const;
    /// What the dice add that are thrown now.
    Figure GainOf(Slot slot) const;
    /// What each pip of such a die adds.
    float StepOf(Slot slot, int32_t die) const;
    /// What a single one would add.
    float PipOf(Slot slot) const;

    /// The unit in the text that formats a figure.
    std::string UnitOf(Slot slot) const;
    std::string TextOf(Slot slot, float value) const;
    static std::string TextOf(Slot slot, const std::string& format, float value);
    std::string NameOf(Slot slot) const;
    std::string IconOf(Slot slot) const;

    const IAbilitiesCalculator& Abilities() const { return m_dressed ? m_dressed->Abilities : *m_abilities; }
    // Calculators for a hero with all that he wears, or none.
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
        ZR_Core::CharacterDesc Hero; // as he is now
        Clothes Worn;
        CharacterDescHealthCalculator Health;
        CharacterDescDamageCalculator Damage;
        CharacterDescAbilitiesCalculator Abilities;
    };
    static std::optional<Clothes> ClothesOf(const ZR_Core::CharacterDesc& hero, const HeroesOfPlayer* others);
    CharacterEffectType AbilityOf(Slot slot) const;
    double AbilityGain(Slot slot, int32_t levels) const;

    std::unique_ptr<Dressed> m_dressed;
    std::unique_ptr<IHealthCalculator> m_health; // these of somebody who wears nothing
    std::unique_ptr<IDamageCalculator> m_damage;
    std::unique_ptr<IAbilitiesCalculator> m_abilities;
    ZR_Core::BalanceRecord<ZR_Core::CharacterBalanceDesc> m_balance;
};

}
