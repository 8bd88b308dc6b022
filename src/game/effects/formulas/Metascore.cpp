/*
 * Turns dice throws and equipment into one integer. Each item that differs from the initial one is
 * looked up by its ID, then its recipe is scored by rank and main material and rounded, and only
 * then are the items added up. The party's score is the sum over its characters. Nothing is
 * cached, so a change in the records shows in the next call.
 */
#include "game/effects/formulas/Metascore.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/world/Drakar.h"

using ZR_Core::Managers::BalanceManager;

namespace {

/// Returns 1.5 for an item halfway between the best items of ranks 1 and 2.
double RankScore(const ZR_Core::RecipeDesc& recipe, MaterialQuality quality) {
    const auto best = BalanceManager::Instance().GetBestEquipPrevRanks(recipe);
    const auto modifier = static_cast<double>(recipe.GetStatModifier(quality));
    // Used when the loop finds no interval: it runs from 0 to the first best item. With best
    // values of 10 and 20, a modifier of 5 gives 0 + 5 / 10 = 0.5.
    double low = 0;
    double high = best[0]->MaxStatModifierValue;
    double rank = 0;
    for (int32_t i = 0; i < best.Count() - 1; i++) {
        // An interval excludes its lower bound and includes its upper one, so a modifier of
        // exactly 10 belongs to the interval that ends at 10. The search expects the best items in
        // ascending order of their values.
        if (modifier <= best[i]->MaxStatModifierValue || modifier > best[i + 1]->MaxStatModifierValue) continue;
        low = best[i]->MaxStatModifierValue;
        high = best[i + 1]->MaxStatModifierValue;
        // Counted back from the upper item, so that the score reaches that item's rank at the top
        // of the interval. Between 10 (rank 1) and 20 (rank 2), a modifier of 15 gives 1 + 5 / 10
        // = 1.5.
        rank = best[i + 1]->Rank - 1;
        break;
    }
    return rank + (modifier - low) / (high - low);
}

}

int32_t CharacterMetascoreCalculator::GetDicesMetascore(int32_t healthIncrement, int32_t damageIncrement,
                                                        int32_t ability1Level, int32_t ability2Level) {
    // Increments of 3 and 2 with abilities at levels 2 and 1 give 3 + 2 + 2 + 1 - 2 = 6.
    return healthIncrement + damageIncrement + ability1Level + ability2Level - 2; // abilities start at level 1
}

int32_t CharacterMetascoreCalculator::GetRecipeMetascore(const ZR_Core::RecipeDesc& recipe,
                                                         MaterialQuality mainMaterialQuality) {
    const auto& balance = BalanceManager::Instance();
    const auto& coefficients = balance.GeneralSettings->MaterialMetascoreCoefficient;
    const double score = recipe.Rank == 1
                             ? static_cast<double>(coefficients[mainMaterialQuality])
                             : RankScore(recipe, mainMaterialQuality) * coefficients[MaterialQuality::Brilliant];
    if (!IsWeapon(recipe.ItemType)) return base::Rounded(score);
    // The first view type stands for all users of the weapon, so a weapon's recipe must name at
    // least one.
    const auto owner = GetCharacterViewTypes(recipe.CharacterViewTypes)[0];
    const bool isTwoHanded = balance.GetCharacterBalance(owner)->WeaponsCount == WeaponCountType::One;
    // A two-handed weapon is counted once but fills both hands, hence the doubling. Rounding comes
    // first: 7.6 gives 16, not 15.
    return base::Rounded(score) * (isTwoHanded ? 2 : 1);
}

// Throws KeyNotFoundException if the item isn't among the character's items. Metascore asks only
// for items that differ from the initial ones.
int32_t CharacterMetascoreCalculator::ScoreOf(int32_t itemID) const {
    const auto& item = m_equipmentItems[itemID];
    return GetRecipeMetascore(*BalanceManager::Instance().AllRecipes[item.BalanceID], item.MainMaterial);
}

int32_t CharacterMetascoreCalculator::Metascore() const {
    int32_t itemsMetascore = 0;
    const auto addItem = [&](int32_t item, int32_t defaultItem) {
        if (item != defaultItem) itemsMetascore += ScoreOf(item);
    };
    addItem(m_equipment.RightWeaponID, m_defaultEquipment.RightWeaponID);
    if (m_equipment.LeftWeaponID != m_equipment.RightWeaponID) // otherwise it is a single two-handed weapon
        addItem(m_equipment.LeftWeaponID, m_defaultEquipment.LeftWeaponID);
    addItem(m_equipment.ChestID, m_defaultEquipment.ChestID);
    addItem(m_equipment.HelmetID, m_defaultEquipment.HelmetID);
    return GetMetascore(GetDicesMetascore(m_character.HealthIncrement, m_character.DamageIncrement,
                                          m_character.Ability1Level, m_character.Ability2Level),
                        itemsMetascore);
}

// The list holds copies of the calculators, but a copy still refers to the same records, which
// must outlive this object.
PartyMetascoreCalculator::PartyMetascoreCalculator(const BXList<base::Ref<DrakarCharacter>>& characters) {
    for (const auto& character : characters) m_calculators.Add(*character->MetascoreCalculator);
}

PartyMetascoreCalculator::PartyMetascoreCalculator(
    const BXList<ZR_Core::CharacterDesc>& characters, const ByCharacter<ZR_Core::CharacterEquipmentDesc>& equipment,
    const ByCharacter<ZR_Core::CharacterDefaultEquipmentDesc>& defaultEquipment,
    const ByCharacter<CharacterMetascoreCalculator::Items>& equipmentItems) {
    for (const auto& character : characters)
        m_calculators.Add(
            {character, equipment[character.DBID], defaultEquipment[character.DBID], equipmentItems[character.DBID]});
}

int32_t PartyMetascoreCalculator::Metascore() const {
    int32_t sum = 0;
    for (const auto& calculator : m_calculators) sum += calculator.Metascore();
    return sum;
}
