/*
 * Offers what a simulated player can do with heroes, from hiring them to scrapping their spare
 * equipment. Each action consists of two functions: one lists the choices that are allowed at the
 * moment, and the other carries out a single choice through the host. The listing functions only
 * read the context, and an empty list means that the action isn't possible now. The table at the
 * end joins the pairs under the names by which callers find them.
 */
#include "village/heroes/GreatHall.h"
#include "village/player/PlayerActions.h"
#include "village/session/RaidController.h"

// Actions with heroes and their equipment.

namespace {

using HeroIds = BXList<int32_t>;

// ---- Hiring and dismissing

BXList<StoreCharacterInfo> HeroesToHire(const ActionContext& context) {
    const GreatHall& hall = context.Owner.GreatHall();
    BXList<StoreCharacterInfo> heroes;
    // Without a free slot no offer could be accepted, so the combinations below needn't be tried.
    if (!context.Heroes.HasEmptySlot()) return heroes;
    for (const auto type : base::EnumValues<CharacterType>())
        for (const auto& [level, cost] : context.Balance.TavernCharacterLevelCosts) {
            // The hall judges a complete offer, so each combination of type and level is filled in
            // first and kept only if the hall allows it.
            StoreCharacterInfo hero;
            hero.CharacterType = type;
            hero.Name = base::EnumText(type);
            hero.ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver;
            hero.Price = hall.GetPrice(type, level, /*withDiscount*/ true, /*withPersonalOffer*/ true);
            hero.Level = level;
            // A new hero goes aboard while the ship has room, and otherwise ashore.
            hero.OnDrakkar = !context.Heroes.DrakkarIsFull();
            // The call needs a place for the reason, but only its result matters here.
            GreatHall::NotAllowedToBuyCharacterReason reason{};
            if (hall.IsBuyCharacterAllowed(hero, reason)) heroes.Add(hero);
        }
    return heroes;
}
void Hire(ActionContext& context, const StoreCharacterInfo& hero) { context.Host.Hire(hero); }

// Heroes are dismissed only to make room: there must be no empty slot, and at least four heroes
// aboard. With all slots taken but only three aboard, the list is empty.
HeroIds HeroesToDismiss(const ActionContext& context) {
    const bool hasTooMany = !context.Heroes.HasEmptySlot() && context.Heroes.DrakkarCharactersCount() >= 4;
    return hasTooMany ? context.Heroes.Characters().Keys().FindAll(
                            [&](int32_t hero) { return context.Heroes.CanRemoveCharacter(hero); })
                      : HeroIds();
}
void Dismiss(ActionContext& context, int32_t hero) { context.Host.Dismiss(hero); }

/// In the list, true stands for a slot on the ship, and false for one ashore.
BXList<bool> SlotsForSale(const ActionContext& context) {
    // Both kinds of slot are checked separately, so the list may hold none, one or both.
    return BXList<bool>{true, false}.FindAll(
        [&](bool onDrakkar) { return context.Owner.CanBuyCharacterSlot(onDrakkar); });
}
void BuySlot(ActionContext& context, bool onDrakkar) { context.Host.BuyHeroSlot(onDrakkar); }

// ---- Moving aboard the ship, or ashore to the raiders

// A login loses the order in which the heroes went aboard or ashore. So they are sorted, and the same random number
// always chooses the same hero.

HeroIds GetSortedIds(const Arsenal::Heroes& heroes) {
    // Sorting makes the choice depend on the IDs alone, so a run with the same seed can be
    // repeated even if it logs in again midway.
    HeroIds ids = heroes.Keys();
    std::ranges::sort(ids);
    return ids;
}
HeroIds HeroesToMoveAshore(const ActionContext& context) {
    // At least three heroes stay aboard: with four, one may leave, and with three, none.
    const HeroIds heroes =
        context.Heroes.DrakkarCharactersCount() > 3 ? GetSortedIds(context.Heroes.DrakkarCharacters()) : HeroIds();
    // The first list holds the heroes who go aboard, and the second those who go ashore. Swapping
    // them would reverse the move.
    return heroes.FindAll([&](int32_t hero) { return context.Heroes.CanMoveCharacters({}, {hero}); });
}
void MoveAshore(ActionContext& context, int32_t hero) { context.Host.MoveHeroes({}, {hero}); }
HeroIds HeroesToMoveAboard(const ActionContext& context) {
    return GetSortedIds(context.Heroes.RaidCharacters()).FindAll([&](int32_t hero) {
        return context.Heroes.CanMoveCharacters({hero}, {});
    });
}
void MoveAboard(ActionContext& context, int32_t hero) { context.Host.MoveHeroes({hero}, {}); }

// ---- Raids

BXList<int32_t> RaidsToChoose(const ActionContext& context) {
    // Takes each raid in the progress list, without a further condition.
    return context.Session.RaidController->ProgressDesc.RaidProgressDescs.ConvertAll(
        [](const RaidProgressDesc& raid) { return raid.DescID; });
}
void ChooseRaid(ActionContext& context, int32_t raid) { context.Host.ChooseRaid(raid); }

// ---- Levels

BXList<base::Ref<CharacterDesc>> HeroesWithDice(const ActionContext& context) {
    return FindValues(context.Heroes.Characters(),
                      [&](const CharacterDesc& hero) { return context.Heroes.CanThrowDices(hero); });
}
void ThrowDice(ActionContext& context, const base::Ref<CharacterDesc>& hero) { context.Host.ThrowDice(hero->DBID); }

// ---- Equipment

struct EquipOption {
    base::Ref<CharacterDesc> Hero;
    base::Ref<EquipmentItemDesc> Item;
    CharacterSlotType Slot;
};
BXList<EquipOption> ItemsToEquip(const ActionContext& context) {
    BXList<EquipOption> options;
    // Tries each item on each hero in each slot, and leaves the rules about type and slot to
    // CanEquipItem.
    for (const auto& [id, item] : context.Items.Inventory())
        for (const auto& [hero, desc] : context.Heroes.Characters())
            for (const auto slot : base::EnumValues<CharacterSlotType>())
                if (context.Items.CanEquipItem(*desc, *item, slot)) options.Add({desc, item, slot});
    return options;
}
void EquipItem(ActionContext& context, const EquipOption& option) {
    context.Host.EquipItem(*option.Hero, *option.Item, option.Slot);
}

using Item = base::Ref<EquipmentItemDesc>;
BXList<Item> ItemsToScrap(const ActionContext& context) {
    // Keeps a stock to choose from: with 9 items nothing is scrapped, and from 10 on, one item at
    // a time.
    if (context.Items.Inventory().size() < 10) return {};
    return FindValues(context.Items.Inventory(),
                      [&](const EquipmentItemDesc& item) { return context.Items.CanDestroyItem(item.DBID); });
}
void ScrapItem(ActionContext& context, const Item& item) { context.Host.ScrapItem(*item); }

// FortnightTest looks the actions up by these names and throws an exception for an unknown one, so
// a renamed row must be renamed there too. The two rows with the extra flag cost money.
constexpr PlayerAction HeroActionTable[] = {
    {"hire a hero", Try<HeroesToHire, Hire>, IsSkippedWhileSavingMoney},
    {"dismiss a hero", Try<HeroesToDismiss, Dismiss>},
    {"buy a slot for a hero", Try<SlotsForSale, BuySlot>, IsSkippedWhileSavingMoney},
    {"send a hero ashore", Try<HeroesToMoveAshore, MoveAshore>},
    {"take a hero aboard", Try<HeroesToMoveAboard, MoveAboard>},
    {"choose a raid", Try<RaidsToChoose, ChooseRaid>},
    {"throw dice", Try<HeroesWithDice, ThrowDice>},
    {"put an item on", Try<ItemsToEquip, EquipItem>},
    {"take an item apart", Try<ItemsToScrap, ScrapItem>},
};

}

// The span only points to the table, which lasts as long as the program, so callers may keep it.
std::span<const PlayerAction> HeroActions() { return HeroActionTable; }
