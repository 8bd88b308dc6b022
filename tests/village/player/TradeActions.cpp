/*
 * Lists what a simulated player can buy, open, wear, use or exchange right now, and sends the
 * chosen option to the Host. Most listing functions go through the candidates and keep those that
 * a controller permits, so options are as fresh as the moment of listing. Options that need more
 * than one value travel in small structs, and cards also carry the prepared data for the hero they
 * are meant for. In the table at the end, rows that cost money have a third entry,
 * IsSkippedWhileSavingMoney.
 */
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
    // Kind and size together form one option, because the trader permits or refuses each
    // combination separately.
    CraftingResourceType Type;
    SackStoreType Size;
};
// With auto, the braces make a std::initializer_list, which the loop below can walk and from which
// SacksToOpen can build a BXList.
constexpr auto SackTypes = {CraftingResourceType::Material, CraftingResourceType::Rune};
BXList<Sack> SacksForSale(const ActionContext& context) {
    BXList<Sack> sacks;
    for (const auto kind : SackTypes)
        for (const auto size : base::EnumValues<SackStoreType>())
            if (context.Owner.Knorr().IsBuyResourcesSacksAllowed(kind, size)) sacks.Add({kind, size});
    return sacks;
}
void BuySack(ActionContext& context, const Sack& sack) { context.Host.BuySack(sack.Type, sack.Size); }

BXList<CraftingResourceType> SacksToOpen(const ActionContext& context) {
    // The check asks about one sack, the same number that OpenSack unpacks; the two must change
    // together.
    return BXList(SackTypes).FindAll(
        [&](auto kind) { return context.Owner.Knorr().IsUnpackResourcesSacksAllowed(kind, 1); });
}
void OpenSack(ActionContext& context, CraftingResourceType type) { context.Host.UnpackSacks(type, 1); }

// ---- Figureheads and rings

using Head = BalanceRecord<DrakkarHeadBalanceDesc>;
BXList<Head> HeadsForSale(const ActionContext& context) {
    const Knorr& knorr = context.Owner.Knorr();
    return context.Balance.DrakkarHeads.FindAll([&](const Head& head) { return knorr.CanBuy(*head); });
}
void BuyHead(ActionContext& context, const Head& head) { context.Host.BuyHead(head); }
// The list isn't filtered for the figurehead in use, so the player may choose the same one again.
BXList<Head> OwnedHeads(const ActionContext& context) { return context.Owner.Knorr().OwnedHeads(); }
void SetHead(ActionContext& context, const Head& head) { context.Host.SetHead(head); }

BXList<VIPRingDesc> RingsForSale(const ActionContext& context) {
    const Knorr& knorr = context.Owner.Knorr();
    BXList<VIPRingDesc> rings;
    // The status is needed only to ask CanBuy; the option is the ring alone, because BuyRing takes
    // nothing else.
    for (const auto& [status, offers] : context.Balance.VIPRings)
        for (const VIPRingDesc& ring : offers->VIPRings)
            if (knorr.CanBuy(status, ring)) rings.Add(ring);
    return rings;
}
void BuyRing(ActionContext& context, const VIPRingDesc& ring) { context.Host.BuyRing(ring); }
BXList<VIPRingDesc> OwnedRings(const ActionContext& context) { return context.Owner.Knorr().OwnedRings(); }
void EquipRing(ActionContext& context, const VIPRingDesc& ring) { context.Host.EquipRing(ring); }

// ---- Cards

struct SoldCard {
    // This is the key in StoreCards. In TestHost, the bought card gets a new ID.
    int32_t ID;
    CardCostType Currency;
};
BXList<SoldCard> CardsForSale(const ActionContext& context) {
    const CardsControllerBase& cards = context.Session.CardsController();
    BXList<SoldCard> options;
    // A card appears once for each currency that can pay for it, so four cards give up to eight
    // options.
    for (const auto& [id, card] : cards.StoreCards())
        for (const auto currency : {CardCostType::Premium, CardCostType::Silver})
            if (cards.CanBuyCard(id, currency)) options.Add({id, currency});
    return options;
}
void BuyCard(ActionContext& context, const SoldCard& card) { context.Host.BuyCard(card.ID, card.Currency); }

struct CardUse {
    // A card can occur in many options, one for each hero it may be used on.
    int32_t Card;
    base::Ref<CardDataForApply> Choice; ///< null for a card that gives goods
};
// The card's type decides which class the data has, and the casts find it out in order to enter
// the hero in the right field. A null pointer fails all three casts and is returned as it is.
base::Ref<CardDataForApply> MakeCardChoice(CardType type, int32_t hero, const Arsenal& heroes) {
    const auto choice = CreateDataForApplyByType(type);
    if (auto* dice = dynamic_cast<RethrowDiceCardDataForApply*>(choice.Get())) {
        dice->CharacterID = hero;
        // Only dice need a level as well, which is looked up for this very hero.
        dice->Level = heroes.GetCharacterLevelUpLevel(hero);
    } else if (auto* experience = dynamic_cast<FastExpirienceCardDataForApply*>(choice.Get()))
        experience->CharacterDBID = hero;
    else if (auto* valor = dynamic_cast<ValorCardDataForApply*>(choice.Get()))
        valor->CharacterID = hero;
    return choice;
}
BXList<CardUse> CardsToUse(const ActionContext& context) {
    BXList<CardUse> options;
    for (const auto& [id, card] : context.Session.CardsController().PlayerCards()) {
        // The check sees the same choice that UseCard passes on later. The option holds it in a
        // Ref, which keeps the object alive until then.
        const auto addIfAllowed = [&](const base::Ref<CardDataForApply>& choice) {
            if (CardsHelper::GetApplyError(context.Session, card.Type(), choice.Get()) == ApplyCardError::NoError)
                options.Add({id, choice});
        };
        // These two types go to no hero, so they are tried once with null. Any other card is tried
        // on each hero: two such cards and five heroes give up to ten options.
        if (card.Type() == CardType::Material || card.Type() == CardType::SomeEquipment)
            addIfAllowed(nullptr);
        else
            for (const int32_t hero : context.Heroes.Characters().Keys())
                addIfAllowed(MakeCardChoice(card.Type(), hero, context.Heroes));
    }
    return options;
}
void UseCard(ActionContext& context, const CardUse& use) { context.Host.UseCard(use.Card, use.Choice.Get()); }

// ---- Personal offers

using Offer = base::Ref<PersonalOfferProgressDesc>;
BXList<Offer> NewOffers(const ActionContext& context) {
    // Offers that the player has already viewed are left out.
    return context.Owner.PersonalOffersController->CurrentOffers().FindAll(
        [](const Offer& offer) { return !offer->IsViewedByPlayer; });
}
void MarkOfferSeen(ActionContext& context, const Offer& offer) { context.Host.MarkOfferSeen(offer->OfferType); }

// ---- Exchange

BXList<int32_t> SilverAmountsToBuy(const ActionContext& context) {
    // Each amount is checked by itself: if only 10'000 is refused, 100 and 1000 remain.
    return BXList<int32_t>{100, 1000, 10'000}.FindAll([&](int32_t silver) {
        return context.Owner.ResourceConverter->CanConvert(ResourceConversionPair::SilverForGold, silver);
    });
}
void ExchangeGold(ActionContext& context, int32_t silver) { context.Host.ExchangeGold(silver); }

/// Only goods that the player has plenty of.
BXList<CraftingCurrencyType> GoodsToExchange(const ActionContext& context) {
    // The limit of 100 lies well above the 20 units that ExchangeGoods asks for in one go.
    return FindEnumValues<CraftingCurrencyType>(
        [&](CraftingCurrencyType type) { return context.Session.GetCraftingCurrency(type) >= 100; });
}
/// Chooses the other goods at random. If the exchange isn't possible, nothing changes.
void ExchangeGoods(ActionContext& context, CraftingCurrencyType from) {
    // The draw covers every type, including the one given away.
    const auto kinds = base::EnumValues<CraftingCurrencyType>();
    context.Host.Exchange(20, from, BX::Core::RandomUtils::GetRandomElement(kinds));
}

// ---- Premium time, emotes, another name

BXList<PremiumAccountPurchaseDesc> PremiumTimeForSale(const ActionContext& context) {
    return context.Settings.PremiumAccountPurchases.Values().FindAll(
        [&](const PremiumAccountPurchaseDesc& offer) { return context.Owner.Videzevud().CanBuyPremiumTime(offer); });
}
void BuyPremiumTime(ActionContext& context, const PremiumAccountPurchaseDesc& offer) {
    context.Host.BuyPremiumTime(offer);
}

BXList<SmileyType> EmotesForSale(const ActionContext& context) {
    const SmileyControllerBase& emotes = *context.Session.SmileyController;
    // CanBuy returns an error code, so NoError is the answer that keeps an emote in the list.
    return emotes.BuyableSmileys.FindAll(
        [&](SmileyType emote) { return emotes.CanBuy(emote) == SmileyPurchaseError::NoError; });
}
void BuyEmote(ActionContext& context, SmileyType emote) { context.Host.BuyEmote(emote); }

BXList<SingleOption> NameOptions(const ActionContext& context) {
    return SingleOptionIf(context.Session.CanPayForRename());
}
void ChooseName(ActionContext& context, SingleOption) {
    // Alternates between two names, so the new one always differs from the current one: Gudrun
    // becomes Ragna, and anyone else becomes Gudrun.
    context.Host.ChooseName(context.Session.PlayerName() == "Gudrun" ? "Ragna" : "Gudrun");
}

// Rows that merely use what the player already has, such as opening a sack or wearing a ring, have
// no third entry.
constexpr PlayerAction TradeActionTable[] = {
    {"buy a sack", Try<SacksForSale, BuySack>, IsSkippedWhileSavingMoney},
    {"open a sack", Try<SacksToOpen, OpenSack>},
    {"buy a figurehead", Try<HeadsForSale, BuyHead>, IsSkippedWhileSavingMoney},
    {"change the figurehead", Try<OwnedHeads, SetHead>},
    {"buy a ring", Try<RingsForSale, BuyRing>, IsSkippedWhileSavingMoney},
    {"wear a ring", Try<OwnedRings, EquipRing>},
    {"buy a card", Try<CardsForSale, BuyCard>, IsSkippedWhileSavingMoney},
    {"use a card", Try<CardsToUse, UseCard>},
    {"look at an offer", Try<NewOffers, MarkOfferSeen>},
    {"change gold into silver", Try<SilverAmountsToBuy, ExchangeGold>, IsSkippedWhileSavingMoney},
    {"exchange goods", Try<GoodsToExchange, ExchangeGoods>},
    {"buy premium time", Try<PremiumTimeForSale, BuyPremiumTime>, IsSkippedWhileSavingMoney},
    {"buy an emote", Try<EmotesForSale, BuyEmote>, IsSkippedWhileSavingMoney},
    {"take another name", Try<NameOptions, ChooseName>, IsSkippedWhileSavingMoney},
};

}

// The span points into the static table and can be kept for as long as the program runs.
std::span<const PlayerAction> TradeActions() { return TradeActionTable; }
