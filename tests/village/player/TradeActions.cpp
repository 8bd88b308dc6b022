#include "village/buildings/Knorr.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/Videzevud.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/player/PlayerActions.h"
#include "village/session/SmileyControllerBase.h"
#include "village/trade/PersonalOffersController.h"

// Actions at the trader's, and purchases for gold.

namespace {

// ---- Sacks

struct Sack {
    CraftingResourceType Type;
    SackStoreType Size;
};
constexpr auto SackTypes = {CraftingResourceType::Material, CraftingResourceType::Rune};
BXList<Sack> SacksForSale(const ActionContext& place) {
    BXList<Sack> sacks;
    for (const auto kind : SackTypes)
        for (const auto size : base::EnumValues<SackStoreType>())
            if (place.Owner.Knorr().IsBuyResourcesSacksAllowed(kind, size)) sacks.Add({kind, size});
    return sacks;
}
void BuySack(ActionContext& place, const Sack& sack) { place.Host.BuySack(sack.Type, sack.Size); }

BXList<CraftingResourceType> SacksToOpen(const ActionContext& place) {
    return BXList(SackTypes).FindAll(
        [&](auto kind) { return place.Owner.Knorr().IsUnpackResourcesSacksAllowed(kind, 1); });
}
void OpenSack(ActionContext& place, CraftingResourceType type) { place.Host.UnpackSacks(type, 1); }

// ---- Figureheads and rings

using Head = BalanceRecord<DrakkarHeadBalanceDesc>;
BXList<Head> HeadsForSale(const ActionContext& place) {
    const Knorr& knorr = place.Owner.Knorr();
    return place.Balance.DrakkarHeads.FindAll([&](const Head& head) { return knorr.CanBuy(*head); });
}
void BuyHead(ActionContext& place, const Head& head) { place.Host.BuyHead(head); }
BXList<Head> Heads(const ActionContext& place) { return place.Owner.Knorr().OwnedHeads(); }
void SetHead(ActionContext& place, const Head& head) { place.Host.SetHead(head); }

BXList<VIPRingDesc> RingsForSale(const ActionContext& place) {
    const Knorr& knorr = place.Owner.Knorr();
    BXList<VIPRingDesc> rings;
    for (const auto& [status, sold] : place.Balance.VIPRings)
        for (const VIPRingDesc& ring : sold->VIPRings)
            if (knorr.CanBuy(status, ring)) rings.Add(ring);
    return rings;
}
void BuyRing(ActionContext& place, const VIPRingDesc& ring) { place.Host.BuyRing(ring); }
BXList<VIPRingDesc> Rings(const ActionContext& place) { return place.Owner.Knorr().OwnedRings(); }
void EquipRing(ActionContext& place, const VIPRingDesc& ring) { place.Host.EquipRing(ring); }

// ---- Cards

struct SoldCard {
    int32_t ID;
    CardCostType Currency;
};
BXList<SoldCard> CardsForSale(const ActionContext& place) {
    const CardsControllerBase& cards = place.Session.CardsController();
    BXList<SoldCard> options;
    for (const auto& [id, card] : cards.StoreCards())
        for (const auto currency : {CardCostType::Premium, CardCostType::Silver})
            if (cards.CanBuyCard(id, currency)) options.Add({id, currency});
    return options;
}
void BuyCard(ActionContext& place, const SoldCard& card) { place.Host.BuyCard(card.ID, card.Currency); }

struct CardUse {
    int32_t Card;
    base::Ref<CardDataForApply> Choice; ///< null for a card that gives goods
};
base::Ref<CardDataForApply> MakeCardChoice(CardType type, int32_t hero, const Arsenal& heroes) {
    const auto choice = CreateDataForApplyByType(type);
    if (auto* dice = dynamic_cast<RethrowDiceCardDataForApply*>(choice.Get())) {
        dice->CharacterID = hero;
        dice->Level = heroes.GetCharacterLevelUpLevel(hero);
    } else if (auto* experience = dynamic_cast<FastExpirienceCardDataForApply*>(choice.Get()))
        experience->CharacterDBID = hero;
    else if (auto* valor = dynamic_cast<ValorCardDataForApply*>(choice.Get()))
        valor->CharacterID = hero;
    return choice;
}
BXList<CardUse> CardsToUse(const ActionContext& place) {
    BXList<CardUse> options;
    for (const auto& [id, card] : place.Session.CardsController().PlayerCards()) {
        const auto addIfAllowed = [&](const base::Ref<CardDataForApply>& choice) {
            if (CardsHelper::GetApplyError(place.Session, card.Type(), choice.Get()) == ApplyCardError::NoError)
                options.Add({id, choice});
        };
        if (card.Type() == CardType::Material || card.Type() == CardType::SomeEquipment)
            addIfAllowed(nullptr);
        else
            for (const int32_t hero : place.Heroes.Characters().Keys())
                addIfAllowed(MakeCardChoice(card.Type(), hero, place.Heroes));
    }
    return options;
}
void UseCard(ActionContext& place, const CardUse& use) { place.Host.UseCard(use.Card, use.Choice.Get()); }

// ---- Personal offers

using Offer = base::Ref<PersonalOfferProgressDesc>;
BXList<Offer> NewOffers(const ActionContext& place) {
    return place.Owner.PersonalOffersController->CurrentOffers().FindAll(
        [](const Offer& offer) { return !offer->IsViewedByPlayer; });
}
void MarkOfferSeen(ActionContext& place, const Offer& offer) { place.Host.MarkOfferSeen(offer->OfferType); }

// ---- Exchange

BXList<int32_t> SilverForGold(const ActionContext& place) {
    return BXList<int32_t>{100, 1000, 10'000}.FindAll([&](int32_t silver) {
        return place.Owner.ResourceConverter->CanConvert(ResourceConversionPair::SilverForGold, silver);
    });
}
void ExchangeGold(ActionContext& place, int32_t silver) { place.Host.ExchangeGold(silver); }

BXList<CraftingCurrencyType> GoodsToExchange(const ActionContext& place) {
    return FindEnumValues<CraftingCurrencyType>(
        [&](CraftingCurrencyType type) { return place.Session.GetCraftingCurrency(type) >= 100; });
}
void ExchangeGoods(ActionContext& place, CraftingCurrencyType from) {
    const auto kinds = base::EnumValues<CraftingCurrencyType>();
    place.Host.Exchange(20, from, BX::Core::RandomUtils::GetRandomElement(kinds));
}

// ---- Premium time, emotes, another name

BXList<PremiumAccountPurchaseDesc> PremiumTimeForSale(const ActionContext& place) {
    return place.Settings.PremiumAccountPurchases.Values().FindAll(
        [&](const PremiumAccountPurchaseDesc& offer) { return place.Owner.Videzevud().CanBuyPremiumTime(offer); });
}
void BuyPremiumTime(ActionContext& place, const PremiumAccountPurchaseDesc& offer) { place.Host.BuyPremiumTime(offer); }

BXList<SmileyType> EmotesForSale(const ActionContext& place) {
    const SmileyControllerBase& emotes = *place.Session.SmileyController;
    return emotes.BuyableSmileys.FindAll(
        [&](SmileyType emote) { return emotes.CanBuy(emote) == SmileyPurchaseError::NoError; });
}
void BuyEmote(ActionContext& place, SmileyType emote) { place.Host.BuyEmote(emote); }

BXList<SingleOption> NameOptions(const ActionContext& place) { return SingleOptionIf(place.Session.CanPayForRename()); }
void ChooseName(ActionContext& place, SingleOption) {
    place.Host.ChooseName(place.Session.PlayerName() == "Gudrun" ? "Ragna" : "Gudrun");
}

constexpr PlayerAction TradeActionTable[] = {
    {"buy a sack", Try<SacksForSale, BuySack>, SpendsMoney},
    {"open a sack", Try<SacksToOpen, OpenSack>},
    {"buy a figurehead", Try<HeadsForSale, BuyHead>, SpendsMoney},
    {"change the figurehead", Try<Heads, SetHead>},
    {"buy a ring", Try<RingsForSale, BuyRing>, SpendsMoney},
    {"wear a ring", Try<Rings, EquipRing>},
    {"buy a card", Try<CardsForSale, BuyCard>, SpendsMoney},
    {"use a card", Try<CardsToUse, UseCard>},
    {"look at an offer", Try<NewOffers, MarkOfferSeen>},
    {"change gold into silver", Try<SilverForGold, ExchangeGold>, SpendsMoney},
    {"exchange goods", Try<GoodsToExchange, ExchangeGoods>},
    {"buy premium time", Try<PremiumTimeForSale, BuyPremiumTime>, SpendsMoney},
    {"buy an emote", Try<EmotesForSale, BuyEmote>, SpendsMoney},
    {"take another name", Try<NameOptions, ChooseName>, SpendsMoney},
};

}

std::span<const PlayerAction> TradeActions() { return TradeActionTable; }
