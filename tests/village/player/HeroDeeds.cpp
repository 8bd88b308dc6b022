/*
 * Works out which hero and item moves are possible in a village right now, and carries out a
 * chosen one. Each action is a pair of functions: the first reads the Place and returns the
 * possible arguments, and the second passes one such argument on to place.Host. HeroTable joins
 * the pairs through Try, so the element type of a list has to suit the second parameter of its
 * partner. An empty list means that the action is impossible at the moment.
 */
#include "village/heroes/GreatHall.h"
#include "village/player/Deeds.h"
#include "village/session/RaidController.h"

// Actions with heroes and their equipment.

namespace {

using HeroIds = BXList<int32_t>;

// ---- Hiring and dismissing

BXList<StoreCharacterInfo> HeroesToHire(const Place& place) {
    const GreatHall& hall = place.Owner.GreatHall();
    BXList<StoreCharacterInfo> heroes;
    if (!place.Heroes.HasEmptySlot()) return heroes;
    for (const auto type : base::EnumValues<CharacterType>())
        for (const auto& [level, cost] : place.Balance.TavernCharacterLevelCosts) {
            StoreCharacterInfo hero;
            hero.CharacterType = type;
            hero.Name = base::EnumText(type);
            hero.ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver;
            // The balance table supplies only the levels here; the price to pay comes from the
            // hall.
            hero.Price = hall.GetPrice(type, level, true, true);
            hero.Level = level;
            // A new hero goes aboard while the ship has room, and ashore otherwise.
            hero.OnDrakkar = !place.Heroes.DrakkarIsFull();
            GreatHall::NotAllowedToBuyCharacterReason reason{};
            if (hall.IsBuyCharacterAllowed(hero, reason)) heroes.Add(hero);
        }
    return heroes;
}
void Hire(Place& place, const StoreCharacterInfo& hero) { place.Host.Hire(hero); }

HeroIds HeroesToSendAway(const Place& place) {
    // Dismissals are offered only to a full village with at least four heroes aboard. With three
    // aboard, or with one slot still empty, the list stays empty.
    const bool hasTooMany = !place.Heroes.HasEmptySlot() && place.Heroes.DrakkarCharactersCount() >= 4;
    return hasTooMany ? place.Heroes.Characters().Keys().FindAll(
                            [&](int32_t hero) { return place.Heroes.CanRemoveCharacter(hero); })
                      : HeroIds();
}
void SendAway(Place& place, int32_t hero) { place.Host.SendAway(hero); }

/// On the ship, and ashore.
BXList<bool> RoomForSale(const Place& place) {
    return BXList<bool>{true, false}.FindAll(
        [&](bool onDrakkar) { return place.Owner.CanBuyCharacterSlot(onDrakkar); });
}
void BuyRoom(Place& place, bool onDrakkar) { place.Host.BuyRoom(onDrakkar); }

// ---- Moving. The order in which heroes went aboard or ashore is lost at the next login.

HeroIds Sorted(const Arsenal::Heroes& heroes) {
    // Sorting by ID gives the same list before and after a login, so the same random choice finds
    // the same hero: 7, 3, 5 becomes 3, 5, 7 either way.
    HeroIds ids = heroes.Keys();
    std::ranges::sort(ids);
    return ids;
}
HeroIds HeroesToSendAshore(const Place& place) {
    // With four aboard, one may leave; with three, the list is empty, so this action doesn't take
    // the crew below three.
    const HeroIds heroes =
        place.Heroes.DrakkarCharactersCount() > 3 ? Sorted(place.Heroes.DrakkarCharacters()) : HeroIds();
    // The first list holds the heroes who go aboard, the second those who go ashore.
    // HeroesToTakeAboard fills the first one instead.
    return heroes.FindAll([&](int32_t hero) { return place.Heroes.CanMoveCharacters({}, {hero}); });
}
void SendAshore(Place& place, int32_t hero) { place.Host.Move({}, {hero}); }
HeroIds HeroesToTakeAboard(const Place& place) {
    return Sorted(place.Heroes.RaidCharacters()).FindAll([&](int32_t hero) {
        return place.Heroes.CanMoveCharacters({hero}, {});
    });
}
void TakeAboard(Place& place, int32_t hero) { place.Host.Move({hero}, {}); }

BXList<int32_t> Raids(const Place& place) {
    return place.Session.RaidController->ProgressDesc.RaidProgressDescs.ConvertAll(
        [](const RaidProgressDesc& raid) { return raid.DescID; });
}
void ChooseRaid(Place& place, int32_t raid) { place.Host.ChooseRaid(raid); }

// ---- Levels

BXList<base::Ref<CharacterDesc>> HeroesWithDice(const Place& place) {
    return ValuesOf(place.Heroes.Characters(),
                    [&](const CharacterDesc& hero) { return place.Heroes.CanThrowDices(hero); });
}
void ThrowDice(Place& place, const base::Ref<CharacterDesc>& hero) { place.Host.ThrowDice(hero->DBID); }

// ---- Equipment

struct Wearing {
    base::Ref<CharacterDesc> Hero;
    base::Ref<EquipmentItemDesc> Item;
    CharacterSlotType Slot;
};
BXList<Wearing> ItemsToPutOn(const Place& place) {
    BXList<Wearing> ways;
    // Tests every combination of item, hero and slot. An item that suits two slots of the same
    // hero gives two entries, one for each way of wearing it.
    for (const auto& [id, item] : place.Items.Inventory())
        for (const auto& [hero, desc] : place.Heroes.Characters())
            for (const auto slot : base::EnumValues<CharacterSlotType>())
                if (place.Items.CanEquipItem(*desc, *item, slot)) ways.Add({desc, item, slot});
    return ways;
}
void PutOn(Place& place, const Wearing& way) { place.Host.PutOn(*way.Hero, *way.Item, way.Slot); }

using Item = base::Ref<EquipmentItemDesc>;
BXList<Item> ItemsToTakeApart(const Place& place) {
    // Nine items or fewer are left alone, so that there is something to put on; from the tenth on,
    // any destroyable one may go.
    if (place.Items.Inventory().size() < 10) return {};
    return ValuesOf(place.Items.Inventory(),
                    [&](const EquipmentItemDesc& item) { return place.Items.CanDestroyItem(item.DBID); });
}
void TakeApart(Place& place, const Item& item) { place.Host.TakeApart(*item); }

// Spends marks the deeds that cost the player money, here hiring and making room.
constexpr Deed HeroTable[] = {
    {"hire a hero", Try<HeroesToHire, Hire>, Spends},
    {"send a hero away", Try<HeroesToSendAway, SendAway>},
    {"make room for a hero", Try<RoomForSale, BuyRoom>, Spends},
    {"send a hero ashore", Try<HeroesToSendAshore, SendAshore>},
    {"take a hero aboard", Try<HeroesToTakeAboard, TakeAboard>},
    {"choose a raid", Try<Raids, ChooseRaid>},
    {"throw dice", Try<HeroesWithDice, ThrowDice>},
    {"put an item on", Try<ItemsToPutOn, PutOn>},
    {"take an item apart", Try<ItemsToTakeApart, TakeApart>},
};

}

// The table is static, so the span stays valid for the whole run.
std::span<const Deed> HeroDeeds() { return HeroTable; }
