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

// The values of hired characters outside of battles, including their equipment. The records are owned by the caller,
// and changes to them take effect with the next call. Only the main values and cooldowns of abilities need a Refresh.

/// Future dice throws.
struct NextDices {
    int32_t Value = 0; ///< for health or damage
    int32_t Ability1 = 0;
    int32_t Ability2 = 0;
};

class CharacterDescBaseCalculator {
public:
    using Items = BXDictionary<int32_t, ZR_Core::EquipmentItemDesc>;

    // Set these to get the values while the abilities are active. The super ability is the primary one.
    bool AbilityActive = false;
    bool SuperAbilityActive = false;

    void Refresh(const ZR_Core::CharacterDesc& character, const ZR_Core::CharacterEquipmentDesc& equipment,
                 const Items& equipmentItems, base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead);
    /// Uses items that don't belong to any player yet.
    void Refresh(const ZR_Core::CharacterDesc& character, const ZR_Core::EquipmentItemDesc& leftWeapon,
                 const ZR_Core::EquipmentItemDesc& rightWeapon, const ZR_Core::EquipmentItemDesc& chest,
                 const ZR_Core::EquipmentItemDesc& helmet,
                 base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead);

    // Each returns an empty item if the slot is empty.
    const ZR_Core::EquipmentItemDesc& RightWeaponDesc() const { return ItemIn(CharacterSlotType::RightWeapon); }
    const ZR_Core::EquipmentItemDesc& LeftWeaponDesc() const { return ItemIn(CharacterSlotType::LeftWeapon); }
    const ZR_Core::EquipmentItemDesc& ChestDesc() const { return ItemIn(CharacterSlotType::Chest); }
    const ZR_Core::EquipmentItemDesc& HelmetDesc() const { return ItemIn(CharacterSlotType::Helmet); }
    /// The effects of the glyphs in the items. For some types, only the strongest one counts.
    BXList<base::Ref<const EffectBalanceDesc>> GetSpellEffects() const;

protected:
    const ZR_Core::EquipmentItemDesc& ItemIn(CharacterSlotType slot) const;
    /// Replaces both weapon slots if the character uses a two-handed weapon.
    void Replace(CharacterSlotType slot, const ZR_Core::EquipmentItemDesc& item);
    base::Ref<const EffectBalanceDesc> HeadEffect() const { return m_drakkarHead ? m_drakkarHead->Effect : nullptr; }
    /// Returns null if the character has no such ability.
    ZR_Core::BalanceRecord<ZR_Core::AbilityDesc> Ability(::AbilityType type, int32_t extraLevels) const;
    /// Returns null unless the ability is active.
    base::Ref<const EffectBalanceDesc> ActiveEffect(::AbilityType type) const;

    const ZR_Core::CharacterDesc* m_character = nullptr;
    ZR_Core::BalanceRecord<ZR_Core::CharacterBalanceDesc> m_balance;
    base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> m_drakkarHead;
    NextDices m_next;

private:
    const ZR_Core::CharacterEquipmentDesc* m_equipment = nullptr;
    const Items* m_equipmentItems = nullptr;
    std::array<const ZR_Core::EquipmentItemDesc*, 4> m_itemOverrides{}; // by slot; these replace the equipped items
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

/// The values of a character's two abilities.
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
    // The values after the next dice throws.
    Powers GetAbilities(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const;
    Powers GetAbilitiesWithBonus(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const;
    /// The main value of an ability at this level, without equipment.
    static double CalculateAbilityBonus(CharacterEffectType type, int32_t level);

private:
    struct AbilityStats {
        float Power = 0;
        float PowerWithBonus = 0;
        float CooldownWithBonus = 0;
        Member Main;
    };
    AbilityStats GetAbilityStats(::AbilityType type, int32_t extraLevels) const;

    const IDamageCalculator* m_damageCalculator = nullptr;
    AbilityStats m_superAbility;
    AbilityStats m_ability;
};

/// The abilities of a character type at a given level, without equipment.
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
    struct AbilityStats {
        AbilityStats(CharacterEffectType type, int32_t level);
        float Power = 0;
        float Cooldown = 0;
        Member Main;
    };
    AbilityStats m_superAbility;
    AbilityStats m_ability;
};
