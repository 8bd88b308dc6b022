#include "screens/trader/Rings.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/deeds/TradeDeeds.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/RewardLook.h"
#include "village/buildings/Knorr.h"

static Wearable ToShow(const VIPRingDesc& ring) {
    Wearable thing;
    thing.Look = RewardLook::Of(ring.RingType);
    thing.Look.Count.clear(); // there is only one of each
    thing.Look.Note = TextProvider::GetVIPRingDescription(ring.RingType);
    thing.Money = ring.CostResourceType;
    thing.Price = ring.Cost;
    thing.IsOwned = Village().Knorr().IsRingOwned(ring);
    thing.IsWorn = Village().Knorr().CurrentRingType() == ring.RingType;
    return thing;
}

std::vector<Wearable> Rings::OfPlayer() {
    std::vector<Wearable> things;
    for (const VIPRingDesc& ring : Village().Knorr().OwnedRings()) {
        Wearable& thing = things.emplace_back(ToShow(ring));
        thing.PutOn = [ring] { Deeds::SetupRing(ring); };
        thing.TakeOff = [] { Deeds::SetupRing({}); };
    }
    return things;
}

static void AskToBuy(ZR_Core::VIPStatus title, const VIPRingDesc& ring) {
    Purchase{.Board = UIMessageBoardType::ConfirmBuyRing,
             .Args = {ring.CostResourceType, ring.Cost},
             .Cost =
                 [ring] {
                     return Cost{ring.CostResourceType, ring.Cost};
                 },
             .SourceID = base::EnumText(ring.RingType),
             .Buy =
                 [title, ring] {
                     Deeds::BuyRing(title, ring);
                     Deeds::SetupRing(ring);
                 }}
        .Ask();
}

static bool HasStatus(ZR_Core::VIPStatus status) {
    return Village().VIPPoints() >= Balance().GetVIPStatusByStatus(status)->VIPPointsCount;
}

std::vector<Wearable> Rings::OfStore() {
    std::vector<Wearable> things;
    for (const auto& [status, group] : Balance().VIPRings)
        for (const VIPRingDesc& ring : group->VIPRings) {
            Wearable& thing = things.emplace_back(ToShow(ring));
            thing.Buy = [title = status, ring] { AskToBuy(title, ring); };
            if (!HasStatus(status))
                thing.Request = StringExt::SetMessageArgs(StringExt::Translate("lbl_ring_not_available"),
                                                          TextProvider::GetVIPStatusTitle(status));
        }
    return things;
}
