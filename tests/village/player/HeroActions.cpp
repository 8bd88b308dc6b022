#include "village/heroes/GreatHall.h"
#include "village/player/PlayerActions.h"
#include "village/session/RaidController.h"

// Actions with heroes and their equipment.

namespace {

using HeroIds = BXList<int32_t>;

// ---- Hiring and dismissing

BXList<StoreCharacterInfo> HeroesToHire(const ActionContext& place) {
    const GreatHall& hall = place.Owner.GreatHall();
    BXList<StoreCharacterInfo> heroes;
    if (!place.Heroes.HasEmptySlot()) return heroes;
    for (const auto type : base::EnumValues<CharacterType>())
        for (const auto& [level, cost] : place.Balance.TavernCharacterLevelCosts) {
            StoreCharacterInfo hero;
            hero.CharacterType = type;
            hero.Name = base::EnumText(type);
            hero.ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver;
            hero.Price = hall.GetPrice(type, level, true, true);
            hero.Level = level;
            hero.OnDrakkar = !place.Heroes.DrakkarIsFull();
            GreatHall::NotAllowedToBuyCharacterReason reason{};
            if (hall.IsBuyCharacterAllowed(hero, reason)) heroes.Add(hero);
        }
    return heroes;
}
void Hire(ActionContext& place, const StoreCharacterInfo& hero) { place.Host.Hire(hero); }

HeroIds HeroesToDismiss(const ActionContext& place) {
    const bool hasTooMany = !place.Heroes.HasEmptySlot() && place.Heroes.DrakkarCharactersCount() >= 4;
    return hasTooMany ? place.Heroes.Characters().Keys().FindAll(
                            [&](int32_t hero) { return place.Heroes.CanRemoveCharacter(hero); })
                      : HeroIds();
}
void Dismiss(ActionContext& place, int32_t hero) { place.Host.Dismiss(hero); }

/// On the ship, and ashore.
BXList<bool> SlotsForSale(const ActionContext& place) {
    return BXList<bool>{true, false}.FindAll(
        [&](bool onDrakkar) { return place.Owner.CanBuyCharacterSlot(onDrakkar); });
}
void BuySlot(ActionContext& place, bool onDrakkar) { place.Host.BuyHeroSlot(onDrakkar); }

// ---- Moving. The order in which heroes went aboard or ashore is lost at the next login.

HeroIds Sorted(const Arsenal::Heroes& heroes) {
    HeroIds ids = heroes.Keys();
    std::ranges::sort(ids);
    return ids;
}
HeroIds HeroesToMoveAshore(const ActionContext& place) {
    const HeroIds heroes =
        place.Heroes.DrakkarCharactersCount() > 3 ? Sorted(place.Heroes.DrakkarCharacters()) : HeroIds();
    return heroes.FindAll([&](int32_t hero) { return place.Heroes.CanMoveCharacters({}, {hero}); });
}
void MoveAshore(ActionContext& place, int32_t hero) { place.Host.MoveHeroes({}, {hero}); }
HeroIds HeroesToMoveAboard(const ActionContext& place) {
    return Sorted(place.Heroes.RaidCharacters()).FindAll([&](int32_t hero) {
        return place.Heroes.CanMoveCharacters({hero}, {});
    });
}
void MoveAboard(ActionContext& place, int32_t hero) { place.Host.MoveHeroes({hero}, {}); }

BXList<int32_t> Raids(const ActionContext& place) {
    return place.Session.RaidController->ProgressDesc.RaidProgressDescs.ConvertAll(
        [](const RaidProgressDesc& raid) { return raid.DescID; });
}
void ChooseRaid(ActionContext& place, int32_t raid) { place.Host.ChooseRaid(raid); }

// ---- Levels

BXList<base::Ref<CharacterDesc>> HeroesWithDice(const ActionContext& place) {
    return FindValues(place.Heroes.Characters(),
                      [&](const CharacterDesc& hero) { return place.Heroes.CanThrowDices(hero); });
}
void ThrowDice(ActionContext& place, const base::Ref<CharacterDesc>& hero) { place.Host.ThrowDice(hero->DBID); }

// ---- Equipment

struct EquipOption {
    base::Ref<CharacterDesc> Hero;
    base::Ref<EquipmentItemDesc> Item;
    CharacterSlotType Slot;
};
BXList<EquipOption> ItemsToEquip(const ActionContext& place) {
    BXList<EquipOption> options;
    for (const auto& [id, item] : place.Items.Inventory())
        for (const auto& [hero, desc] : place.Heroes.Characters())
            for (const auto slot : base::EnumValues<CharacterSlotType>())
                if (place.Items.CanEquipItem(*desc, *item, slot)) options.Add({desc, item, slot});
    return options;
}
void EquipItem(ActionContext& place, const EquipOption& option) {
    place.Host.EquipItem(*option.Hero, *option.Item, option.Slot);
}

using Item = base::Ref<EquipmentItemDesc>;
BXList<Item> ItemsToScrap(const ActionContext& place) {
    if (place.Items.Inventory().size() < 10) return {};
    return FindValues(place.Items.Inventory(),
                      [&](const EquipmentItemDesc& item) { return place.Items.CanDestroyItem(item.DBID); });
}
void ScrapItem(ActionContext& place, const Item& item) { place.Host.ScrapItem(*item); }

constexpr PlayerAction HeroActionTable[] = {
    {"hire a hero", Try<HeroesToHire, Hire>, SpendsMoney},
    {"send a hero away", Try<HeroesToDismiss, Dismiss>},
    {"make room for a hero", Try<SlotsForSale, BuySlot>, SpendsMoney},
    {"send a hero ashore", Try<HeroesToMoveAshore, MoveAshore>},
    {"take a hero aboard", Try<HeroesToMoveAboard, MoveAboard>},
    {"choose a raid", Try<Raids, ChooseRaid>},
    {"throw dice", Try<HeroesWithDice, ThrowDice>},
    {"put an item on", Try<ItemsToEquip, EquipItem>},
    {"take an item apart", Try<ItemsToScrap, ScrapItem>},
};

}

std::span<const PlayerAction> HeroActions() { return HeroActionTable; }
