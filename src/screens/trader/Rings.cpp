#include "screens/trader/Rings.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/RewardLook.h"
#include "village/buildings/Knorr.h"

static Wearable MakeWearable(const VIPRingDesc& ring) {
    Wearable thing;
    thing.Look = RewardLook::Of(ring.RingType);
    thing.Look.Count.clear(); // there is only one of each
    thing.Look.Note = TextProvider::GetVIPRingDescription(ring.RingType);
    thing.Money = ring.CostResourceType;
    thing.Price = ring.Cost;
    thing.IsOwned = Village().Knorr().IsRingOwned(ring);
    thing.IsEquipped = Village().Knorr().CurrentRingType() == ring.RingType;
    return thing;
}

std::vector<Wearable> Rings::GetOwnedRings() {
    std::vector<Wearable> things;
    for (const VIPRingDesc& ring : Village().Knorr().OwnedRings()) {
        Wearable& thing = things.emplace_back(MakeWearable(ring));
        thing.Equip = [ring] { PlayerActions::SetupRing(ring); };
        thing.Unequip = [] { PlayerActions::SetupRing({}); };
    }
    return things;
}

static void ConfirmPurchase(ZR_Core::VIPStatus title, const VIPRingDesc& ring) {
    Purchase{.Board = UIMessageBoardType::ConfirmBuyRing,
             .Args = {ring.CostResourceType, ring.Cost},
             .Cost =
                 [ring] {
                     return Cost{ring.CostResourceType, ring.Cost};
                 },
             .SourceID = base::EnumText(ring.RingType),
             .Buy =
                 [title, ring] {
                     PlayerActions::BuyRing(title, ring);
                     PlayerActions::SetupRing(ring);
                 }}
        .Confirm();
}

static bool HasStatus(ZR_Core::VIPStatus status) {
    return Village().VIPPoints() >= Balance().GetVIPStatusByStatus(status)->VIPPointsCount;
}

std::vector<Wearable> Rings::GetStoreRings() {
    std::vector<Wearable> things;
    for (const auto& [status, group] : Balance().VIPRings)
        for (const VIPRingDesc& ring : group->VIPRings) {
            Wearable& thing = things.emplace_back(MakeWearable(ring));
            thing.Buy = [title = status, ring] { ConfirmPurchase(title, ring); };
            if (!HasStatus(status))
                thing.Request = StringExt::SetMessageArgs(StringExt::Translate("lbl_ring_not_available"),
                                                          TextProvider::GetVIPStatusTitle(status));
        }
    return things;
}
