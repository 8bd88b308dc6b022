/*
 * Computes the damage, health and ability values of a hero from its balance data, upgrades,
 * equipment, glyphs and drakkar head. Refresh supplies the inputs, which are largely kept as
 * pointers, and the getters then calculate from them on demand. Damage and health follow the same
 * path: a base from items and hero is multiplied by the glyph bonus, and the shares of head and
 * active abilities are added on top. Previews of upgrades or other items work on a copy of the
 * calculator. The ability calculator also needs a damage calculator for abilities that depend on
 * the weapon.
 */
#include "game/effects/formulas/CharacterDescCalculators.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/combat/Capabilities.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectTypeInfo.h"
#include "game/effects/formulas/CalculateModifier.h"

using ZR_Core::BalanceRecord;
using ZR_Core::EquipmentItemDesc;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::LocalizableInfoAttributeUtils;
using ZR_Core::Utils::LocalizableInfoMember;

namespace {

// The glyphs are collected in this order.
constexpr CharacterSlotType Slots[] = {CharacterSlotType::RightWeapon, CharacterSlotType::LeftWeapon,
                                       CharacterSlotType::Chest, CharacterSlotType::Helmet};

/// The value that effects with this description have for the capability I, or 0 if they don't offer it.
template <class I> float FractionOf(const BalanceRecord<EffectBalanceDesc>& desc) {
    // A missing description and an unknown effect type both end up as 0, so callers can pass
    // optional effects without a test.
    const EffectTypeInfo* info = desc ? EffectTypeInfo::Find(desc->CharacterEffectType) : nullptr;
    return info && (info->Offers & effects::Capabilities::Bit<I>)
               ? EffectDescTypeInfo::Of(*desc).Percentage(*desc) / 100
               : 0;
}

// Percentages are added, not compounded: glyphs of 10 and 5 percent give 0.15.
template <class I> float SumOf(const BXList<BalanceRecord<EffectBalanceDesc>>& descs) {
    float sum = 0;
    for (const auto& desc : descs) sum += FractionOf<I>(desc);
    return sum;
}

float DamagePowerOf(const BalanceRecord<EffectBalanceDesc>& desc) {
    // DamagePower is an optional function of the type info. An effect type without it contributes
    // no power.
    const EffectDescTypeInfo* info = desc ? EffectDescTypeInfo::Find(desc->CharacterEffectType) : nullptr;
    return info && info->DamagePower ? info->DamagePower(*desc) : 0;
}

float PowerOf(const std::optional<LocalizableInfoMember>& member) {
    // The value is a variant of number types, and each alternative is converted to float. Without
    // a main member the power is 0.
    return member ? std::visit([](auto value) { return static_cast<float>(value); }, member->Value) : 0;
}
std::optional<LocalizableInfoMember> MainMemberOf(const EffectBalanceDesc* effect) {
    return effect ? LocalizableInfoAttributeUtils::GetLocalizableMainMember(effect->AsRecord()) : std::nullopt;
}

BalanceRecord<ZR_Core::AbilityDesc> FindAbility(CharacterEffectType type, int32_t level) {
    // NoEffect stands for an empty ability slot of the hero and has to be caught before the
    // lookup. Callers must expect null.
    return type == NoEffect ? nullptr : BalanceManager::Instance().GetAbility(type, level);
}

}

// ---- Equipment

void CharacterDescBaseCalculator::Refresh(const ZR_Core::CharacterDesc& character,
                                          const ZR_Core::CharacterEquipmentDesc& equipment, const Items& equipmentItems,
                                          base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead) {
    // Character, equipment and items are stored by address, so they must outlive the use of this
    // calculator or be replaced by another Refresh. Resetting the overrides drops the items of an
    // earlier call, which would otherwise take precedence.
    m_character = &character;
    m_balance = BalanceManager::Instance().GetCharacterBalance(character.Type);
    m_drakkarHead = std::move(drakkarHead);
    m_equipment = &equipment;
    m_equipmentItems = &equipmentItems;
    m_itemOverrides = {};
}

void CharacterDescBaseCalculator::Refresh(const ZR_Core::CharacterDesc& character, const EquipmentItemDesc& leftWeapon,
                                          const EquipmentItemDesc& rightWeapon, const EquipmentItemDesc& chest,
                                          const EquipmentItemDesc& helmet,
                                          base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead) {
    m_character = &character;
    m_balance = BalanceManager::Instance().GetCharacterBalance(character.Type);
    m_drakkarHead = std::move(drakkarHead);
    // No equipment is needed in this variant, since the four overrides below cover the slots and
    // ItemIn returns before it touches these pointers.
    m_equipment = nullptr;
    m_equipmentItems = nullptr;
    // The order is that of IndexOf, with the right weapon first, although the parameters begin
    // with the left one.
    m_itemOverrides = {&rightWeapon, &leftWeapon, &chest, &helmet};
}

static size_t IndexOf(CharacterSlotType slot) {
    // Relies on the enum listing the four slots consecutively as right weapon, left weapon, chest
    // and helmet. Another order would mix up the overrides.
    return static_cast<size_t>(slot) - static_cast<size_t>(CharacterSlotType::RightWeapon);
}

const EquipmentItemDesc& CharacterDescBaseCalculator::ItemIn(CharacterSlotType slot) const {
    // Returned by reference for a slot without an item, so it has to be static to outlive the
    // call.
    static const EquipmentItemDesc EmptyItem;
    // An override wins over the equipped item, which is how a replaced item takes effect without
    // changing the equipment.
    if (const EquipmentItemDesc* replacement = m_itemOverrides[IndexOf(slot)]) return *replacement;
    const EquipmentItemDesc* equipped = m_equipmentItems->Find(m_equipment->GetSlotItemDBID(slot));
    return equipped ? *equipped : EmptyItem;
}

void CharacterDescBaseCalculator::Replace(CharacterSlotType slot, const EquipmentItemDesc& item) {
    // Only the address is kept, so the item must live as long as the calculator uses it.
    m_itemOverrides[IndexOf(slot)] = &item;
    // A two-handed weapon occupies both weapon slots. Filling both keeps the old weapon from still
    // counting in the other slot.
    if (m_balance->WeaponsCount == WeaponCountType::One && ZR_Core::Enums::IsWeapon(slot)) // two-handed
        m_itemOverrides[IndexOf(CharacterSlotType::RightWeapon)] =
            m_itemOverrides[IndexOf(CharacterSlotType::LeftWeapon)] = &item;
}

BXList<BalanceRecord<EffectBalanceDesc>> CharacterDescBaseCalculator::GetSpellEffects() const {
    BXList<BalanceRecord<EffectBalanceDesc>> effects;
    const auto add = [&](const BalanceRecord<EffectBalanceDesc>& effect) {
        // NotDuplicated: only the strongest glyph of a type counts. CompareTo returns 0 only if the types differ.
        if (EffectTypeInfo::Of(*effect).Has(EffectRules::NotDuplicated))
            for (int32_t i = effects.Count() - 1; i >= 0; i--) {
                // The list holds at most one glyph of such a type, so at most one comparison
                // differs from 0. A weaker newcomer is dropped by the return, and a stronger one
                // removes its predecessor before it is added.
                const int32_t order = CompareTo(*effect, *effects[i]);
                if (order < 0) return;
                if (order > 0) effects.RemoveAt(i);
            }
        effects.Add(effect);
    };
    // The lambda dereferences the effect, so a glyph type other than NoEffect must have a balance
    // record for its level.
    for (const CharacterSlotType slot : Slots)
        for (const auto& glyph : ItemIn(slot).GlyphSlots)
            if (glyph->GlyphType != NoEffect)
                add(BalanceManager::Instance().GetGlyphEffect(glyph->GlyphType, glyph->Level));
    return effects;
}

BalanceRecord<ZR_Core::AbilityDesc> CharacterDescBaseCalculator::Ability(::AbilityType type,
                                                                         int32_t extraLevels) const {
    // Any type other than Primary is treated as the second ability. The extra levels are added to
    // the hero's current level, so 0 means the present state.
    return type == AbilityType::Primary ? FindAbility(m_balance->Ability1, m_character->Ability1Level + extraLevels)
                                        : FindAbility(m_balance->Ability2, m_character->Ability2Level + extraLevels);
}

BalanceRecord<EffectBalanceDesc> CharacterDescBaseCalculator::ActiveEffect(::AbilityType type) const {
    const bool isPrimary = type == AbilityType::Primary;
    // An inactive ability yields null, which FractionOf and DamagePowerOf turn into 0. The total
    // formulas therefore need no separate case for it.
    if (!(isPrimary ? SuperAbilityActive : AbilityActive)) return nullptr;
    const auto ability = Ability(type, isPrimary ? m_next.Ability1 : m_next.Ability2);
    return ability ? ability->Effect : nullptr;
}

// ---- Damage

float CharacterDescDamageCalculator::GetTotalDamage(int32_t damageDice, int32_t ability1Dice,
                                                    int32_t ability2Dice) const {
    // The planned upgrades are set only on a copy, which leaves this calculator unchanged. The
    // copy still points to the same character and equipment.
    auto withDice = *this;
    withDice.m_next = {damageDice, ability1Dice, ability2Dice};
    return withDice.TotalDamage();
}

float CharacterDescDamageCalculator::TotalDamageWithReplacedItem(const EquipmentItemDesc& newItem,
                                                                 CharacterSlotType slot) const {
    // The copy ends with this call, so newItem only has to live until the result is returned.
    auto withItem = *this;
    withItem.Replace(slot, newItem);
    return withItem.TotalDamage();
}

float CharacterDescDamageCalculator::WeaponDamage() const {
    return static_cast<float>(BalanceManager::Instance().GetBonus(LeftWeaponDesc(), RightWeaponDesc(), HelmetDesc(),
                                                                  ChestDesc(), m_balance->WeaponsCount,
                                                                  EquipmentItemBonusType::Damage));
}

float CharacterDescDamageCalculator::CharacterRPGDamage() const {
    // Planned increments count like those already bought: a base of 100, a step of 10, 3
    // increments and 2 planned ones give 150.
    return static_cast<float>(m_balance->BaseDamage +
                              m_balance->DamageIncrementStep * (m_character->DamageIncrement + m_next.Value));
}

float CharacterDescDamageCalculator::SuperAbilityPower() const {
    return DamagePowerOf(ActiveEffect(AbilityType::Primary));
}
float CharacterDescDamageCalculator::AbilityPower() const {
    return DamagePowerOf(ActiveEffect(AbilityType::Secondary));
}

float CharacterDescDamageCalculator::AbilityRPGDamageSpell() const {
    const auto glyphs = GetSpellEffects();
    // The two abilities have separate glyph bonuses, so they are scaled before they are added. A
    // power of 200 with a bonus of 0.1 becomes 220, and without glyphs the factor is 1.
    return SuperAbilityPower() * (SumOf<ICharacterEffectSuperAbilityPower>(glyphs) + 1) +
           AbilityPower() * (SumOf<ICharacterEffectAbilityPower>(glyphs) + 1);
}

/// The power of an active ability replaces that of the hero.
float CharacterDescDamageCalculator::WeaponRPGDamage() const {
    // The weapon damage is included in both cases; only the second addend changes.
    return WeaponDamage() + (AbilityRPGDamage() != 0 ? AbilityRPGDamageSpell() : CharacterRPGDamage());
}
float CharacterDescDamageCalculator::WeaponRPGDamageSpell() const {
    // The glyph bonus applies to the weapon and the chosen power together.
    return WeaponRPGDamage() * (SumOf<ICharacterEffectDamage>(GetSpellEffects()) + 1);
}
float CharacterDescDamageCalculator::DrakarHeadDamage() const {
    // Only the extra damage from the head, calculated after the glyphs: 110 with a head bonus of
    // 0.2 gives 22.
    return WeaponRPGDamageSpell() * FractionOf<ICharacterEffectDamage>(HeadEffect());
}
float CharacterDescDamageCalculator::AbilityDamage() const {
    // Uses the same base as the head, so the bonuses of head and abilities add up instead of
    // multiplying each other.
    return WeaponRPGDamageSpell() * (FractionOf<ICharacterEffectDamage>(ActiveEffect(AbilityType::Primary)) +
                                     FractionOf<ICharacterEffectDamage>(ActiveEffect(AbilityType::Secondary)));
}
float CharacterDescDamageCalculator::TotalDamage() const {
    // With 110 after glyphs, a head bonus of 0.2 and an ability bonus of 0.5, the total is 55 +
    // (22 + 110) = 187.
    return AbilityDamage() + (DrakarHeadDamage() + WeaponRPGDamageSpell());
}

// ---- Health

float CharacterDescHealthCalculator::GetTotalHealth(int32_t healthDice, int32_t ability1Dice,
                                                    int32_t ability2Dice) const {
    // Works on a copy as in GetTotalDamage, but the first number now means planned health
    // increments.
    auto withDice = *this;
    withDice.m_next = {healthDice, ability1Dice, ability2Dice};
    return withDice.TotalHealth();
}

float CharacterDescHealthCalculator::TotalHealthWithReplacedItem(const EquipmentItemDesc& newItem,
                                                                 CharacterSlotType slot) const {
    auto withItem = *this;
    withItem.Replace(slot, newItem);
    return withItem.TotalHealth();
}

static float HealthOf(const EquipmentItemDesc& item) {
    return static_cast<float>(BalanceManager::Instance().GetBonus(item, EquipmentItemBonusType::Health));
}
float CharacterDescHealthCalculator::ChestHealth() const { return HealthOf(ChestDesc()); }
float CharacterDescHealthCalculator::HelmetHealth() const { return HealthOf(HelmetDesc()); }
float CharacterDescHealthCalculator::ShieldHealth() const {
    // Looks up the health bonus of both weapon slots together, because the result also depends on
    // how many weapons the hero carries.
    return static_cast<float>(BalanceManager::Instance().GetBonus(
        LeftWeaponDesc(), RightWeaponDesc(), m_balance->WeaponsCount, EquipmentItemBonusType::Health));
}
float CharacterDescHealthCalculator::CharacterRPGHealth() const {
    return static_cast<float>(m_balance->BaseHealth +
                              m_balance->HealthIncrementStep * (m_character->HealthIncrement + m_next.Value));
}
float CharacterDescHealthCalculator::BaseHealth() const {
    // This sum is the base for the glyph percentages, so they raise the health of the items as
    // well as that of the hero.
    return ChestHealth() + HelmetHealth() + ShieldHealth() + CharacterRPGHealth();
}
float CharacterDescHealthCalculator::HealthSpellGlyph() const {
    return BaseHealth() * (SumOf<ICharacterEffectHealth>(GetSpellEffects()) + 1);
}
float CharacterDescHealthCalculator::DrakarHeadHealth() const {
    // Head and abilities both refer to the health after glyphs and don't increase each other.
    return FractionOf<ICharacterEffectHealth>(HeadEffect()) * HealthSpellGlyph();
}
float CharacterDescHealthCalculator::AbilityHealth() const {
    return (FractionOf<ICharacterEffectHealth>(ActiveEffect(AbilityType::Primary)) +
            FractionOf<ICharacterEffectHealth>(ActiveEffect(AbilityType::Secondary))) *
           HealthSpellGlyph();
}
float CharacterDescHealthCalculator::TotalHealth() const {
    return AbilityHealth() + (DrakarHeadHealth() + HealthSpellGlyph());
}

// ---- Abilities

void CharacterDescAbilitiesCalculator::Refresh(const ZR_Core::CharacterDesc& character,
                                               const ZR_Core::CharacterEquipmentDesc& equipment,
                                               const Items& equipmentItems, const IDamageCalculator& damageCalculator,
                                               base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> drakkarHead) {
    // The base data must be set first, because GetAbilityStats reads the character and its
    // balance.
    Refresh(character, equipment, equipmentItems, std::move(drakkarHead));
    // Kept by address and possibly used right away in the next two lines, so the damage calculator
    // must have been refreshed before this call.
    m_damageCalculator = &damageCalculator;
    // Both results are stored for the current levels. They don't follow later changes to the
    // character until Refresh is called again.
    m_superAbility = GetAbilityStats(AbilityType::Primary, 0);
    m_ability = GetAbilityStats(AbilityType::Secondary, 0);
}

CharacterDescAbilitiesCalculator::AbilityStats
CharacterDescAbilitiesCalculator::GetAbilityStats(::AbilityType type, int32_t extraLevels) const {
    const auto ability = Ability(type, extraLevels);
    // A hero without this ability gets default stats.
    if (!ability) return {};
    const bool isPrimary = type == AbilityType::Primary;
    const auto getPowerBonus = [&](const BalanceRecord<EffectBalanceDesc>& effect) {
        return isPrimary ? FractionOf<ICharacterEffectSuperAbilityPower>(effect)
                         : FractionOf<ICharacterEffectAbilityPower>(effect);
    };
    // Each ability has its own cooldown glyph type, so a glyph for one doesn't shorten the other.
    const auto cooldownGlyph = isPrimary ? CharacterEffectType::BoostAbility01 : CharacterEffectType::BoostAbility02;
    float glyphBonus = 0;
    float cooldownDecrease = 0;
    const auto glyphs = GetSpellEffects();
    for (const auto& effect : glyphs) {
        // Only the best glyph counts here, unlike the sums in the damage and health calculators:
        // 10 and 15 percent give 0.15.
        glyphBonus = std::max(glyphBonus, getPowerBonus(effect));
        if (effect->CharacterEffectType == cooldownGlyph)
            cooldownDecrease = std::max(cooldownDecrease, EffectDescTypeInfo::Of(cooldownGlyph).Percentage(*effect));
    }

    // The head's decrease is added to that of the best glyph. Both are percentages, not fractions
    // like the power bonus.
    cooldownDecrease += ZR_Core::NestedValue(HeadEffect(), &ZR_Core::CooldownEffectDesc::CooldownDecreasePercentage);

    AbilityStats stats;
    stats.Main = MainMemberOf(ability->Effect.Get());
    stats.Power = PowerOf(stats.Main);
    const auto attribute = stats.Main ? stats.Main->Attribute : ZR_Core::Utils::LocalizableInfoAttribute();
    // Values marked as fixed ignore glyphs and head, so their power with bonus equals the plain
    // one unless weapon damage is applied below.
    const float bonus = attribute.IsFixed ? 0 : glyphBonus + getPowerBonus(HeadEffect());
    // Limited values are converted from percent to a fraction and back. With a bonus of 0.5, a
    // power of 60 would reach 90 but stops at 75, while a power of 80 already exceeds the limit
    // and stays at 80.
    stats.PowerWithBonus = attribute.IsLimited
                               ? static_cast<float>(100 * effects::WithLimitedBonus(stats.Power / 100, bonus))
                               : stats.Power * (1 + bonus);
    // Weapon damage is added before the damage bonuses apply. A power of 50 and a weapon damage of
    // 150, with 0.1 from glyphs and 0.2 from the head, give 1.1 * 1.2 * 200 = 264.
    if (attribute.IsAffectedByWeaponDamage)
        stats.PowerWithBonus = (1 + SumOf<ICharacterEffectDamage>(glyphs)) *
                               (1 + FractionOf<ICharacterEffectDamage>(HeadEffect())) *
                               (stats.PowerWithBonus + m_damageCalculator->WeaponDamage());
    // A cooldown of 40 with a decrease of 25 percent becomes 30.
    stats.CooldownWithBonus = ability->Cooldown * (1 - cooldownDecrease / 100);
    return stats;
}

CharacterDescAbilitiesCalculator::Powers
CharacterDescAbilitiesCalculator::GetAbilities(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const {
    // The arguments are levels to add to the current ones, not target levels. The stats are
    // calculated anew and the stored ones stay as they are.
    return {GetAbilityStats(AbilityType::Primary, nextAbility1Dice).Power,
            GetAbilityStats(AbilityType::Secondary, nextAbility2Dice).Power};
}
CharacterDescAbilitiesCalculator::Powers
CharacterDescAbilitiesCalculator::GetAbilitiesWithBonus(int32_t nextAbility1Dice, int32_t nextAbility2Dice) const {
    return {GetAbilityStats(AbilityType::Primary, nextAbility1Dice).PowerWithBonus,
            GetAbilityStats(AbilityType::Secondary, nextAbility2Dice).PowerWithBonus};
}

double CharacterDescAbilitiesCalculator::CalculateAbilityBonus(CharacterEffectType type, int32_t level) {
    // Reads the main value at this level without glyphs or head. The type and level must have a
    // balance entry, since the result is dereferenced directly.
    return PowerOf(MainMemberOf(BalanceManager::Instance().GetAbility(type, level)->Effect.Get()));
}

DefaultAbilitiesCalculator::AbilityStats::AbilityStats(CharacterEffectType type, int32_t level) {
    const auto ability = FindAbility(type, level);
    // Leaves the members at their defaults if the hero has no such ability.
    if (!ability) return;
    Main = MainMemberOf(ability->Effect.Get());
    Power = PowerOf(Main);
    Cooldown = ability->Cooldown;
}

static BalanceRecord<ZR_Core::CharacterBalanceDesc> BalanceOf(CharacterType type) {
    // Balance entries are looked up by view type, so the character type has to be converted first.
    return BalanceManager::Instance().GetCharacterBalance(ZR_Core::Enums::ToCharacterViewType(type));
}
// Needs no concrete hero: both abilities are taken from the balance entry of the type and read at
// the same level.
DefaultAbilitiesCalculator::DefaultAbilitiesCalculator(CharacterType characterType, int32_t level)
    : m_superAbility(BalanceOf(characterType)->Ability1, level), m_ability(BalanceOf(characterType)->Ability2, level) {}
