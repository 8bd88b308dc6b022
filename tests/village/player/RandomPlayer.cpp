#include "village/player/RandomPlayer.h"

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/contests/ChallengeController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;

namespace {

struct Place {
    VillageSessionBase& Session;
    IVillageHost& Host;
    VillageController& Owner = *Session.VillageController;
    InventoryEquip& Items = *Owner.InventoryEquip;
    InventoryJunk& Junk = *Owner.InventoryJunk;
    Arsenal& Heroes = Owner.Arsenal();
    const BalanceManager& Balance = BalanceManager::Instance();
};

/// A row of the table: whether it is possible now, in one way at least; then one of the ways is taken.
struct Action {
    const char* Name;
    std::function<bool(Place&)> Try;
    bool IsSpending = false;
};
/// `options` lists the ways, `deed` takes one.
template <class Options, class Deed> Action Choice(const char* name, Options options, Deed deed) {
    return {name, [=](Place& place) {
                const auto ways = options(place);
                if (ways.empty()) return false;
                deed(place, RandomUtils::GetRandomElement(ways));
                return true;
            }};
}

/// For things that he doesn't need: not on days on which he saves.
template <class Options, class Deed> Action Purchase(const char* name, Options options, Deed deed) {
    Action action = Choice(name, options, deed);
    action.IsSpending = true;
    return action;
}

/// Those values of a dictionary that fit.
template <class K, class V, class Fits> BXList<V> ValuesOf(const BXDictionary<K, V>& all, Fits fits) {
    return all.Values().FindAll([&](const V& value) { return fits(*value); });
}
template <class E, class Fits> BXList<E> KindsThat(Fits fits) {
    return BX::Core::ToBXList(base::EnumValues<E>()).FindAll(fits);
}

/// For what can be done in one way only.
BXList<bool> OnlyIf(bool isAllowed) { return isAllowed ? BXList<bool>{true} : BXList<bool>(); }

// ---- The smithy

struct Forging {
    RecipeDesc Recipe;
    base::Ref<EquipmentItemDesc> Old; ///< none for a new item
};

void AddForgings(const Place& place, const RecipeDesc& recipe, const base::Ref<EquipmentItemDesc>& old,
                 BXList<Forging>& forgings) {
    for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
        RecipeDesc chosen = recipe;
        chosen.Materials[0].Quality = quality;
        Smithy::NotAllowedToStartForgeReason reason{};
        if ((!old || quality > old->MainMaterial) &&
            place.Owner.Smithy().IsProductionAllowed(chosen, quality, reason, 0, old.Get()))
            forgings.Add({chosen, old});
    }
}
BXList<Forging> NewItems(const Place& place) {
    BXList<Forging> forgings;
    for (const auto& recipe : place.Owner.Smithy().Recipes()) AddForgings(place, *recipe, nullptr, forgings);
    return forgings;
}
BXList<Forging> BetterItems(const Place& place) {
    BXList<Forging> forgings;
    for (const auto& [id, item] : place.Items.Inventory())
        if (const auto* recipe = place.Balance.CraftingRecipes.Find(item->BalanceID))
            AddForgings(place, **recipe, item, forgings);
    return forgings;
}

// ---- Heroes and items

BXList<StoreCharacterInfo> HeroesToHire(const Place& place) {
    const GreatHall& hall = place.Owner.GreatHall();
    BXList<StoreCharacterInfo> heroes;
    for (const auto type : base::EnumValues<CharacterType>())
        for (const auto& [level, cost] : place.Balance.TavernCharacterLevelCosts) {
            if (!place.Heroes.HasEmptySlot()) continue;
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

/// Who went aboard or ashore first is forgotten at the next login.
BXList<int32_t> Sorted(const Arsenal::Heroes& heroes) {
    BXList<int32_t> ids = heroes.Keys();
    std::ranges::sort(ids);
    return ids;
}

struct Wearing {
    base::Ref<CharacterDesc> Hero;
    base::Ref<EquipmentItemDesc> Item;
    CharacterSlotType Slot;
};
BXList<Wearing> ItemsToPutOn(const Place& place) {
    BXList<Wearing> ways;
    for (const auto& [id, item] : place.Items.Inventory())
        for (const auto& [hero, desc] : place.Heroes.Characters()) {
            if (!place.Balance.CanEquipItem(*item, desc->CharacterType())) continue;
            for (const auto slot : base::EnumValues<CharacterSlotType>())
                if (CanContainItem(slot, place.Balance.AllRecipes[item->BalanceID]->ItemType))
                    ways.Add({desc, item, slot});
        }
    return ways;
}

/// Some of its materials come back.
void TakeApart(Place& place, const base::Ref<EquipmentItemDesc>& item) {
    const auto recipe = place.Balance.AllRecipes[item->BalanceID];
    const auto materials = place.Balance.GetReturnedMaterialsFromEquipmentItem(
        *recipe, item->MainMaterial, place.Balance.GeneralSettings->ReturningMaterialsPercent);
    place.Session.DestroyItem(item->DBID);
    place.Junk.AddMaterials(materials);
}

// ---- Cards

struct CardUse {
    int32_t Card;
    base::Ref<CardDataForApply> Choice; ///< none for a card that gives goods
};

/// For each hero who may have it.
BXList<CardUse> CardsToUse(const Place& place) {
    BXList<CardUse> ways;
    for (const auto& [id, card] : place.Session.CardsController().PlayerCards()) {
        if (card.Type() == CardType::Material || card.Type() == CardType::SomeEquipment) {
            if (place.Items.HasAvailableSlot()) ways.Add({id, nullptr});
            continue;
        }
        for (const auto& [hero, desc] : place.Heroes.Characters()) {
            const auto choice = CreateDataForApplyByType(card.Type());
            if (auto* dice = dynamic_cast<RethrowDiceCardDataForApply*>(choice.Get())) {
                dice->CharacterID = hero;
                dice->Level = place.Heroes.GetCharacterLevelUpLevel(hero);
            } else if (auto* experience = dynamic_cast<FastExpirienceCardDataForApply*>(choice.Get()))
                experience->CharacterDBID = hero;
            else if (auto* valor = dynamic_cast<ValorCardDataForApply*>(choice.Get()))
                valor->CharacterID = hero;
            if (CardsHelper::GetApplyError(place.Session, choice.Get()) == ApplyCardError::NoError)
                ways.Add({id, choice});
        }
    }
    return ways;
}

// ---- Adverts

BXList<int32_t> AdvertsToWatch(const Place& place) {
    BXList<int32_t> places;
    const auto& streak = place.Session.AdsController->Desc().StreakAds;
    for (int32_t i = 0; i < streak.Count(); ++i)
        if (AdsController::ValidateAdToWatch(*streak[i]) == AdsController::WatchAdError::None) places.Add(i + 1);
    return places;
}
void WatchAdvert(Place& place, int32_t number) {
    AdsController& ads = *place.Session.AdsController;
    ads.WatchAdStreak(number);
    place.Session.AdvertisementViewed(0);
    ads.CollectAdStreakReward(number);
}

// ---- All that a player may do

const std::vector<Action>& Actions() {
    static const std::vector<Action> s_actions{
        Choice(
            "raise a building",
            [](const Place& place) {
                return ValuesOf(place.Owner.VillageBuildingsController->Buildings(),
                                [](const VillageBuilding& building) { return building.IsUpgradeAvailable(); });
            },
            [](Place&, const auto& building) { building->StartUpgrade(); }),
        Purchase(
            "raise it at once",
            [](const Place& place) {
                return ValuesOf(place.Owner.VillageBuildingsController->Buildings(), [&](const VillageBuilding& each) {
                    return each.IsUpgrading() && each.UpgradeProcess()->CanBeFinishedInstantly();
                });
            },
            [](Place&, const auto& building) { building->UpgradeProcess()->FinishInstantly(true); }),

        Purchase(
            "take on a smith",
            [](const Place& place) {
                Smithy::NotAllowedToBuySmithReason reason{};
                return OnlyIf(place.Owner.Smithy().IsBuySmithAllowed(reason));
            },
            [](Place& place, bool) { place.Owner.Smithy().BuySmith(); }),
        Purchase("forge an item", NewItems,
                 [](Place& place, const Forging& forging) {
                     place.Owner.Smithy().StartProductionProcess(forging.Recipe, GameTime(), 0);
                 }),
        Purchase("forge an item anew", BetterItems,
                 [](Place& place, const Forging& forging) {
                     place.Owner.Smithy().StartReforgingProcess(forging.Recipe, *forging.Old, GameTime(), 0);
                 }),
        Purchase(
            "finish an item at once",
            [](const Place& place) {
                return ValuesOf(place.Owner.Smithy().Processes(),
                                [](const SmithingProcess& process) { return process.CanBeFinishedInstantly(); });
            },
            [](Place&, const auto& process) { process->FinishInstantly(true); }),

        Purchase(
            "make a glyph",
            [](const Place& place) {
                const Shrine& shrine = place.Owner.Shrine();
                BXList<CharacterEffectType> glyphs;
                for (const auto& [activity, types] : place.Balance.GlyphTypes) {
                    Shrine::NotAllowedToStartRunespellReason reason{};
                    if (!shrine.IsProductionAllowed(activity, 1, reason)) continue;
                    for (const CharacterEffectType type : types)
                        if (place.Balance.IsGlyphAvailable(*place.Balance.GetGlyphType(type), shrine.Level()))
                            glyphs.Add(type);
                }
                return glyphs;
            },
            [](Place& place, CharacterEffectType glyph) { place.Owner.Shrine().Produce(glyph, 1); }),
        Choice(
            "enchant an item",
            [](const Place& place) {
                BXList<std::pair<int32_t, CharacterEffectType>> ways;
                for (const auto& [type, glyph] : place.Junk.Glyphs())
                    if (ToGlyphActivity(type) == GlyphActivity::Passive)
                        for (const auto& [id, item] : place.Items.Inventory()) ways.Add({id, type});
                return ways;
            },
            [](Place& place, const auto& way) { place.Host.Enchant(way.first, way.second); }),
        Choice(
            "put a glyph into the locket", [](const Place& place) { return place.Junk.GetGlyphsList(); },
            [](Place& place, const auto& glyph) {
                if (glyph->ActivityType() == GlyphActivity::Active && !place.Items.IsGlyphInLocket(*glyph))
                    place.Items.SetLocketGlyph(RandomUtils::GetRandomNumber(0, 3), glyph);
            }),

        Purchase(
            "buy a sack",
            [](const Place& place) {
                BXList<std::pair<CraftingResourceType, SackStoreType>> sacks;
                for (const auto kind : {CraftingResourceType::Material, CraftingResourceType::Rune})
                    for (const auto size : base::EnumValues<SackStoreType>())
                        if (place.Owner.Knorr().IsBuyResourcesSacksAllowed(kind, size)) sacks.Add({kind, size});
                return sacks;
            },
            [](Place& place, const auto& sack) { place.Owner.Knorr().BuyResourcesSacks(sack.first, sack.second); }),
        Choice(
            "open a sack",
            [](const Place& place) {
                return BXList{CraftingResourceType::Material, CraftingResourceType::Rune}.FindAll(
                    [&](auto kind) { return place.Owner.Knorr().IsUnpackResourcesSacksAllowed(kind, 1); });
            },
            [](Place& place, CraftingResourceType kind) { place.Host.UnpackSacks(kind, 1); }),
        Purchase(
            "buy a figurehead",
            [](const Place& place) {
                const Knorr& knorr = place.Owner.Knorr();
                return place.Balance.DrakkarHeads.FindAll([&](const auto& head) {
                    Knorr::NotAllowedToBuyHeadReason reason{};
                    return !knorr.IsHeadOwned(*head) && knorr.IsBuyDrakkarHeadAllowed(*head, reason);
                });
            },
            [](Place& place, const auto& head) { place.Owner.Knorr().BuyDrakkarHead(head, true); }),
        Choice(
            "change the figurehead", [](const Place& place) { return place.Owner.Knorr().OwnedHeads(); },
            [](Place& place, const auto& head) { place.Owner.Drakkar().SetCurrentHead(head); }),
        Purchase(
            "buy a ring",
            [](const Place& place) {
                BXList<VIPRingDesc> rings;
                for (const auto& [status, sold] : place.Balance.VIPRings)
                    for (const VIPRingDesc& ring : sold->VIPRings) {
                        Knorr::NotAllowedToBuyRingReason reason{};
                        if (!place.Owner.Knorr().IsRingOwned(ring) &&
                            place.Owner.Knorr().IsBuyRingAllowed(status, ring, reason))
                            rings.Add(ring);
                    }
                return rings;
            },
            [](Place& place, const VIPRingDesc& ring) { place.Owner.Knorr().BuyRing(ring); }),
        Choice(
            "wear a ring", [](const Place& place) { return place.Owner.Knorr().OwnedRings(); },
            [](Place& place, const VIPRingDesc& ring) { place.Owner.Knorr().SetCurrentRing(ring); }),

        Choice(
            "open a chest", [](const Place& place) { return place.Owner.Videzevud().AllChests().FindAll(CanOpen); },
            [](Place& place, const VidezevudChest& chest) { place.Owner.Videzevud().OpenChest(chest.Level); }),
        Purchase(
            "buy premium time",
            [](const Place& place) {
                BXList<PremiumAccountPurchaseDesc> offers;
                for (const auto& [id, offer] : place.Balance.GeneralSettings->PremiumAccountPurchases)
                    if (place.Owner.HasResourceCount(ResourceType::Premium, offer.Cost)) offers.Add(offer);
                return offers;
            },
            [](Place& place, const auto& offer) { place.Owner.Videzevud().PurchasePremiumAccountTime(offer, true); }),
        Purchase(
            "change gold into silver",
            [](const Place& place) {
                return BXList<int32_t>{100, 1000, 10'000}.FindAll([&](int32_t silver) {
                    return place.Owner.Gold() >=
                           place.Balance.GetConvertedSourceResourceCount(ResourceConversionPair::SilverForGold, silver);
                });
            },
            [](Place& place, int32_t silver) {
                place.Owner.ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, "", silver);
            }),

        Purchase("hire a hero", HeroesToHire,
                 [](Place& place, const StoreCharacterInfo& hero) { place.Host.Hire(hero); }),
        Choice(
            "send a hero away",
            [](const Place& place) {
                return place.Heroes.HasEmptySlot() || place.Heroes.DrakkarCharactersCount() < 4
                           ? BXList<int32_t>()
                           : place.Heroes.Characters().Keys();
            },
            [](Place& place, int32_t hero) { place.Session.RemoveCharacter(hero); }),
        Purchase(
            "make room for a hero",
            [](const Place& place) {
                const ResourceType currency = place.Balance.GeneralSettings->AdditionalCharacterSlotResourceType;
                const int32_t drakkar = place.Owner.AdditionalDrakkarCharacterSlotCount;
                const int32_t raid = place.Owner.AdditionalRaidCharacterSlotCount;
                const GeneralSettingsDesc& settings = *place.Balance.GeneralSettings;
                BXList<bool> ways;
                if (drakkar < settings.MaxAdditionalDrakkarSlotCount &&
                    place.Owner.HasResourceCount(currency, place.Balance.GetNextAdditionalDrakkarSlotCost(drakkar)))
                    ways.Add(true);
                if (raid < settings.MaxAdditionalRaidCharacterSlotCount && place.Owner.IsRaidAvalible() &&
                    place.Owner.HasResourceCount(currency, place.Balance.GetNextAdditionalRaidCharacterSlotCost(raid)))
                    ways.Add(false);
                return ways;
            },
            [](Place& place, bool onDrakkar) { place.Owner.BuyAdditionalCharacterSlot(onDrakkar); }),
        Choice(
            "throw dice",
            [](const Place& place) {
                return ValuesOf(place.Heroes.Characters(),
                                [](const CharacterDesc& hero) { return hero.CanIncreaseParamsCount > 0; });
            },
            [](Place& place, const auto& hero) { place.Host.ThrowDice(hero->DBID); }),
        Choice(
            "send a hero ashore",
            [](const Place& place) {
                return place.Heroes.RaidCharactersCount() < place.Heroes.RaidCharacterSlotsCount() &&
                               place.Heroes.DrakkarCharactersCount() > 3
                           ? Sorted(place.Heroes.DrakkarCharacters())
                           : BXList<int32_t>();
            },
            [](Place& place, int32_t hero) { place.Session.MoveCharacters({}, {hero}); }),
        Choice(
            "take a hero aboard",
            [](const Place& place) {
                return place.Heroes.DrakkarIsFull() ? BXList<int32_t>() : Sorted(place.Heroes.RaidCharacters());
            },
            [](Place& place, int32_t hero) { place.Session.MoveCharacters({hero}, {}); }),

        Choice(
            "choose a raid",
            [](const Place& place) {
                return place.Session.RaidController->ProgressDesc.RaidProgressDescs.ConvertAll(
                    [](const RaidProgressDesc& raid) { return raid.DescID; });
            },
            [](Place& place, int32_t raid) { place.Session.SetCurrentRaidProgress(raid); }),

        Choice("put an item on", ItemsToPutOn,
               [](Place& place, const Wearing& way) { place.Items.EquipItem(*way.Hero, *way.Item, way.Slot, true); }),
        Choice(
            "take an item apart",
            [](const Place& place) {
                return place.Items.Inventory().size() < 10 ? BXList<base::Ref<EquipmentItemDesc>>()
                                                           : place.Items.Inventory().Values();
            },
            TakeApart),

        Purchase(
            "buy a card",
            [](const Place& place) {
                const CardsControllerBase& cards = place.Session.CardsController();
                BXList<std::pair<int32_t, CardCostType>> ways;
                for (const auto& [id, card] : cards.StoreCards())
                    for (const auto currency : {CardCostType::Premium, CardCostType::Silver})
                        if (!card->IsEmpty() && cards.IsBuyCardAllowed(id, currency) == CardBoughtResultType::Allowed)
                            ways.Add({id, currency});
                return ways;
            },
            [](Place& place, const auto& way) { place.Host.BuyCard(way.first, way.second); }),
        Choice("use a card", CardsToUse,
               [](Place& place, const CardUse& use) { place.Host.UseCard(use.Card, use.Choice.Get()); }),
        Choice("watch an advert", AdvertsToWatch, WatchAdvert),
        Choice(
            "watch an advert for a building",
            [](const Place& place) {
                if (place.Session.AdsController->ValidateSpeedUp() != AdsController::SpeedUpError::None)
                    return BXList<base::Ref<VillageBuilding>>();
                return ValuesOf(place.Owner.VillageBuildingsController->Buildings(),
                                [](const VillageBuilding& building) { return building.IsUpgrading(); });
            },
            [](Place& place, const auto& building) {
                place.Session.AdsController->ApplyUpgradeSpeedUp(building->BuildingType());
            }),
        Choice(
            "watch an advert for a smith",
            [](const Place& place) {
                const bool isAllowed =
                    place.Session.AdsController->ValidateSpeedUp() == AdsController::SpeedUpError::None;
                return isAllowed ? place.Owner.Smithy().Processes().Keys() : BXList<int32_t>();
            },
            [](Place& place, int32_t process) {
                place.Session.AdsController->ApplyProcessSpeedUp(VillageBuildingType::Smithy, process);
            }),
        Choice(
            "look at an offer",
            [](const Place& place) {
                return place.Owner.PersonalOffersController->CurrentOffers().FindAll(
                    [](const auto& offer) { return !offer->IsViewedByPlayer; });
            },
            [](Place& place, const auto& offer) {
                place.Owner.PersonalOffersController->SetPersonalOfferViewed(offer->OfferType);
            }),
        Choice(
            "exchange goods",
            [](const Place& place) {
                return KindsThat<CraftingCurrencyType>(
                    [&](CraftingCurrencyType type) { return place.Session.GetCraftingCurrency(type) >= 100; });
            },
            [](Place& place, CraftingCurrencyType from) {
                const auto kinds = base::EnumValues<CraftingCurrencyType>();
                place.Session.Exchange(20, from, RandomUtils::GetRandomElement(kinds)); // or it is refused
            }),
        Purchase(
            "buy an emote",
            [](const Place& place) {
                const SmileyControllerBase& emotes = *place.Session.SmileyController;
                return emotes.BuyableSmileys.FindAll(
                    [&](SmileyType emote) { return emotes.CanBuy(emote) == SmileyPurchaseError::NoError; });
            },
            [](Place& place, SmileyType emote) {
                place.Owner.ChangeResourceCount(ResourceType::Premium, -SmileyControllerBase::SmileyPrice(),
                                                ResourceChangeReason::BuySmiley);
                place.Session.SmileyController->Add(emote);
            }),

        Purchase(
            "take another name",
            [](const Place& place) {
                const GeneralSettingsDesc& settings = *place.Balance.GeneralSettings;
                return OnlyIf(
                    place.Owner.HasResourceCount(settings.RenameAccountCostResourceType, settings.RenameAccountCost));
            },
            [](Place& place, bool) {
                const GeneralSettingsDesc& settings = *place.Balance.GeneralSettings;
                place.Session.ChangeName(place.Session.PlayerName() == "Gudrun" ? "Ragna" : "Gudrun",
                                         settings.RenameAccountCostResourceType, settings.RenameAccountCost, false);
            }),

        Choice(
            "take a reward",
            [](const Place& place) {
                BXList<int32_t> done;
                std::string error;
                const TaskController& tasks = *place.Session.TaskController;
                for (const auto* all : {&tasks.GeneralTasks(), &tasks.NotificationTask(), &tasks.DailyTasks()})
                    for (const auto& [id, task] : *all)
                        if (tasks.CanTakeTaskReward(id, error)) done.Add(id);
                return done;
            },
            [](Place& place, int32_t task) { place.Session.TakeTaskReward(task); }),
        Choice(
            "exchange a task",
            [](const Place& place) {
                return place.Session.TaskController->DailyTasks().Keys().FindAll(
                    [&](int32_t task) { return place.Session.TaskController->CanChangeDailyTask(task); });
            },
            [](Place& place, int32_t task) { place.Host.ExchangeDailyTask(task); }),
        Choice(
            "join a challenge",
            [](const Place& place) {
                const ChallengeController& challenges = *place.Session.ChallengeController;
                return challenges.Challenges().Keys().FindAll(
                    [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; });
            },
            [](Place& place, int32_t challenge) { place.Host.JoinChallenge(challenge); }),
    };
    return s_actions;
}

}

void RandomPlayer::Act() {
    Place place{m_village, m_host};
    const auto& actions = Actions();
    if (m_deeds.empty())
        for (const Action& action : actions) m_deeds.Add(action.Name, 0);
    const bool isSaving = GameTime().DayOfYear() % 3 != 0;
    for (size_t tries = 0; tries < 10 * actions.size(); ++tries) {
        const Action& action = RandomUtils::GetRandomElement(actions);
        if ((action.IsSpending && isSaving) || !action.Try(place)) continue;
        m_deeds[action.Name]++;
        return;
    }
}
