/*
 * Takes entries that the balance doesn't know out of a village, and can put them back later. Both
 * directions go through ForEachList, so a list added there is covered by both. Before anything is
 * removed, unknown worn equipment is swapped for default items and moved to the unworn ones, where
 * the removal finds it. The order of the lists matters, because later checks read what earlier
 * ones have put into `lost`.
 */
#include "village/session/LostEntries.h"

#include "base/RecordJson.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "village/session/DeepCopy.h"

using Aldermoor::Logging::AotLog;

namespace {

bool HasRecipe(const base::Ref<EquipmentItemDesc>& item) { return Balance().AllRecipes.ContainsKey(item->BalanceID); }
// A card without a Card object counts as unknown.
bool HasSettings(const CardDesc& card) { return card.Card && Balance().GetCardSettings(card.Card->SettingsID); }

/// Calls `visit(listOf, isInBalance)` for each list whose entries must be in the balance. Heroes come first: their
/// levels and equipment are removed together with them.
template <class F> void ForEachList(const VillageSessionDesc& lost, F visit) {
    // Reads `lost` at the time of each call, so it sees the heroes that the first visit has just
    // set aside. If hero 7 is lost, entries with CharacterID 7 follow.
    const auto isHeroInBalance = [&](const auto& entry) {
        return !lost.Characters.Exists([&](const CharacterDesc& hero) { return hero.DBID == entry.CharacterID; });
    };
    // The list getters are generic because they are applied both to the village, which is changed,
    // and to `lost`, which is const when restoring.
    visit(
        [](auto& village) -> auto& { return village.Characters; },
        [](const CharacterDesc& hero) { return Balance().Characters.ContainsKey(BaseType(hero.Type)); });
    visit(
        [](auto& village) -> auto& { return village.CharacterLevelUps; }, isHeroInBalance);
    visit(
        [](auto& village) -> auto& { return village.PlayerCharactersEquipment; }, isHeroInBalance);
    visit(
        [](auto& village) -> auto& { return village.PlayerCharactersDefaultEquipment; }, isHeroInBalance);

    visit(
        [](auto& village) -> auto& { return village.PlayerEquipmentItems; }, HasRecipe);
    visit(
        [](auto& village) -> auto& { return village.PlayerCards.PlayerCards; }, HasSettings);
    visit(
        [](auto& village) -> auto& { return village.PlayerCards.ActiveCards; }, HasSettings);
    visit(
        [](auto& village) -> auto& { return village.VillageDesc.Glyphs; },
        [](const GlyphDesc& glyph) {
            return Balance().GlyphTypes[glyph.ActivityType()].Contains(glyph.CharacterEffectType());
        });
    visit(
        [](auto& village) -> auto& { return village.VillageDesc.OpenedComicEpisodes; },
        [](int32_t episode) { return Balance().CharacterEpisodes.ContainsKey(episode); });
    visit(
        [](auto& village) -> auto& { return village.VillageDesc.PersonalOffersDesc.CurrentOffers; },
        [](const auto& offer) { return Balance().PersonalOffers.ContainsKey(offer->OfferType); });
    visit(
        [](auto& village) -> auto& { return village.ReplayDescs; },
        [](const auto& battle) { return Balance().BattleSettings.ContainsKey(battle.ArenaType); });
}

/// Equips heroes with their default items instead of unknown ones, and replaces unknown default items.
void ReplaceUnknownEquipment(VillageSessionDesc& village) {
    const auto getDefaultItem = [](CharacterViewType hero, CharacterSlotType slot) {
        // Any settings will do: they only affect the item's quality.
        return Balance()
            .GenerateDefaultEquipmentItem(hero, slot, *Balance().GreatHallCharacterSettings.begin()->Value)
            ->BalanceID;
    };
    // Remembers items already moved. With item 40 in both hands, the first slot takes it out of
    // `items`; at the second slot findItem returns null, and only this set shows that the slot
    // must change too.
    std::set<int32_t> unknownItems;
    auto& items = village.PlayerCharactersEquipmentItems;
    const auto findItem = [&](int32_t id) { return items.Find([id](const auto& item) { return item->DBID == id; }); };
    for (const CharacterDefaultEquipmentDesc& defaultEquipment : village.PlayerCharactersDefaultEquipment) {
        const auto isOwner = [&](int32_t hero) { return hero == defaultEquipment.CharacterID; };
        const auto* const hero = village.Characters.Find([=](const auto& hero) { return isOwner(hero.DBID); });
        auto* const worn =
            village.PlayerCharactersEquipment.Find([=](const auto& worn) { return isOwner(worn.CharacterID); });
        if (!hero || !worn) continue;
        for (const auto slot : base::EnumValues<CharacterSlotType>()) {
            // The default item is repaired before the worn one is checked, since the slot may fall
            // back to it. If the hero wears the default item itself, it has a recipe by then and
            // stays on.
            if (auto* const item = findItem(defaultEquipment.GetSlotItemDBID(slot)); item && !HasRecipe(*item)) {
                *item = base::Make<EquipmentItemDesc>(DeepCopy(**item));
                (*item)->BalanceID = getDefaultItem(hero->Type, slot);
            }
            const int32_t id = worn->GetSlotItemDBID(slot);
            if (const auto* const item = findItem(id); item && !HasRecipe(*item)) {
                unknownItems.insert(id);
                // RemoveUnknownEntries will find it among the items that aren't worn.
                village.PlayerEquipmentItems.Add(*item);
                items.Remove(base::Ref(*item)); // a copy, because `item` points into the list
            }
            if (unknownItems.contains(id)) // true for both slots of a two-handed weapon
                worn->SetSlotItemDBID(slot, defaultEquipment.GetSlotItemDBID(slot));
        }
    }
}

}

VillageSessionDesc RemoveUnknownEntries(VillageSessionDesc& village) {
    // Must run first: it needs the heroes that the next step may remove, and it adds to
    // PlayerEquipmentItems, which that step searches.
    ReplaceUnknownEquipment(village);
    VillageSessionDesc lost;
    ForEachList(lost, [&](auto listOf, auto isInBalance) {
        listOf(village).RemoveAll([&](const auto& entry) {
            if (isInBalance(entry)) return false;
            AotLog::Warning("Set aside an entry that isn't in the balance: " + base::ToJson(entry));
            // Goes into the list of the same name in `lost`, which is where RestoreUnknownEntries
            // looks for it.
            listOf(lost).Add(entry);
            return true;
        });
    });
    return lost;
}

void RestoreUnknownEntries(VillageSessionDesc& village, const VillageSessionDesc& lost) {
    // Appends without checking the balance or looking for duplicates, so restoring the same `lost`
    // twice would add its entries twice. An item that was worn returns among the unworn ones,
    // while the hero keeps the default item.
    ForEachList(lost, [&](auto listOf, auto) { listOf(village).AddRange(listOf(lost)); });
}
