/*
 * Works out health, damage and ability values for one character and formats them for display.
 * `Refresh` prepares everything else and must be called before any non-static method that reads a
 * stat. It looks for the equipment with `FindOutfit`; on success `m_equippedHero` bundles copies
 * of the character and its outfit with their calculators, and on failure the three default
 * calculators stand in. The getters choose between the two sets by testing that pointer.
 * `GetDiceGain` and the pip methods build on the same state to show what the dice are worth.
 */
#include "screens/shared/items/HeroStats.h"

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
/// Rounds to a multiple of 1 / `stepsPerUnit`.
static float RoundTo(double value, double stepsPerUnit) {
    return float(std::nearbyint(value * stepsPerUnit) / stepsPerUnit);
}

// Uses the slot as an array index, so this order has to match the values of `SlotStatsInfoType`. A
// new slot in the enum needs a new entry here and in `GetPreviousDie`.
int32_t HeroStats::GetDie(const CharacterDesc& hero, Slot slot) {
    return std::array{hero.CurrentHealthDiceValue, hero.CurrentDamageDiceValue, hero.CurrentAbility1DiceValue,
                      hero.CurrentAbility2DiceValue}[size_t(slot)];
}
int32_t HeroStats::GetPreviousDie(const CharacterDesc& hero, Slot slot) {
    return std::array{hero.PreviousHealthDiceValue, hero.PreviousDamageDiceValue, hero.PreviousAbility1DiceValue,
                      hero.PreviousAbility2DiceValue}[size_t(slot)];
}

// ---- Equipment

std::optional<HeroStats::Outfit> HeroStats::FindOutfit(const CharacterDesc& hero, const PlayerHeroes* otherPlayer) {
    // Null means the local player, whose arsenal decides whether the character is known. A
    // character that isn't there has no outfit, which is a normal result and not an error.
    if (!otherPlayer) {
        if (!::Village().Arsenal().IsMyCharacter(hero.DBID)) return {};
        const auto& store = *::Village().InventoryEquip;
        return Outfit{store.GetCharacterEquipment(hero.DBID), store.GetCharacterItems(hero.DBID),
                      ::Village().Drakkar().CurrentHead()};
    }
    const auto* const equipment = otherPlayer->Equipment.Find(hero.DBID);
    if (!equipment) return {};
    // The figurehead is left unset, because `otherPlayer` doesn't provide one.
    Outfit outfit{.Equipment = *equipment};
    for (const int32_t id : equipment->GetEquipmentItemsIDs()) {
        const auto* const item = otherPlayer->EquipmentItems.Find(id);
        // Gives up on the outfit if any item can't be found. The caller then shows the default
        // stats rather than totals that silently miss an item.
        if (!item) return {};
        outfit.Items.GetOrAdd(id) = **item;
    }
    return outfit;
}

void HeroStats::Refresh(const ZR_Core::ICharacterInfo& hero, const PlayerHeroes* otherPlayer,
                        bool usesLocalFigurehead) {
    m_balance = Balance().GetCharacterBalance(ToCharacterViewType(hero.CharacterType()));
    // Has to be reset before the search, since the function may end without a new outfit and the
    // getters prefer this object whenever it exists.
    m_equippedHero = nullptr;
    if (auto foundOutfit = hero.Character ? FindOutfit(*hero.Character, otherPlayer) : std::nullopt) {
        // Makes a difference only for another player's hero. The local player's outfit already has
        // this figurehead from `FindOutfit`.
        if (usesLocalFigurehead) foundOutfit->Head = ::Village().Drakkar().CurrentHead();
        // `foundOutfit` is moved from here, so the lines below use the outfit stored in the new
        // object.
        m_equippedHero = std::make_unique<EquippedHero>(*hero.Character, std::move(*foundOutfit));
        auto& [copy, outfit, health, damage, abilities] = *m_equippedHero;
        // Damage goes before the abilities, which take its calculator as an input. With the order
        // reversed they would be based on a calculator that hasn't been refreshed.
        damage.Refresh(copy, outfit.Equipment, outfit.Items, outfit.Head);
        health.Refresh(copy, outfit.Equipment, outfit.Items, outfit.Head);
        abilities.Refresh(copy, outfit.Equipment, outfit.Items, damage, outfit.Head);
        return;
    }
    // These may be left over from an earlier character, so they are created anew whenever they are
    // needed.
    m_damage = std::make_unique<DefaultDamageCalculator>(hero.CharacterType());
    m_health = std::make_unique<DefaultHealthCalculator>(hero.CharacterType());
    m_abilities = std::make_unique<DefaultAbilitiesCalculator>(hero.CharacterType(), hero.Level());
}

// ---- Stats

HeroStats::StatValue HeroStats::GetValue(Slot slot) const {
    const IHealthCalculator& health = m_equippedHero ? m_equippedHero->Health : *m_health;
    const IDamageCalculator& damage = m_equippedHero ? m_equippedHero->Damage : *m_damage;
    const IAbilitiesCalculator& abilities = Abilities();
    switch (slot) {
    case Slot::Health: return {health.CharacterRPGHealth(), health.TotalHealth()};
    case Slot::Damage: return {damage.CharacterRPGDamage(), damage.TotalDamage()};
    // The calculators call ability 1 "super ability", and ability 2 just "ability".
    case Slot::Ability1: return {abilities.SuperAbilityMainAttribute(), abilities.SuperAbilityMainAttributeWithBonus()};
    case Slot::Ability2: return {abilities.AbilityMainAttribute(), abilities.AbilityMainAttributeWithBonus()};
    }
    return {};
}

// Compares the stat after the dice with the current one, for example 250 - 220 = 30. The result is
// zero without an outfit, because the dice are read from the stored copy of the character.
HeroStats::StatValue HeroStats::GetDiceGain(Slot slot) const {
    if (!m_equippedHero) return {};
    const auto& [hero, outfit, health, damage, abilities] = *m_equippedHero;
    // Both ability dice are needed for every slot: the health and damage totals take them in
    // addition to the slot's own die.
    const int32_t die = GetDie(hero, slot), first = hero.CurrentAbility1DiceValue,
                  second = hero.CurrentAbility2DiceValue;
    const StatValue current = GetValue(slot);
    switch (slot) {
    case Slot::Health:
        // The base gain is pips times the fixed step from the balance, such as 3 * 10 = 30. Only
        // the total goes through the calculator and so includes the equipment.
        return {float(die) * GetAveragePipValue(slot, die), health.GetTotalHealth(die, first, second) - current.Total};
    case Slot::Damage:
        return {float(die) * GetAveragePipValue(slot, die), damage.GetTotalDamage(die, first, second) - current.Total};
    case Slot::Ability1:
        return {abilities.GetAbilities(first, second).Ability1 - current.Base,
                abilities.GetAbilitiesWithBonus(first, second).Ability1 - current.Total};
    case Slot::Ability2:
        return {abilities.GetAbilities(first, second).Ability2 - current.Base,
                abilities.GetAbilitiesWithBonus(first, second).Ability2 - current.Total};
    }
    return {};
}

// Doesn't check for health or damage, which would yield ability 2. The callers test the slot
// before they get here.
CharacterEffectType HeroStats::GetAbility(Slot slot) const {
    return slot == Slot::Ability1 ? m_balance->Ability1 : m_balance->Ability2;
}

// The bonus needn't grow evenly, so the gain is the difference between two levels and not a
// multiple of one step. From level 2 with a die of 4, it is the bonus at level 6 minus the bonus
// at level 2.
double HeroStats::GetAbilityGain(Slot slot, int32_t levels) const {
    const CharacterEffectType ability = GetAbility(slot);
    if (!m_equippedHero || ability == NoEffect) return 0;
    const int32_t level =
        slot == Slot::Ability1 ? m_equippedHero->Hero.Ability1Level : m_equippedHero->Hero.Ability2Level;
    const auto calculateBonus = &CharacterDescAbilitiesCalculator::CalculateAbilityBonus;
    return calculateBonus(ability, level + levels) - calculateBonus(ability, level);
}

float HeroStats::GetAveragePipValue(Slot slot, int32_t die) const {
    if (!IsAbility(slot)) return GetPipValue(slot);
    // The rounding comes before the division, which keeps the sum over all pips at a round tenth:
    // a gain of 2.38 for 4 pips becomes 2.4, so 0.6 each. Zero pips have no average, and the check
    // avoids the division.
    return die == 0 ? 0 : RoundTo(GetAbilityGain(slot, die), 10) / float(die);
}

float HeroStats::GetPipValue(Slot slot) const {
    if (slot == Slot::Health) return float(m_balance->HealthIncrementStep);
    if (slot == Slot::Damage) return float(m_balance->DamageIncrementStep);
    // Hundredths keep small gains visible that tenths would turn into 0, such as 0.04. By default
    // `std::nearbyint` rounds halves to the even neighbour, so 0.125 becomes 0.12.
    return RoundTo(GetAbilityGain(slot, 1), 100);
}

// ---- Texts

std::string HeroStats::GetUnit(Slot slot) const {
    if (!IsAbility(slot)) return "unit_points";
    const auto member = slot == Slot::Ability1 ? Abilities().SuperAbilityLocalizableInfoMember()
                                               : Abilities().AbilityLocalizableInfoMember();
    // An ability without display information falls back to the same format as health and damage.
    return member ? std::string(member->Attribute.ValueLocalizationString) : "unit_points";
}

std::string HeroStats::FormatValue(Slot slot, float value) const {
    return FormatValue(slot, StringExt::Translate(GetUnit(slot)), value);
}
// Takes a format that is already translated, so a caller with several values can look it up once.
// The conversion to an integer cuts off the fraction of health and damage: 99.9 becomes 99.
std::string HeroStats::FormatValue(Slot slot, const std::string& format, float value) {
    return StringExt::SetMessageArgs(format, IsAbility(slot) ? StringUtils::FormatNumberByDigitNumber3(value, 1)
                                                             : StringUtils::FormatNumberByDigitNumber3(int32_t(value)));
}

std::string HeroStats::GetName(Slot slot) const {
    return IsAbility(slot) ? TextProvider::Get(GetAbility(slot))
                           : StringExt::Translate(slot == Slot::Health ? "lbl_health" : "lbl_damage");
}

std::string HeroStats::GetIcon(Slot slot) const {
    return IsAbility(slot)        ? AssetPathProvider::CharacterEffect(GetAbility(slot))
           : slot == Slot::Health ? "gui/icons/heart"
                                  : "gui/icons/sword";
}

}
