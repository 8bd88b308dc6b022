#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/Forward.h"
#include "game/battle/combat/IDamageCalculator.h"
#include "game/battle/combat/IHealthCalculator.h"
#include "game/data/balance/Characters.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"
#include "game/data/util/LocalizableInfo.h"

#include <array>

// What hired characters are worth outside of a battle, with what they wear. The records stay with the caller: who
// changes one sees it at the next reading.

/// Throws of the dice that are yet to come.
struct NextDices {
    int32_t Value = 0; ///< for health or damage
    int32_t Ability1 = 0;
    int32_t Ability2 = 0;
};

class CharacterDescBaseCalculator {
public:
    using Items = BXDictionary<int32_t, ZR_Core::EquipmentItemDesc>;

    // Set by who wants the figures while his abilities run.
    bool AbilityActive = false;
    bool SuperAbilityActive = false;

    void Refresh(const ZR_Core::CharacterDesc& character, const ZR_Core::CharacterEquipmentDesc& equipment,
                 const Items& equipmentItems, base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead);
    /// With items that belong to nobody yet.
    void Refresh(const ZR_Core::CharacterDesc& character, const ZR_Core::EquipmentItemDesc& leftWeapon,
                 const ZR_Core::EquipmentItemDesc& rightWeapon, const ZR_Core::EquipmentItemDesc& chest,
                 const ZR_Core::EquipmentItemDesc& helmet,
                 base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead);

    // An empty one where his items lack what he wears.
    const ZR_Core::EquipmentItemDesc& RightWeaponDesc() const { return ItemIn(CharacterSlotType::RightWeapon); }
    const ZR_Core::EquipmentItemDesc& LeftWeaponDesc() const { return ItemIn(CharacterSlotType::LeftWeapon); }
    const ZR_Core::EquipmentItemDesc& ChestDesc() const { return ItemIn(CharacterSlotType::Chest); }
    const ZR_Core::EquipmentItemDesc& HelmetDesc() const { return ItemIn(CharacterSlotType::Helmet); }
    /// What the glyphs of his items do. Of some kinds only the strongest counts.
    BXList<base::Ref<const EffectBalanceDesc>> GetSpellEffects() const;

protected:
    const ZR_Core::EquipmentItemDesc& ItemIn(CharacterSlotType slot) const;
    /// Both weapon slots change when he holds one weapon with both hands.
    void Replace(CharacterSlotType slot, const ZR_Core::EquipmentItemDesc& item);
    base::Ref<const EffectBalanceDesc> HeadEffect() const { return m_drakkarHead ? m_drakkarHead->Effect : nullptr; }
    /// None for a character without such an ability.
    ZR_Core::BalanceRecord<ZR_Core::AbilityDesc> Ability(::AbilityType type, int32_t extraLevels) const;
    /// None unless it runs.
    base::Ref<const EffectBalanceDesc> ActiveEffect(::AbilityType type) const;

    const ZR_Core::CharacterDesc* m_character = nullptr;
    ZR_Core::BalanceRecord<ZR_Core::CharacterBalanceDesc> m_balance;
    base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> m_drakkarHead;
    NextDices m_next;

private:
    const ZR_Core::CharacterEquipmentDesc* m_equipment = nullptr;
    const Items* m_equipmentItems = nullptr;
    std::array<const ZR_Core::EquipmentItemDesc*, 4> m_given{}; // by slot, in place of what he wears
};

class CharacterDescDamageCalculator : public CharacterDescBaseCalculator, public IDamageCalculator {
public:
    float GetTotalDamage(int32_t damageDice, int32_t ability1Dice, int32_t ability2Dice) const;
    float TotalDamageWithReplacedItem(const ZR_Core::EquipmentItemDesc& newItem, CharacterSlotType slot) const;

    float WeaponDamage() const override;
    float CharacterRPGDamage() const override;
    float AbilityRPGDamage() const override { return SuperAbilityPower() + AbilityPower(); }
    float AbilityRPGDamageSpell() const override;
    float AbilityRPGDamageSpellBattle() const override { return AbilityRPGDamageSpell(); }
    float WeaponRPGDamage() const override;
    float WeaponRPGDamageSpell() const override;
    float BattleGlyphDamage() const override { return 0; }
    float DrakarHeadDamage() const override;
    float AbilityDamage() const override;
    float TotalDamage() const override;
    float TotalDamageSpell() const override { return TotalDamage(); }
    float DefenceBattle() const override { return 0; }
    float DefenceDrakarHead() const override { return 0; }
    float DefenceAbility() const override { return 0; }
    float NonBlockedDamage() const override { return TotalDamage(); }
    float BlockedDamage() const override { return TotalDamage(); }

private:
    float SuperAbilityPower() const;
    float AbilityPower() const;
};

class CharacterDescHealthCalculator : public CharacterDescBaseCalculator, public IHealthCalculator {
public:
    float GetTotalHealth(int32_t healthDice, int32_t ability1Dice, int32_t ability2Dice) const;
    float TotalHealthWithReplacedItem(const ZR_Core::EquipmentItemDesc& newItem, CharacterSlotType slot) const;

    float ChestHealth() const override;
    float HelmetHealth() const override;
    float ShieldHealth() const override;
    float CharacterRPGHealth() const override;
    float BaseHealth() const override;
    float HealthSpellGlyph() const override;
    float BattleGlyphHealth() const override { return 0; }
    float DrakarHeadHealth() const override;
    float AbilityHealth() const override;
    float TotalHealth() const override;
};

/// The figures of a character's two abilities.
struct IAbilitiesCalculator {
    using Member = std::optional<ZR_Core::Utils::LocalizableInfoMember>;
    virtual ~IAbilitiesCalculator() = default;
    virtual float SuperAbilityMainAttribute() const = 0;
    virtual float AbilityMainAttribute() const = 0;
    virtual float SuperAbilityMainAttributeWithBonus() const = 0;
    virtual float AbilityMainAttributeWithBonus() const = 0;
    virtual float SuperAbilityCooldownWithBonus() const = 0;
    virtual float AbilityCooldownWithBonus() const = 0;
    virtual Member SuperAbilityLocalizableInfoMember() const = 0;
    virtual Member AbilityLocalizableInfoMember() const = 0;
};

class CharacterDescAbilitiesCalculator : public CharacterDescBaseCalculator, public IAbilitiesCalculator {
public:
    using CharacterDescBaseCalculator::Refresh;
    void Refresh(const ZR_Core::CharacterDesc& character, const ZR_Core::CharacterEquipmentDesc& equipment,
                 const Items& equipmentItems, const IDamageCalculator& damageCalculator,
                 base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead);

    float SuperAbilityMainAttribute() const override { return m_superAbility.Power; }
    float AbilityMainAttribute() const override { return m_ability.Power; }
    float SuperAbilityMainAttributeWithBonus() const override { return m_superAbility.PowerWithBonus; }
    float AbilityMainAttributeWithBonus() const override { return m_ability.PowerWithBonus; }
    float SuperAbilityCooldownWithBonus() const override { return m_superAbility.CooldownWithBonus; }
    float AbilityCooldownWithBonus() const override { return m_ability.CooldownWithBonus; }
    Member SuperAbilityLocalizableInfoMember() const override { return m_superAbility.Main; }
    Member AbilityLocalizableInfoMember() const override { return m_ability.Main; }

    struct Powers {
        float Ability1 = 0;
        float Ability2 = 0;
    };
    // After the next throws of the dice.
    Powers GetAbilities(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const;
    Powers GetAbilitiesWithBonus(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const;
    static double CalculateAbilityBonus(CharacterEffectType type, int32_t level);

private:
    struct Figures {
        float Power = 0;
        float PowerWithBonus = 0;
        float CooldownWithBonus = 0;
        Member Main;
    };
    Figures FiguresOf(::AbilityType type, int32_t extraLevels) const;

    const IDamageCalculator* m_damageCalculator = nullptr;
    Figures m_superAbility;
    Figures m_ability;
};

/// The abilities of a kind of character at a level, without anything on.
class DefaultAbilitiesCalculator : public IAbilitiesCalculator {
public:
    DefaultAbilitiesCalculator(CharacterType characterType, int32_t level);

    float SuperAbilityMainAttribute() const override { return m_superAbility.Power; }
    float AbilityMainAttribute() const override { return m_ability.Power; }
    float SuperAbilityMainAttributeWithBonus() const override { return m_superAbility.Power; }
    float AbilityMainAttributeWithBonus() const override { return m_ability.Power; }
    float SuperAbilityCooldownWithBonus() const override { return m_superAbility.Cooldown; }
    float AbilityCooldownWithBonus() const override { return m_ability.Cooldown; }
    Member SuperAbilityLocalizableInfoMember() const override { return m_superAbility.Main; }
    Member AbilityLocalizableInfoMember() const override { return m_ability.Main; }

private:
    struct Figures {
        Figures(CharacterEffectType type, int32_t level);
        float Power = 0;
        float Cooldown = 0;
        Member Main;
    };
    Figures m_superAbility;
    Figures m_ability;
};
