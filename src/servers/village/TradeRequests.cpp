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

// The trader, adverts and offers.

namespace GameServers {
namespace {

// ---- Cards

void BuyCard(const VillageRequest& at, const CmdBuyCardDesc& wish) {
    CardsControllerBase& cards = at.Village.CardsController();
    const base::Ref<VillageStoreCard> sold = cards.StoreCards()[wish.StoreCardID];
    at.Require(!sold->IsEmpty(), "none left"); // a lack of money is reported in the answer instead
    const CardBoughtResultType result = cards.IsBuyCardAllowed(wish.StoreCardID, wish.CostMode);
    CardDesc card;
    if (result == CardBoughtResultType::Allowed) {
        card = CardsHelper::CreateCard(at.Village.NewId(), sold->SettingsID(), sold->Quality());
        cards.BuyCard(wish.StoreCardID, card, wish.CostMode);
    }
    at.Answer<CmdBuyCardAnswerDesc>([&](auto& answer) {
        answer.Answer = result;
        answer.StoreCardID = wish.StoreCardID;
        answer.CostMode = wish.CostMode;
        answer.CardDesc = card;
    });
}

void UseCard(const VillageRequest& at, const CmdApplyCardDesc& wish) {
    CardsControllerBase& cards = at.Village.CardsController();
    const CardDesc card = cards.GetPlayerCardByID(wish.CardID);
    const CardDataForApply* choice = wish.DataForApply.Get();
    at.Require(card.Type() == wish.CardType(), "another card");
    const ApplyCardError error = CardsHelper::GetApplyError(at.Village, card.Type(), choice);
    base::Ref<CardBonusData> bonus;
    if (error == ApplyCardError::NoError) {
        bonus = CardsHelper::GenerateBonus(card);
        if (auto* dice = dynamic_cast<RethrowDiceCardBonusData*>(bonus.Get()))
            CardsHelper::ThrowDice(*dice, dynamic_cast<const RethrowDiceCardDataForApply&>(*choice).ThrowMode);
        cards.ApplyCard(card, bonus.Get(), choice);
    }
    at.Answer<CmdApplyCardAnswerDesc>([&](auto& answer) {
        answer.CardID = wish.CardID;
        answer.SetCardType(wish.CardType());
        answer.Error = error;
        answer.BonusData = bonus;
        answer.DataForApply = wish.DataForApply;
    });
}

void RefreshCards(const VillageRequest& at, const CmdRefreshKnorrCardsDesc&) {
    CardsControllerBase& cards = at.Village.CardsController();
    const ResourceType type = cards.RefreshResourceType();
    const int32_t cost = cards.RefreshCost();
    at.Require(cards.CanRefresh(type, cost) == RefreshKnorrAssortmentError::NoError, "not enough silver");
    at.Owner.ChangeResourceCount(type, -cost, ResourceChangeReason::RefreshGlyphs);
    cards.UpdateStoreCards(NewStoreCards(), cards.NextRefreshTime(), cards.PaidRefreshCount() + 1);
    at.Village.SendStoreCards();
    at.Answer<CmdRefreshKnorrCardsAnswerDesc>([&](auto& answer) {
        answer.UsedResourceType = type;
        answer.UsedResourceCount = cost;
    });
}

// ---- Equipment

void GetEquipment(const VillageRequest& at, const CmdGetKnorrEquipmentDesc&) {
    at.Answer<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
        answer.StoreSectionDesc = EquipmentForSale(at.Village.Equipment->m_desc);
        answer.NextRefreshTime = at.Village.CardsController().NextRefreshTime();
    });
}

/// Keeps a gift that the player hasn't claimed yet: it can't be exchanged for a better one.
void RefreshEquipment(const VillageRequest& at, const CmdRefreshKnorrEquipmentDesc&) {
    KnorrEquipmentDesc& equipment = at.Village.Equipment->m_desc;
    const auto before = EquipmentForSale(equipment);
    at.Require(at.Village.Equipment->CanRefresh(before.RefreshResourceType, before.RefreshCost) ==
                   RefreshKnorrAssortmentError::NoError,
               "not enough silver");
    at.Owner.ChangeResourceCount(before.RefreshResourceType, -before.RefreshCost,
                                 ResourceChangeReason::RefreshEquipment);
    ++equipment.PaidRefreshCount;
    const auto gifts =
        equipment.Assortment.FindAll([](const auto& slot) { return slot.DiscountPercent == 100 && !slot.Bought; });
    equipment = NewEquipment(at.Village, equipment);
    for (const auto& gift : gifts) {
        equipment.Assortment.RemoveAll([&](const auto& slot) { return slot.SlotIndex == gift.SlotIndex; });
        equipment.Assortment.Insert(0, gift);
    }
    at.Answer<CmdRefreshKnorrEquipmentAnswerDesc>([&](auto& answer) {
        answer.StoreSectionDesc = EquipmentForSale(equipment);
        answer.UsedResourceType = before.RefreshResourceType;
        answer.UsedResourceCount = before.RefreshCost;
    });
}

void BuyEquipment(const VillageRequest& at, const CmdBuyEquipmentDesc& wish) {
    HostEquipment& store = *at.Village.Equipment;
    const auto isMeant = [&](const auto& known) { return known.ID == wish.ID; };
    const auto section = EquipmentForSale(store.m_desc);
    const auto* offer = section.Assortment.Find(isMeant);
    at.Require(offer, "not for sale");
    const BuyFromKnorrError error = store.CanBuy(*offer);
    at.Require(error == BuyFromKnorrError::NoError, base::EnumText(error));
    at.Owner.ChangeResourceCount(offer->ResourceType, -offer->DiscountPrice, ResourceChangeReason::BuyEquipment);
    store.m_desc.Assortment.Find(isMeant)->Bought = true;
    const EquipmentItemDesc item = at.Village.AddItem(offer->Element, false);
    at.Answer<CmdBuyEquipmentAnswerDesc>([&](auto& answer) { *answer.EquipmentItemDesc = item; });
}

// ---- Sacks

void BuySack(const VillageRequest& at, const CmdBuyResourcesDesc& wish) {
    at.Require(at.Owner.Knorr().IsBuyResourcesSacksAllowed(wish.CraftingResourceType, wish.Type), "not enough money");
    at.Owner.Knorr().BuyResourcesSacks(wish.CraftingResourceType, wish.Type);
}

void OpenSacks(const VillageRequest& at, const CmdUnpackResourcesDesc& wish) {
    Knorr& knorr = at.Owner.Knorr();
    at.Require(knorr.IsUnpackResourcesSacksAllowed(wish.CraftingResourceType, wish.Count), "not so many sacks");
    at.Answer<CmdUnpackResourcesAnswerDesc>([&](auto& answer) {
        answer.CraftingResourceType = wish.CraftingResourceType;
        if (wish.CraftingResourceType == CraftingResourceType::Rune)
            answer.Runes = knorr.UnpackRunesSacks(wish.Count);
        else
            answer.Materials = knorr.UnpackMaterialsSacks(wish.Count);
    });
}

// ---- Figureheads and rings

BalanceRecord<DrakkarHeadBalanceDesc> HeadOf(const VillageRequest& at, DrakkarHeadType type) {
    const auto head = FindRecord(Balance().DrakkarHeads, [=](const auto& known) { return known.Type == type; });
    at.Require(bool(head), "no such figurehead");
    return head;
}
void BuyHead(const VillageRequest& at, const CmdBuyDrakkarHeadDesc& wish) {
    const auto head = HeadOf(at, wish.HeadType);
    at.Require(at.Owner.Knorr().CanBuy(*head), "bought already, or not to be had");
    at.Owner.Knorr().BuyDrakkarHead(head, true);
}
void SetHead(const VillageRequest& at, const CmdSetupDrakkarHeadDesc& wish) {
    const auto head = HeadOf(at, wish.HeadType);
    at.Require(at.Owner.Knorr().IsHeadOwned(*head), "not his");
    at.Owner.Drakkar().SetCurrentHead(head);
}

void BuyRing(const VillageRequest& at, const CmdBuyRingDesc& wish) {
    for (const auto& [status, sold] : Balance().VIPRings)
        for (const VIPRingDesc& ring : sold->VIPRings) {
            if (ring.RingType != wish.RingType) continue;
            at.Require(at.Owner.Knorr().CanBuy(status, ring), "bought already, or not to be had");
            return at.Owner.Knorr().BuyRing(ring);
        }
    at.Require(false, "no such ring");
}
void WearRing(const VillageRequest& at, const CmdSetupRingDesc& wish) {
    at.Require(at.Owner.Knorr().CanWear(wish.RingType), "not the player's");
    const VIPRingDesc* ring =
        at.Owner.Knorr().OwnedRings().Find([&](const auto& owned) { return owned.RingType == wish.RingType; });
    at.Owner.Knorr().SetCurrentRing(ring ? VIPRingDesc(*ring) : VIPRingDesc());
    at.Village.PlayerDesc.CurrentRingType = wish.RingType;
}

// ---- Emotes

void GetSmileys(const VillageRequest& at, const CmdGetSmileysDesc&) {
    const SmileyControllerBase& smileys = *at.Village.SmileyController;
    at.Answer<CmdGetSmileysAnswerDesc>([&](auto& answer) {
        answer.AllPlayerSmileys = smileys.AllPlayerSmileys;
        answer.UsedPlayerSmileys = smileys.UsedPlayerSmileys;
        answer.BuyableSmileys = smileys.BuyableSmileys;
    });
}
void BuySmiley(const VillageRequest& at, const CmdBuySmileyDesc& wish) {
    SmileyControllerBase& smileys = *at.Village.SmileyController;
    const SmileyPurchaseError error = smileys.CanBuy(wish.Smiley);
    at.Require(error == SmileyPurchaseError::NoError, base::EnumText(error));
    at.Owner.ChangeResourceCount(ResourceType::Premium, -smileys.SmileyPrice(), ResourceChangeReason::BuySmiley);
    smileys.Add(wish.Smiley);
    at.Answer<CmdBuySmileyAnswerDesc>([&](auto& answer) { answer.Smiley = wish.Smiley; });
}
void ChooseSmiley(const VillageRequest& at, const CmdAddWithReplacementToSmileysUsedInBattleDesc& wish) {
    SmileyControllerBase& smileys = *at.Village.SmileyController;
    const auto error = smileys.CanAddWithReplacementToSmileysUsedInBattle(wish.AdditionSmiley, wish.ReplaceableSmiley);
    at.Require(error == SmileyReplacementError::NoError, base::EnumText(error));
    smileys.ReplaceUsed(wish.ReplaceableSmiley, wish.AdditionSmiley);
    at.Answer<CmdAddToSmileysUsedInBattleAnswerDesc>([&](auto& answer) {
        answer.AddedSmiley = wish.AdditionSmiley;
        answer.ReplacedSmiley = wish.ReplaceableSmiley;
    });
}

// ---- Offers that the player has seen

void MarkOfferSeen(const VillageRequest& at, const CmdViewPersonalOfferDesc& wish) {
    at.Owner.PersonalOffersController->SetPersonalOfferViewed(wish.Type);
}
void MarkInstantOfferSeen(const VillageRequest& at, const CmdViewInstantOfferDesc& wish) {
    at.Require(Balance().PersonalOffers.ContainsKey(wish.Type), "no such offer");
    at.Owner.PersonalOffersController->SetInstantOfferViewed(wish.Type);
}

// ---- Adverts

AdsController& Ads(const VillageRequest& at) { return *at.Village.AdsController; }
void RequireToWatch(const VillageRequest& at, const AdDesc* ad) {
    at.Require(ad && AdsController::ValidateAdToWatch(*ad) == AdsController::WatchAdError::None, "no such advert now");
}
void RequireToCollect(const VillageRequest& at, const AdDesc* ad) {
    at.Require(ad && AdsController::ValidateAdToCollectReward(*ad) == AdsController::CollectAdRewardError::None,
               "nothing to collect");
}
const AdDesc* StreakAdOf(const VillageRequest& at, int32_t number) {
    const auto& streak = Ads(at).Desc().StreakAds;
    return number >= 1 && number <= streak.Count() ? streak[number - 1].Get() : nullptr;
}

void RefreshAdverts(const VillageRequest& at, const CmdRefreshAdsDesc&) {
    RenewAdverts(at.Village);
    at.Answer<CmdRefreshAdsAnswerDesc>([&](auto& answer) { Ads(at).Pack(answer.Ads); });
}
void WatchStreak(const VillageRequest& at, const CmdWatchAdStreakDesc& wish) {
    RequireToWatch(at, StreakAdOf(at, wish.Index));
    Ads(at).WatchAdStreak(wish.Index);
    at.Village.AdvertisementViewed(0);
}
void CollectStreak(const VillageRequest& at, const CmdCollectAdStreakRewardDesc& wish) {
    RequireToCollect(at, StreakAdOf(at, wish.Index));
    Ads(at).CollectAdStreakReward(wish.Index);
}
void WatchOffer(const VillageRequest& at, const CmdWatchAdOfferDesc&) {
    at.Require(Ads(at).GetAdOffer().has_value(), "no advert for beginners");
    RequireToWatch(at, &Ads(at).Desc().OfferAd);
    Ads(at).WatchAdOffer();
    at.Village.AdvertisementViewed(0);
}
void CollectOffer(const VillageRequest& at, const CmdCollectAdOfferRewardDesc&) {
    RequireToCollect(at, &Ads(at).Desc().OfferAd);
    Ads(at).CollectAdOfferReward();
}
void WatchStoreAdvert(const VillageRequest& at, const CmdWatchAdIapDesc& wish) {
    RequireToWatch(at, Ads(at).GetIapOfType(wish.Type));
    Ads(at).WatchAdIap(wish.Type);
    at.Village.AdvertisementViewed(0);
}
void CollectStoreAdvert(const VillageRequest& at, const CmdCollectAdIapRewardDesc& wish) {
    RequireToCollect(at, Ads(at).GetIapOfType(wish.Type));
    Ads(at).CollectAdIapReward(wish.Type);
}
void MarkStoreAdvertsSeen(const VillageRequest& at, const CmdViewIapDesc&) { Ads(at).ViewIap(); }
void MarkAdvertOfferSeen(const VillageRequest& at, const CmdViewOfferDesc&) { Ads(at).ViewOffer(); }

/// A player who has used a speed-up just before learning that a battle has ended has one more until the next battle
/// than is counted here.
void RequireSpeedUp(const VillageRequest& at) {
    at.Require(Ads(at).ValidateSpeedUp() != AdsController::SpeedUpError::OutOfDailyAds, "no more adverts today");
    AdsDesc ads = Ads(at).Desc();
    ads.InterBattleSpeedUsCount = std::max(ads.InterBattleSpeedUsCount, 1);
    Ads(at).SetDesc(ads);
}
void SpeedUpForging(const VillageRequest& at, const CmdSpeedUpCraftForAdDesc& wish) {
    RequireSpeedUp(at);
    Ads(at).ApplyProcessSpeedUp(wish.BuildingType, wish.ProcessId);
    at.Village.AdvertisementViewed(0);
}
void SpeedUpUpgrade(const VillageRequest& at, const CmdSpeedUpUpgradeForAdDesc& wish) {
    RequireSpeedUp(at);
    Ads(at).ApplyUpgradeSpeedUp(wish.BuildingType);
    at.Village.AdvertisementViewed(0);
}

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

std::span<const VillageRequestHandler> TradeRequests() { return AllTradeRequests; }

}
