/*
 * Carries out the player's orders for building upgrades, premium time and chests on the local
 * village and sends them to the host. An action first checks the local state and simply returns if
 * the order isn't possible. Where the host decides the amount, as for an instant finish or a
 * cancellation, the action changes only the upgrade, and the matching answer handler books the
 * resources later. Cancellations are also queued in the session, since their handler finds the
 * building there.
 */
#include "client/village/actions/BuildingActions.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "services/analytics/IAnalytics.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/GameTime.h"
#include "village/trade/AdsController.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdHandler;

// ---- Upgrades

static void LogUpgrade(const std::string& event, const VillageBuilding& building) {
    LogEvent(event, {{"building", base::EnumText(building.BuildingType())}, {"level", building.Level()}});
}

void BuildingStartUpgrade(VillageBuilding& building) {
    if (building.FindUpgradeObstacle() != VillageBuilding::UpgradeObstacle::None) return;
    // Read before the local start, so the time in the message doesn't depend on when the command
    // is sent or arrives.
    const base::DateTime now = GameTime();
    building.StartUpgrade();
    LogUpgrade(ZRFirebaseEvents::BuildingUpgradeFinish, building); // the event for the start, in spite of its name
    VillageSession().SendAction<CmdUpgradeBuildingDesc>([&](auto& message) {
        message.Time = now;
        message.BuildingType = building.BuildingType();
    });
}

void FinishUpgradeProcessInstantly(VillageBuilding& building) {
    const auto upgrade = building.UpgradeProcess();
    // Leaves before input is blocked, since an order that isn't sent gets no answer to release it.
    if (!upgrade || !upgrade->CanBeFinishedInstantly()) return;
    upgrade->FinishInstantly(/*changeMoney*/ false); // the host's answer contains the price
    LogUpgrade(ZRFirebaseEvents::BuildingUpgradeInstant, building);
    VillageSession().SendActionAndWait<CmdInstantFinishUpgradeDesc>(
        WaitMode::Default, [&](auto& message) { message.BuildingType = building.BuildingType(); });
}
struct CmdInstantFinishUpgradeAnswer : CmdHandler<CmdInstantFinishUpgradeAnswerDesc> {
    void Execute() override {
        // Comes before the check of the result, so that a refusal releases input too.
        ZR_Client::UI::UIManager::UnblockUI();
        // A price of 50 is booked as -50. After a refusal nothing is taken.
        if (Desc->FinishedInstantly)
            Village().ChangeResourceCountClient(Desc->ResourceType, -Desc->ResourceCount,
                                                ResourceChangeReason::BuildingUpgradeFinish);
    }
};

void CancelBuildingUpgrade(VillageBuilding& building) {
    if (!building.IsUpgrading()) return;
    // The answer's handler takes the building from the front of this queue, so each command needs
    // one entry, in the order of sending.
    VillageSession().CancelledUpgrades.push_back(building.BuildingType());
    building.CancelUpgrade(/*changeResources*/ false); // the host's answer contains the refund
    LogUpgrade(ZRFirebaseEvents::BuildingUpgradeCancel, building);
    VillageSession().SendAction<CmdCancelUpgradeDesc>(
        [&](auto& message) { message.BuildingType = building.BuildingType(); });
}
struct CmdCancelUpgradeAnswer : CmdHandler<CmdCancelUpgradeAnswerDesc> {
    void Execute() override {
        auto& cancelled = VillageSession().CancelledUpgrades;
        // Copies the type before pop_front removes the entry. With an empty queue there is no
        // building, and a refused cancellation then changes nothing.
        const auto building = cancelled.empty() ? std::nullopt : std::optional(cancelled.front());
        // Removed after success as well as refusal, because a leftover entry would be matched with
        // the next answer.
        if (building) cancelled.pop_front();
        if (Desc->CanceledSuccessfully)
            Village().ChangeResourceCountClient(Desc->ReturnedResourceType, Desc->ReturnedResourceCount,
                                                ResourceChangeReason::BuildingUpgradeCancel);
        else if (building) // the upgrade was complete by the host's clock
            Buildings().GetBuilding(*building).FinishCancelledUpgrade();
    }
};

void SpeedUpUpgrade(VillageBuildingType building) {
    AdsController& adverts = *VillageSession().AdsController;
    if (!Buildings().GetBuilding(building).IsUpgrading() ||
        adverts.ValidateSpeedUp() != AdsController::SpeedUpError::None)
        return;
    VillageSession().SendAction<CmdSpeedUpUpgradeForAdDesc>([&](auto& message) { message.BuildingType = building; });
    adverts.ApplyUpgradeSpeedUp(building);
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

// ---- The Videzevud

void PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& offer) {
    if (!Village().Videzevud().CanBuyPremiumTime(offer)) return;
    // The price is booked at once here, whereas an instant finish waits for the host's amount.
    Village().Videzevud().PurchasePremiumAccountTime(offer, /*changeMoney*/ true);
    VillageSession().SendAction<CmdPurchasePremiumTimeDesc>([&](auto& message) { message.PurchaseDescID = offer.ID; });
}

Task<> CollectChest(int32_t level) {
    // The Ref holds the village across the co_await, after which the offerings are still used.
    const base::Ref village(&Village());
    Videzevud& offerings = village->Videzevud();
    // Tested before the request and again after the answer, as the chests can change while the
    // coroutine waits.
    const auto matches = [=](const VidezevudChest& chest) { return chest.Level == level && CanOpen(chest); };
    if (!offerings.AllChests().Exists(matches)) co_return;
    auto request = BX::Network::CmdDesc::Get<CmdCollectVidezevudOfferingsDesc>();
    request->ChestLevel = level;
    const auto answer = co_await VillageSession().RequestAsync(std::move(request));
    if (offerings.AllChests().Exists(matches)) offerings.OpenChest(level); // its day may have ended in the meantime
    // Runs even if the chest could no longer be opened, so the player still gets the contents that
    // the host has sent.
    offerings.CollectChestContent(answer->CollectedChest);
}

// ---- Registration

void Answers::RegisterBuildings() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdInstantFinishUpgradeAnswer, CmdCancelUpgradeAnswer>();
}

}
