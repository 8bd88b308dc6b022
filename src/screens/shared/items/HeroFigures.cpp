/*
 * Calculates a character's stats and supplies the names, icons and texts to show them with.
 * `Refresh` has to come first: it gets the balance record and chooses the calculators. If the
 * equipment is found, `m_dressed` holds a copy of the character together with calculators that
 * include the equipment; otherwise it is null and the default calculators are used. The other
 * methods only read this state, so a changed level or die counts after the next `Refresh`.
 */
#include "screens/shared/items/HeroFigures.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "game/effects/formulas/HealthCalculator.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

namespace ZR_Client::UI::Village {

using Utils::StringUtils;
using ZR_Core::CharacterDesc;

static bool IsAbility(SlotStatsInfoType slot) {
    return slot == SlotStatsInfoType::Ability1 || slot == SlotStatsInfoType::Ability2;
}
/// Rounds to a multiple of 1 / `share`.
static float Rounded(double value, double share) { return float(std::nearbyint(value * share) / share); }

// The slot's number is the index into the array, so the dice must be listed in the order of the
// enum's values: health, damage, ability 1, ability 2. The index isn't checked.
int32_t HeroFigures::DieOf(const CharacterDesc& hero, Slot slot) {
    return std::array{hero.CurrentHealthDiceValue, hero.CurrentDamageDiceValue, hero.CurrentAbility1DiceValue,
                      hero.CurrentAbility2DiceValue}[size_t(slot)];
}
int32_t HeroFigures::PreviousDieOf(const CharacterDesc& hero, Slot slot) {
    return std::array{hero.PreviousHealthDiceValue, hero.PreviousDamageDiceValue, hero.PreviousAbility1DiceValue,
                      hero.PreviousAbility2DiceValue}[size_t(slot)];
}

// ---- Equipment

std::optional<HeroFigures::Clothes> HeroFigures::ClothesOf(const CharacterDesc& hero, const HeroesOfPlayer* others) {
    // Without `others` the character must belong to the local player. One that isn't in the
    // arsenal gets no clothes, and `Refresh` then falls back to the default calculators.
    if (!others) {
        if (!::Village().Arsenal().IsMyCharacter(hero.DBID)) return {};
        const auto& store = *::Village().InventoryEquip;
        return Clothes{store.GetCharacterEquipment(hero.DBID), store.ItemsOf(hero.DBID),
                       ::Village().Drakkar().CurrentHead()};
    }
    const auto* const worn = others->Equipment.Find(hero.DBID);
    if (!worn) return {};
    // `Head` stays unset for another player's character. `Refresh` fills it in if the character is
    // on the local player's ship.
    Clothes clothes{.Equipment = *worn};
    for (const int32_t id : worn->GetEquipmentItemsIDs()) {
        const auto* const item = others->EquipmentItems.Find(id);
        // One unknown item discards the whole set, because totals from part of the equipment would
        // look plausible but be too low or otherwise wrong.
        if (!item) return {};
        clothes.Items.GetOrAdd(id) = **item;
    }
    return clothes;
}

void HeroFigures::Refresh(const ZR_Core::ICharacterInfo& hero, const HeroesOfPlayer* others, bool areOnPlayersShip) {
    m_balance = Balance().GetCharacterBalance(ToCharacterViewType(hero.CharacterType()));
    // All readers check this pointer first. Clearing it keeps the equipment of the previous
    // character from being used for one that has none.
    m_dressed = nullptr;
    if (auto clothes = hero.Character ? ClothesOf(*hero.Character, others) : std::nullopt) {
        if (areOnPlayersShip) clothes->Head = ::Village().Drakkar().CurrentHead();
        m_dressed = std::make_unique<Dressed>(*hero.Character, std::move(*clothes));
        auto& [copy, worn, health, damage, abilities] = *m_dressed;
        // The order matters: the abilities are calculated from the damage calculator, so that one
        // must already be up to date.
        damage.Refresh(copy, worn.Equipment, worn.Items, worn.Head);
        health.Refresh(copy, worn.Equipment, worn.Items, worn.Head);
        abilities.Refresh(copy, worn.Equipment, worn.Items, damage, worn.Head);
        return;
    }
    // Only the abilities depend on the level here. Default health and damage are created from the
    // character type alone.
    m_damage = std::make_unique<DefaultDamageCalculator>(hero.CharacterType());
    m_health = std::make_unique<DefaultHealthCalculator>(hero.CharacterType());
    m_abilities = std::make_unique<DefaultAbilitiesCalculator>(hero.CharacterType(), hero.Level());
}

// ---- Stats

HeroFigures::Figure HeroFigures::Of(Slot slot) const {
    const IHealthCalculator& health = m_dressed ? m_dressed->Health : *m_health;
    const IDamageCalculator& damage = m_dressed ? m_dressed->Damage : *m_damage;
    const IAbilitiesCalculator& abilities = Abilities();
    switch (slot) {
    case Slot::Health: return {health.CharacterRPGHealth(), health.TotalHealth()};
    case Slot::Damage: return {damage.CharacterRPGDamage(), damage.TotalDamage()};
    // The calculators call ability 1 "super ability" and ability 2 just "ability". Mixing them up
    // would swap the two values on the screen.
    case Slot::Ability1: return {abilities.SuperAbilityMainAttribute(), abilities.SuperAbilityMainAttributeWithBonus()};
    case Slot::Ability2: return {abilities.AbilityMainAttribute(), abilities.AbilityMainAttributeWithBonus()};
    }
    return {};
}

// The gain is the stat with the dice applied minus the stat as it is now. If the total is 100 and
// would be 130 with the dice, `Total` is 30. Without equipment data there are no dice to read, so
// both values are 0.
HeroFigures::Figure HeroFigures::GainOf(Slot slot) const {
    if (!m_dressed) return {};
    const auto& [hero, worn, health, damage, abilities] = *m_dressed;
    const int32_t die = DieOf(hero, slot), first = hero.CurrentAbility1DiceValue,
                  second = hero.CurrentAbility2DiceValue;
    const Figure now = Of(slot);
    switch (slot) {
    // `Base` leaves out the equipment: a die of 4 with a step of 5 gives 20. `Total` can differ,
    // as it comes from the calculator that knows the equipment.
    case Slot::Health: return {float(die) * StepOf(slot, die), health.GetTotalHealth(die, first, second) - now.Total};
    case Slot::Damage: return {float(die) * StepOf(slot, die), damage.GetTotalDamage(die, first, second) - now.Total};
    case Slot::Ability1:
        return {abilities.GetAbilities(first, second).Ability1 - now.Base,
                abilities.GetAbilitiesWithBonus(first, second).Ability1 - now.Total};
    case Slot::Ability2:
        return {abilities.GetAbilities(first, second).Ability2 - now.Base,
                abilities.GetAbilitiesWithBonus(first, second).Ability2 - now.Total};
    }
    return {};
}

// Every slot except `Ability1` yields the second ability, so callers must rule out health and
// damage first.
CharacterEffectType HeroFigures::AbilityOf(Slot slot) const {
    return slot == Slot::Ability1 ? m_balance->Ability1 : m_balance->Ability2;
}

// Subtracts the bonus at the current level from the bonus `levels` higher. At level 3 with 2
// levels, that is the bonus at 5 minus the bonus at 3. The result is 0 without equipment data or
// if the character lacks this ability.
double HeroFigures::AbilityGain(Slot slot, int32_t levels) const {
    const CharacterEffectType ability = AbilityOf(slot);
    if (!m_dressed || ability == NoEffect) return 0;
    const int32_t level = slot == Slot::Ability1 ? m_dressed->Hero.Ability1Level : m_dressed->Hero.Ability2Level;
    const auto power = &CharacterDescAbilitiesCalculator::CalculateAbilityBonus;
    return power(ability, level + levels) - power(ability, level);
}

float HeroFigures::StepOf(Slot slot, int32_t die) const {
    if (!IsAbility(slot)) return PipOf(slot);
    // Rounds the whole gain to tenths before dividing it, so that pips times step gives the
    // rounded gain again: 1.27 for a die of 3 becomes 1.3, or about 0.433 per pip. A die of 0
    // would divide by zero.
    return die == 0 ? 0 : Rounded(AbilityGain(slot, die), 10) / float(die);
}

float HeroFigures::PipOf(Slot slot) const {
    if (slot == Slot::Health) return float(m_balance->HealthIncrementStep);
    if (slot == Slot::Damage) return float(m_balance->DamageIncrementStep);
    // Rounds to hundredths, finer than `StepOf`. A gain of 0.43 for one pip stays 0.43 here, while
    // `StepOf` with a die of 1 returns 0.4.
    return Rounded(AbilityGain(slot, 1), 100);
}

// ---- Texts

std::string HeroFigures::UnitOf(Slot slot) const {
    if (!IsAbility(slot)) return "unit_points";
    const auto member = slot == Slot::Ability1 ? Abilities().SuperAbilityLocalizableInfoMember()
                                               : Abilities().AbilityLocalizableInfoMember();
    return member ? std::string(member->Attribute.ValueLocalizationString) : "unit_points";
}

std::string HeroFigures::TextOf(Slot slot, float value) const {
    return TextOf(slot, StringExt::Translate(UnitOf(slot)), value);
}
// Health and damage lose their fraction instead of being rounded, so 12.9 is shown as 12.
// Abilities are passed on as floats, since their steps can be smaller than 1.
std::string HeroFigures::TextOf(Slot slot, const std::string& format, float value) {
    return StringExt::SetMessageArgs(format, IsAbility(slot) ? StringUtils::FormatNumberByDigitNumber3(value, 1)
                                                             : StringUtils::FormatNumberByDigitNumber3(int32_t(value)));
}

std::string HeroFigures::NameOf(Slot slot) const {
    return IsAbility(slot) ? TextProvider::Get(AbilityOf(slot))
                           : StringExt::Translate(slot == Slot::Health ? "lbl_health" : "lbl_damage");
}

std::string HeroFigures::IconOf(Slot slot) const {
    return IsAbility(slot)        ? AssetPathProvider::CharacterEffect(AbilityOf(slot))
           : slot == Slot::Health ? "gui/icons/heart"
                                  : "gui/icons/sword";
}

}
