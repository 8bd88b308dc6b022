/*
 * Handles purchases, equipping, unpacking and exchanges in the village's trade. Where the client
 * can work out the result itself, it checks the action, applies it and tells the host without
 * waiting. Where the host decides the contents, price or outcome, the change is made when its
 * answer arrives, either in a registered handler or after a co_await. Unpacking sacks uses both
 * ways: the sacks go at once, their contents come later.
 */
#include "client/village/actions/TradeActions.h"

#include "app/utils/Assert.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "services/analytics/ZRFirebaseAnalytics.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/SmallBuildings.h"
#include "village/items/InventoryJunk.h"
#include "village/trade/PersonalOffersController.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

// ---- Sacks

void BuyResourcesSacks(CraftingResourceType resource, SackStoreType sack) {
    if (!Village().Knorr().IsBuyResourcesSacksAllowed(resource, sack)) return;
    Village().Knorr().BuyResourcesSacks(resource, sack);
    VillageSession().SendAction<CmdBuyResourcesDesc>([&](auto& message) {
        message.CraftingResourceType = resource;
        message.Type = sack;
    });
}

void UnpackResourcesSacks(CraftingResourceType resource, int32_t count) {
    Knorr& knorr = Village().Knorr();
    if (!knorr.IsUnpackResourcesSacksAllowed(resource, count)) return;
    // The sacks are removed before the host answers, so they can't be unpacked a second time in
    // the meantime. With 5 rune sacks and a count of 2, 3 are left at once, while the runes arrive
    // with CmdUnpackResourcesAnswer.
    if (resource == CraftingResourceType::Rune)
        knorr.SetRunesSackCount(knorr.RunesSackCount() - count);
    else
        knorr.SetMaterialsSackCount(knorr.MaterialsSackCount() - count);
    VillageSession().SendAction<CmdUnpackResourcesDesc>([&](auto& message) {
        message.CraftingResourceType = resource;
        message.Count = count;
    });
}
struct CmdUnpackResourcesAnswer : BX::Network::CmdHandler<CmdUnpackResourcesAnswerDesc> {
    void Execute() override {
        InventoryJunk& junk = *Village().InventoryJunk;
        const VillageEvents& events = VillageSession();
        switch (Desc->CraftingResourceType) {
        case CraftingResourceType::Rune:
            // The runes are added before the screens are notified, so a listener that reads the
            // inventory finds the new amount. The materials below follow the same order.
            junk.AddRunes(Desc->Runes);
            return OnlineVillage::NotifyScreens(events.EventRunesUnpacked, Desc->Runes);
        case CraftingResourceType::Material:
            junk.AddMaterials(Desc->Materials);
            OnlineVillage::NotifyScreens(events.EventMaterialsUnpacked, Desc->Materials);
            return LogEvent(ZRFirebaseEvents::MaterialsSackUnpacked);
        default:
            // The host's answer must name one of the two resources that come in sacks. Anything
            // else is reported as an error and changes no stock.
            BX::Core::Engine::Assert::Throw("Unknown resource type: " + base::EnumText(Desc->CraftingResourceType));
        }
    }
};

// ---- Figureheads and rings

void BuyDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    // A refused purchase ends before the village, the analytics and the host hear of it, so these
    // three stay in step.
    if (!Village().Knorr().CanBuy(*head)) return;
    Village().Knorr().BuyDrakkarHead(head, /*needSave*/ true);
    LogEvent(ZRFirebaseEvents::DrakkarHeadBought, {{"head_type", base::EnumText(head->Type)}});
    VillageSession().SendAction<CmdBuyDrakkarHeadDesc>([&](auto& message) { message.HeadType = head->Type; });
}

void SetupDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    if (!Village().Knorr().IsHeadOwned(*head)) return;
    Village().Drakkar().SetCurrentHead(head);
    VillageSession().SendAction<CmdSetupDrakkarHeadDesc>([&](auto& message) { message.HeadType = head->Type; });
}

void BuyRing(VIPStatus title, const VIPRingDesc& ring) {
    if (!Village().Knorr().CanBuy(title, ring)) return;
    Village().Knorr().BuyRing(ring);
    VillageSession().SendAction<CmdBuyRingDesc>([&](auto& message) { message.RingType = ring.RingType; });
}

void ClaimTitleRings() {
    using enum VIPRingType;
    // Tries the default ring of each title without looking at the player's own title. BuyRing
    // makes that decision ring by ring, so one that is refused is skipped and the loop goes on.
    for (const auto& [title, sold] : ZR_Core::Managers::BalanceManager::Instance().VIPRings)
        for (const VIPRingDesc& ring : sold->VIPRings)
            if (ring.RingType == StiresmanDefault || ring.RingType == HevdingDefault || ring.RingType == JarlDefault ||
                ring.RingType == KonungDefault)
                BuyRing(title, ring);
}

void SetupRing(const VIPRingDesc& ring) {
    if (!Village().Knorr().CanWear(ring.RingType)) return;
    const VIPRingDesc worn = ring; // the list that contains the ring will change
    Village().Knorr().SetCurrentRing(worn);
    VillageSession().SendAction<CmdSetupRingDesc>([&](auto& message) { message.RingType = worn.RingType; });
}

// ---- Equipment

Task<> BuyEquipment(const KnorrStoreSectionSlotDesc<EquipmentItemDesc>& offer) {
    auto& store = PlayerEquipmentStore();
    // IsUpToDate is asked first, so an offer from an outdated assortment isn't bought. In that
    // case, or if CanBuy objects, the caller gets an empty task and nothing is requested.
    return store.IsUpToDate() && store.CanBuy(offer) == BuyFromKnorrError::NoError ? store.Buy(offer, /*token*/ {})
                                                                                   : Task<>();
}
Task<> RefreshEquipment() {
    auto& store = PlayerEquipmentStore();
    return store.CanRefresh() == RefreshKnorrAssortmentError::NoError ? store.Refresh(/*token*/ {}) : Task<>();
}
// Only raises the event within the client; no message is sent to the host from here.
void ViewAssortment() { VillageSession().EventShowAssortment.SafeInvoke(); }

// ---- Exchange

void ConvertResource(ResourceConversionPair pair, int32_t targetResourceAmount, std::string sourceID,
                     Handler<> callback) {
    if (!Village().ResourceConverter->CanConvert(pair, targetResourceAmount)) return;
    const bool willBeAnswered =
        VillageSession().SendActionAndWait<CmdConvertResourceDesc>(WaitMode::Default, [&](auto& message) {
            message.ResourceConversionPair = pair;
            message.TargetResourceAmount = targetResourceAmount;
            message.SourceID = std::move(sourceID);
        });
    // Listeners are added only if an answer will come. Otherwise they would stay on the shared
    // event, and the answer to a later conversion would call this callback. The caller must
    // therefore expect that the callback isn't called at all.
    if (!willBeAnswered) return;
    // The event removes its listeners when it calls them.
    CmdConvertResourceAnswer::EventExecute += [] { VillageSessionClient::UnblockInput(WaitMode::Default); };
    CmdConvertResourceAnswer::EventExecute += callback;
}
struct CmdConvertResourceAnswerClient : CmdConvertResourceAnswer {
    void Execute() override {
        // Here the client's resources change for the first time, as ConvertResource above only
        // sends the request. The return value is what the conversion cost.
        const int32_t source =
            Village().ResourceConverter->ConvertResource(Desc->ResourceConversionPair, "", Desc->TargetResourceAmount);
        // `source` is the gold that was spent. The services expect it under the name "silver".
        if (Desc->ResourceConversionPair == ResourceConversionPair::SilverForGold &&
            source >= ZRFirebaseAnalytics::SilverConvertionLogThreshold)
            LogEvent(ZRFirebaseEvents::SilverGoldConvertion, {{"silver", source}});
        // Comes last, so that whatever the base class sets off finds the conversion already done.
        CmdConvertResourceAnswer::Execute();
    }
};

Task<> BuySilver(int32_t amount) {
    // Fetched once, before the wait, so that the silver goes to the same village that passed the
    // check, whatever Village() returns by the time the answer arrives.
    const base::Ref village(&Village());
    if (!village->ResourceConverter->CanBuyOffer(ResourceConversionPair::SilverForGold, amount)) co_return;
    auto request = BX::Network::CmdDesc::Get<CmdDiscreteConvertResourceDesc>();
    request->ResourceConversionPair = ResourceConversionPair::SilverForGold;
    request->TargetResourceAmount = amount;
    const auto answer = co_await VillageSession().RequestAsync(std::move(request));
    // Uses the price from the host's answer instead of one worked out by the client, so both sides
    // subtract the same amount of gold.
    village->ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, "GoldSilverDirectConvertion",
                                                amount, answer->SourceResourceAmount);
}

Task<ExchangeResult> Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    const base::Ref session(&VillageSession());
    const auto result = co_await session->MetagameRequestController->ExchangeResources(amount, from, to, {});
    // The client repeats the exchange only after the host has accepted it. Any other result goes
    // to the caller with the resources unchanged. As in BuySilver, the object is fetched before
    // the wait and used after it.
    if (result == ExchangeResult::Ok) session->Exchange(amount, from, to);
    co_return result;
}

// ---- Offers

void SendPersonalOfferViewed(PersonalOfferType type) {
    // No check comes first, so each call sends a message, even for an offer that was already
    // marked as viewed.
    Village().PersonalOffersController->SetPersonalOfferViewed(type);
    VillageSession().SendAction<CmdViewPersonalOfferDesc>([&](auto& message) { message.Type = type; });
}
void SetInstantOfferViewed(PersonalOfferType type) {
    Village().PersonalOffersController->SetInstantOfferViewed(type);
    VillageSession().SendAction<CmdViewInstantOfferDesc>([&](auto& message) { message.Type = type; });
}

// ---- Registration

void Answers::RegisterTrade() {
    // The client's own subclass is registered for the conversion answer. It has to be this one,
    // since the base class alone wouldn't run the conversion in Execute above.
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdUnpackResourcesAnswer, CmdConvertResourceAnswerClient>();
}

}
