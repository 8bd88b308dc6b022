/*
 * Turns ring descriptions into list rows, for the rings that the player owns and for those in the
 * store. Both lists start from MakeWearable and then add their own callbacks: equipping for owned
 * rings, buying for the store. The rows are snapshots of the player's state, so callers must ask
 * for new ones when rings or points change.
 */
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
    Wearable wearable;
    wearable.Look = RewardLook::Of(ring.RingType);
    wearable.Look.Count.clear(); // there is only one of each
    wearable.Look.Note = TextProvider::GetVIPRingDescription(ring.RingType);
    wearable.Money = ring.CostResourceType;
    wearable.Price = ring.Cost;
    wearable.IsOwned = Village().Knorr().IsRingOwned(ring);
    // The current ring is recognised by its type alone.
    wearable.IsEquipped = Village().Knorr().CurrentRingType() == ring.RingType;
    return wearable;
}

std::vector<Wearable> Rings::GetOwnedRings() {
    std::vector<Wearable> wearables;
    for (const VIPRingDesc& ring : Village().Knorr().OwnedRings()) {
        // The reference is valid until the next emplace_back, which may move the elements, so it
        // is used within this one pass.
        Wearable& wearable = wearables.emplace_back(MakeWearable(ring));
        wearable.Equip = [ring] { PlayerActions::SetupRing(ring); };
        // An empty description takes the ring off.
        wearable.Unequip = [] { PlayerActions::SetupRing({}); };
    }
    return wearables;
}

static void ConfirmPurchase(ZR_Core::VIPStatus status, const VIPRingDesc& ring) {
    Purchase{.Board = UIMessageBoardType::ConfirmBuyRing,
             .Args = {ring.CostResourceType, ring.Cost},
             .Cost =
                 [ring] {
                     return Cost{ring.CostResourceType, ring.Cost};
                 },
             .SourceID = base::EnumText(ring.RingType),
             .Buy =
                 [status, ring] {
                     // The ring is bought first and then put on at once, replacing the one worn
                     // before.
                     PlayerActions::BuyRing(status, ring);
                     PlayerActions::SetupRing(ring);
                 }}
        .Confirm();
}

static bool HasStatus(ZR_Core::VIPStatus status) {
    // Reaching the threshold is enough: if a status needs 100 points, 100 qualify and 99 don't.
    return Village().VIPPoints() >= Balance().GetVIPStatusByStatus(status)->VIPPointsCount;
}

std::vector<Wearable> Rings::GetStoreRings() {
    std::vector<Wearable> wearables;
    for (const auto& [status, group] : Balance().VIPRings)
        for (const VIPRingDesc& ring : group->VIPRings) {
            Wearable& wearable = wearables.emplace_back(MakeWearable(ring));
            // The callback gets its own copies of the status and the ring, as it outlives this
            // loop.
            wearable.Buy = [status = status, ring] { ConfirmPurchase(status, ring); };
            // Rings of a higher title stay in the list, with a text naming the title that is
            // needed.
            if (!HasStatus(status))
                wearable.Requirement = StringExt::SetMessageArgs(StringExt::Translate("lbl_ring_not_available"),
                                                                 TextProvider::GetVIPStatusTitle(status));
        }
    return wearables;
}
