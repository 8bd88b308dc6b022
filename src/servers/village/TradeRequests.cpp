/*
 * Carries out what players ask for in the shop, with their cards and emotes, and with adverts.
 * Handlers that spend or grant something first check the request against the host's own state,
 * then change the village through its controllers, and send an answer if the client needs the
 * result. They rely on Require not returning when its condition is false, since pointers are
 * dereferenced right after it. The handlers are reachable through the table at the end, while the
 * helpers between them, such as HeadOf or RequireToWatch, only serve other functions here.
 */
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/items/InventoryEquip.h"
#include "village/session/SmileyControllerBase.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

// The trader, emotes, adverts and offers.

namespace GameServers {
namespace {

// ---- Cards

void BuyCard(const VillageRequest& context, const CmdBuyCardDesc& request) {
    CardsControllerBase& cards = context.Village.CardsController();
    const base::Ref<VillageStoreCard> sold = cards.StoreCards()[request.StoreCardID];
    context.Require(!sold->IsEmpty(), "the card is sold out"); // a lack of money is reported in the answer instead
    const CardBoughtResultType result = cards.IsBuyCardAllowed(request.StoreCardID, request.CostMode);
    // Stays a default card if the purchase isn't allowed. The answer is sent in both cases, and
    // its result tells them apart.
    CardDesc card;
    if (result == CardBoughtResultType::Allowed) {
        // The host creates the card, so the client learns its ID from the answer.
        card = CardsHelper::CreateCard(context.Village.NewId(), sold->SettingsID(), sold->Quality());
        cards.BuyCard(request.StoreCardID, card, request.CostMode);
    }
    context.Answer<CmdBuyCardAnswerDesc>([&](auto& answer) {
        answer.Answer = result;
        answer.StoreCardID = request.StoreCardID;
        answer.CostMode = request.CostMode;
        answer.CardDesc = card;
    });
}

void UseCard(const VillageRequest& context, const CmdApplyCardDesc& request) {
    CardsControllerBase& cards = context.Village.CardsController();
    // A copy, so the code below doesn't depend on what ApplyCard does with the player's own card.
    const CardDesc card = cards.GetPlayerCardByID(request.CardID);
    const CardDataForApply* choice = request.DataForApply.Get();
    // The request names a type of its own, which the answer repeats. It has to match the card that
    // the player really has, because the error check and the bonus go by that card.
    context.Require(card.Type() == request.CardType(), "the card has another type");
    // An error here doesn't end the request: it goes into the answer, and the bonus stays null.
    const ApplyCardError error = CardsHelper::GetApplyError(context.Village, card.Type(), choice);
    base::Ref<CardBonusData> bonus;
    if (error == ApplyCardError::NoError) {
        bonus = CardsHelper::GenerateBonus(card);
        // Dice are thrown before ApplyCard, so that the applied bonus and the one in the answer
        // show the same throw. The reference cast relies on GetApplyError having accepted the
        // choice for this type of card: it throws std::bad_cast for a choice of another class.
        if (auto* dice = dynamic_cast<RethrowDiceCardBonusData*>(bonus.Get()))
            CardsHelper::ThrowDice(*dice, dynamic_cast<const RethrowDiceCardDataForApply&>(*choice).ThrowMode);
        cards.ApplyCard(card, bonus.Get(), choice);
    }
    context.Answer<CmdApplyCardAnswerDesc>([&](auto& answer) {
        answer.CardID = request.CardID;
        answer.SetCardType(request.CardType());
        answer.Error = error;
        answer.BonusData = bonus;
        answer.DataForApply = request.DataForApply;
    });
}

void RefreshCards(const VillageRequest& context, const CmdRefreshKnorrCardsDesc&) {
    CardsControllerBase& cards = context.Village.CardsController();
    // Type and cost are read once, before anything changes. The check, the payment and the answer
    // must all use the same price, and the higher refresh count may lead to another one.
    const ResourceType type = cards.RefreshResourceType();
    const int32_t cost = cards.RefreshCost();
    context.Require(cards.CanRefresh(type, cost) == RefreshKnorrAssortmentError::NoError, "not enough silver");
    // RefreshGlyphs instead of RefreshCards, as in the client.
    context.Owner.ChangeResourceCount(type, -cost, ResourceChangeReason::RefreshGlyphs);
    // The current refresh time is passed back unchanged, so a paid refresh doesn't postpone the
    // next regular one. Only the count goes up, for example from 2 to 3.
    cards.UpdateStoreCards(NewStoreCards(), cards.NextRefreshTime(), cards.PaidRefreshCount() + 1);
    // The answer below only holds the price, so the new cards are sent separately.
    context.Village.SendStoreCards();
    context.Answer<CmdRefreshKnorrCardsAnswerDesc>([&](auto& answer) {
        answer.UsedResourceType = type;
        answer.UsedResourceCount = cost;
    });
}

// ---- Equipment

void GetEquipment(const VillageRequest& context, const CmdGetKnorrEquipmentDesc&) {
    context.Answer<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
        // The section is worked out from the stored description for each request. Refreshing and
        // buying use the same function, so the player pays the price that was shown as long as the
        // description hasn't changed.
        answer.StoreSectionDesc = EquipmentForSale(context.Village.Equipment->m_desc);
        answer.NextRefreshTime = context.Village.CardsController().NextRefreshTime(); // the same for equipment
    });
}

/// Keeps a gift that the player hasn't claimed yet: it can't be exchanged for a better one.
void RefreshEquipment(const VillageRequest& context, const CmdRefreshKnorrEquipmentDesc&) {
    // A reference: the assignment further down replaces the store's own description.
    KnorrEquipmentDesc& equipment = context.Village.Equipment->m_desc;
    // Taken before any change, because it holds the price of this refresh. The check, the payment
    // and the answer all use it.
    const auto previousSection = EquipmentForSale(equipment);
    context.Require(
        context.Village.Equipment->CanRefresh(previousSection.RefreshResourceType, previousSection.RefreshCost) ==
            RefreshKnorrAssortmentError::NoError,
        "not enough silver");
    context.Owner.ChangeResourceCount(previousSection.RefreshResourceType, -previousSection.RefreshCost,
                                      ResourceChangeReason::RefreshEquipment);
    // Raised before NewEquipment, which receives the old description and therefore sees the new
    // count.
    ++equipment.PaidRefreshCount;
    // A gift is a slot with a discount of 100 percent. The gifts have to be collected here,
    // because the next statement replaces the assortment that contains them.
    const auto gifts =
        equipment.Assortment.FindAll([](const auto& slot) { return slot.DiscountPercent == 100 && !slot.Bought; });
    equipment = NewEquipment(context.Village, equipment);
    for (const auto& gift : gifts) {
        // The gift pushes out the new offer with the same slot index, so that no index occurs
        // twice. Each gift goes to the front: gifts from slots 1 and 4 end up in the order 4, 1,
        // followed by the new offers.
        equipment.Assortment.RemoveAll([&](const auto& slot) { return slot.SlotIndex == gift.SlotIndex; });
        equipment.Assortment.Insert(0, gift);
    }
    context.Answer<CmdRefreshKnorrEquipmentAnswerDesc>([&](auto& answer) {
        // Worked out again from the new assortment, while the price below is still the one from
        // before the refresh.
        answer.StoreSectionDesc = EquipmentForSale(equipment);
        answer.UsedResourceType = previousSection.RefreshResourceType;
        answer.UsedResourceCount = previousSection.RefreshCost;
    });
}

void BuyEquipment(const VillageRequest& context, const CmdBuyEquipmentDesc& request) {
    HostEquipment& store = *context.Village.Equipment;
    // Used twice: to find the offer in the section with its price, and later to find the stored
    // entry behind it. The request only supplies the ID, so the price is the host's.
    const auto matches = [&](const auto& candidate) { return candidate.ID == request.ID; };
    const auto section = EquipmentForSale(store.m_desc);
    const auto* offer = section.Assortment.Find(matches);
    context.Require(offer, "not for sale");
    const BuyFromKnorrError error = store.CanBuy(*offer);
    context.Require(error == BuyFromKnorrError::NoError, base::EnumText(error));
    context.Owner.ChangeResourceCount(offer->ResourceType, -offer->DiscountPrice, ResourceChangeReason::BuyEquipment);
    // The offer points into the local section, so marking it there would be lost. The stored entry
    // has to be marked to prevent a second purchase.
    store.m_desc.Assortment.Find(matches)->Bought = true;
    // The answer gets the item that AddItem returns, not the offered element, so the client sees
    // it as it was added to the village.
    const EquipmentItemDesc item = context.Village.AddItem(offer->Element, /*usesReservedSlot*/ false);
    context.Answer<CmdBuyEquipmentAnswerDesc>([&](auto& answer) { *answer.EquipmentItemDesc = item; });
}

// ---- Sacks

void BuySack(const VillageRequest& context, const CmdBuyResourcesDesc& request) {
    context.Require(context.Owner.Knorr().IsBuyResourcesSacksAllowed(request.CraftingResourceType, request.Type),
                    "not enough money");
    context.Owner.Knorr().BuyResourcesSacks(request.CraftingResourceType, request.Type);
}

void OpenSacks(const VillageRequest& context, const CmdUnpackResourcesDesc& request) {
    Knorr& knorr = context.Owner.Knorr();
    context.Require(knorr.IsUnpackResourcesSacksAllowed(request.CraftingResourceType, request.Count),
                    "not enough sacks");
    // The sacks are opened while the answer is filled in, because their contents go straight into
    // it. Runes and materials have separate fields, and only the one for the requested type is
    // set.
    context.Answer<CmdUnpackResourcesAnswerDesc>([&](auto& answer) {
        answer.CraftingResourceType = request.CraftingResourceType;
        if (request.CraftingResourceType == CraftingResourceType::Rune)
            answer.Runes = knorr.UnpackRunesSacks(request.Count);
        else
            answer.Materials = knorr.UnpackMaterialsSacks(request.Count);
    });
}

// ---- Figureheads and rings

BalanceRecord<DrakkarHeadBalanceDesc> HeadOf(const VillageRequest& context, DrakkarHeadType type) {
    // Turns the type from the request into its balance record. Callers can dereference the result,
    // because an unknown type has been refused by then. Whether the player may buy or use the
    // figurehead is left to them.
    const auto head = FindRecord(Balance().DrakkarHeads, [=](const auto& candidate) { return candidate.Type == type; });
    context.Require(bool(head), "unknown figurehead");
    return head;
}
void BuyHead(const VillageRequest& context, const CmdBuyDrakkarHeadDesc& request) {
    const auto head = HeadOf(context, request.HeadType);
    context.Require(context.Owner.Knorr().CanBuy(*head), "already bought, still locked, or not enough money");
    context.Owner.Knorr().BuyDrakkarHead(head, /*needSave*/ true);
}
void SetHead(const VillageRequest& context, const CmdSetupDrakkarHeadDesc& request) {
    const auto head = HeadOf(context, request.HeadType);
    context.Require(context.Owner.Knorr().IsHeadOwned(*head), "the player doesn't own this figurehead");
    context.Owner.Drakkar().SetCurrentHead(head);
}

void BuyRing(const VillageRequest& context, const CmdBuyRingDesc& request) {
    // The rings are grouped by VIP status, and CanBuy needs the status as well as the ring, so the
    // search goes through the groups. The first ring of the requested type decides the request: it
    // is either refused or bought, and the return skips the refusal at the end. That one is
    // reached only if no group has the type.
    for (const auto& [status, sold] : Balance().VIPRings)
        for (const VIPRingDesc& ring : sold->VIPRings) {
            if (ring.RingType != request.RingType) continue;
            context.Require(context.Owner.Knorr().CanBuy(status, ring),
                            "already bought, still locked, or not enough money");
            return context.Owner.Knorr().BuyRing(ring);
        }
    context.Require(/*isAllowed*/ false, "unknown ring");
}
void WearRing(const VillageRequest& context, const CmdSetupRingDesc& request) {
    context.Require(context.Owner.Knorr().CanWear(request.RingType), "the player doesn't own this ring");
    // Null for VIPRingType::Default, which means no ring.
    const VIPRingDesc* ring =
        context.Owner.Knorr().OwnedRings().Find([&](const auto& owned) { return owned.RingType == request.RingType; });
    // The ring is copied out of the list of owned rings. Without a match, a default description
    // takes the current ring off.
    context.Owner.Knorr().SetCurrentRing(ring ? VIPRingDesc(*ring) : VIPRingDesc());
    // The player's description keeps the type separately, so both have to change together.
    context.Village.PlayerDesc.CurrentRingType = request.RingType;
}

// ---- Emotes

void GetSmileys(const VillageRequest& context, const CmdGetSmileysDesc&) {
    const SmileyControllerBase& smileys = *context.Village.SmileyController;
    context.Answer<CmdGetSmileysAnswerDesc>([&](auto& answer) {
        answer.AllPlayerSmileys = smileys.AllPlayerSmileys;
        answer.UsedPlayerSmileys = smileys.UsedPlayerSmileys;
        answer.BuyableSmileys = smileys.BuyableSmileys;
    });
}
void BuySmiley(const VillageRequest& context, const CmdBuySmileyDesc& request) {
    SmileyControllerBase& smileys = *context.Village.SmileyController;
    const SmileyPurchaseError error = smileys.CanBuy(request.Smiley);
    // The name of the error becomes the reason for the refusal, so the answer below is only sent
    // for a successful purchase.
    context.Require(error == SmileyPurchaseError::NoError, base::EnumText(error));
    context.Owner.ChangeResourceCount(ResourceType::Premium, -smileys.SmileyPrice(), ResourceChangeReason::BuySmiley);
    smileys.Add(request.Smiley);
    context.Answer<CmdBuySmileyAnswerDesc>([&](auto& answer) { answer.Smiley = request.Smiley; });
}
void ChooseSmiley(const VillageRequest& context, const CmdAddWithReplacementToSmileysUsedInBattleDesc& request) {
    SmileyControllerBase& smileys = *context.Village.SmileyController;
    const auto error =
        smileys.CanAddWithReplacementToSmileysUsedInBattle(request.AdditionSmiley, request.ReplaceableSmiley);
    context.Require(error == SmileyReplacementError::NoError, base::EnumText(error));
    // The order of arguments is reversed here: the check takes the added emote first, but
    // ReplaceUsed takes the one that leaves first.
    smileys.ReplaceUsed(request.ReplaceableSmiley, request.AdditionSmiley);
    context.Answer<CmdAddToSmileysUsedInBattleAnswerDesc>([&](auto& answer) {
        answer.AddedSmiley = request.AdditionSmiley;
        answer.ReplacedSmiley = request.ReplaceableSmiley;
    });
}

// ---- Offers that the player has seen

void MarkOfferSeen(const VillageRequest& context, const CmdViewPersonalOfferDesc& request) {
    context.Owner.PersonalOffersController->SetPersonalOfferViewed(request.Type);
}
void MarkInstantOfferSeen(const VillageRequest& context, const CmdViewInstantOfferDesc& request) {
    // Refuses types that the balance doesn't list before the controller records them as seen.
    context.Require(Balance().PersonalOffers.ContainsKey(request.Type), "unknown offer");
    context.Owner.PersonalOffersController->SetInstantOfferViewed(request.Type);
}

// ---- Adverts. All of them have the same type for AdvertisementViewed: 0

AdsController& Ads(const VillageRequest& context) { return *context.Village.AdsController; }
// Accepts null, so that callers can pass the result of a lookup directly. An advert that doesn't
// exist is refused like one that can't be watched now.
void RequireToWatch(const VillageRequest& context, const AdDesc* ad) {
    context.Require(ad && AdsController::ValidateAdToWatch(*ad) == AdsController::WatchAdError::None,
                    "this advert isn't available now");
}
// Watching and collecting are separate requests with separate checks. This one also treats null as
// a refusal.
void RequireToCollect(const VillageRequest& context, const AdDesc* ad) {
    context.Require(ad && AdsController::ValidateAdToCollectReward(*ad) == AdsController::CollectAdRewardError::None,
                    "no reward to collect");
}
const AdDesc* StreakAdOf(const VillageRequest& context, int32_t number) {
    const auto& streak = Ads(context).Desc().StreakAds;
    // Numbers in requests start at 1. With three adverts, 1 to 3 give the elements 0 to 2, while 0
    // and 4 give null, which the two checks above refuse. The controller is given the number as it
    // came, not the element's index.
    return number >= 1 && number <= streak.Count() ? streak[number - 1].Get() : nullptr;
}

void RefreshAdverts(const VillageRequest& context, const CmdRefreshAdsDesc&) {
    // Renewed first, so that the answer holds the adverts that are valid now.
    RenewAdverts(context.Village);
    context.Answer<CmdRefreshAdsAnswerDesc>([&](auto& answer) { Ads(context).Pack(answer.Ads); });
}
void WatchStreak(const VillageRequest& context, const CmdWatchAdStreakDesc& request) {
    RequireToWatch(context, StreakAdOf(context, request.Index));
    Ads(context).WatchAdStreak(request.Index);
    // Reported after the controller has accepted the view. Collecting the reward doesn't report
    // anything, so one advert isn't counted twice.
    context.Village.AdvertisementViewed(0);
}
void CollectStreak(const VillageRequest& context, const CmdCollectAdStreakRewardDesc& request) {
    RequireToCollect(context, StreakAdOf(context, request.Index));
    Ads(context).CollectAdStreakReward(request.Index);
}
void WatchOffer(const VillageRequest& context, const CmdWatchAdOfferDesc&) {
    // OfferAd is part of the description, so its address is never null and can't show whether the
    // player has an offer. That needs this question of its own.
    context.Require(Ads(context).GetAdOffer().has_value(), "there is no advert offer for the player now");
    RequireToWatch(context, &Ads(context).Desc().OfferAd);
    Ads(context).WatchAdOffer();
    context.Village.AdvertisementViewed(0);
}
void CollectOffer(const VillageRequest& context, const CmdCollectAdOfferRewardDesc&) {
    RequireToCollect(context, &Ads(context).Desc().OfferAd);
    Ads(context).CollectAdOfferReward();
}
void WatchStoreAdvert(const VillageRequest& context, const CmdWatchAdIapDesc& request) {
    // The type comes from the request. If the lookup finds no advert for it, the null pointer
    // leads to a refusal.
    RequireToWatch(context, Ads(context).GetIapOfType(request.Type));
    Ads(context).WatchAdIap(request.Type);
    context.Village.AdvertisementViewed(0);
}
void CollectStoreAdvert(const VillageRequest& context, const CmdCollectAdIapRewardDesc& request) {
    RequireToCollect(context, Ads(context).GetIapOfType(request.Type));
    Ads(context).CollectAdIapReward(request.Type);
}
void MarkStoreAdvertsSeen(const VillageRequest& context, const CmdViewIapDesc&) { Ads(context).ViewIap(); }
void MarkAdvertOfferSeen(const VillageRequest& context, const CmdViewOfferDesc&) { Ads(context).ViewOffer(); }

/// Only enforces the daily limit, not the limit between two battles. After each battle, the host restores the speed-ups
/// a moment earlier than the client. If the player uses one in between, the client restores that one too, and then has
/// one more left than the host.
void RequireSpeedUp(const VillageRequest& context) {
    // Lets every other error pass, including the one for the limit between battles.
    context.Require(Ads(context).ValidateSpeedUp() != AdsController::SpeedUpError::OutOfDailyAds,
                    "no more adverts today");
    // Changes a copy and sets it back as a whole. The callers must run this before they apply the
    // speed-up, which relies on the corrected count.
    AdsDesc ads = Ads(context).Desc();
    // A count of 0 becomes 1, and the speed-up brings it back to 0 instead of below. A count of 2
    // stays 2 and ends at 1.
    ads.InterBattleSpeedUsCount = std::max(ads.InterBattleSpeedUsCount, 1); // the speed-up will subtract 1
    Ads(context).SetDesc(ads);
}
void SpeedUpForging(const VillageRequest& context, const CmdSpeedUpCraftForAdDesc& request) {
    RequireSpeedUp(context);
    // A building can have several processes, so the request also names the one to speed up. An
    // upgrade only needs the building.
    Ads(context).ApplyProcessSpeedUp(request.BuildingType, request.ProcessId);
    context.Village.AdvertisementViewed(0);
}
void SpeedUpUpgrade(const VillageRequest& context, const CmdSpeedUpUpgradeForAdDesc& request) {
    RequireSpeedUp(context);
    Ads(context).ApplyUpgradeSpeedUp(request.BuildingType);
    context.Village.AdvertisementViewed(0);
}

// HandlerFor gives functions with different request types one common type, so that they fit into
// one array. A new handler has to be added here, because nothing outside this namespace can reach
// it by name.
constexpr VillageRequestHandler AllTradeRequests[] = {
    HandlerFor<BuyCard>,
    HandlerFor<UseCard>,
    HandlerFor<RefreshCards>,
    HandlerFor<GetEquipment>,
    HandlerFor<RefreshEquipment>,
    HandlerFor<BuyEquipment>,
    HandlerFor<BuySack>,
    HandlerFor<OpenSacks>,
    HandlerFor<BuyHead>,
    HandlerFor<SetHead>,
    HandlerFor<BuyRing>,
    HandlerFor<WearRing>,
    HandlerFor<GetSmileys>,
    HandlerFor<BuySmiley>,
    HandlerFor<ChooseSmiley>,
    HandlerFor<MarkOfferSeen>,
    HandlerFor<MarkInstantOfferSeen>,
    HandlerFor<RefreshAdverts>,
    HandlerFor<WatchStreak>,
    HandlerFor<CollectStreak>,
    HandlerFor<WatchOffer>,
    HandlerFor<CollectOffer>,
    HandlerFor<WatchStoreAdvert>,
    HandlerFor<CollectStoreAdvert>,
    HandlerFor<MarkStoreAdvertsSeen>,
    HandlerFor<MarkAdvertOfferSeen>,
    HandlerFor<SpeedUpForging>,
    HandlerFor<SpeedUpUpgrade>,
};

}

// The array has static storage, so the span stays valid for the whole run of the program.
std::span<const VillageRequestHandler> TradeRequests() { return AllTradeRequests; }

}
