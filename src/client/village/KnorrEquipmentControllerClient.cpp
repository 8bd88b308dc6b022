/*
 * Requests the trader's equipment, its renewal and purchases from the host. Each task is suspended
 * until the answer comes, and only the lines after co_await change the assortment, the resources
 * or the inventory, so a failed request leaves them as they were.
 */
#include "client/village/KnorrEquipmentControllerClient.h"

#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/TraderCommands.h"
#include "village/items/InventoryEquip.h"

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using Duskel::Async::Task;

VillageSessionClient& KnorrEquipmentControllerClient::Client() const {
    return static_cast<VillageSessionClient&>(*m_session);
}

// Leaves NextRefreshTime alone, so a renewal through Refresh doesn't shift the time that
// GetAssortment received.
void KnorrEquipmentControllerClient::Replace(
    const ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc>& section) {
    Assortment.Clear();
    for (const Slot& slot : section.Assortment) Assortment.Add(slot.GetCopy());
    RefreshResourceType = section.RefreshResourceType;
    RefreshCost = section.RefreshCost;
}

Task<> KnorrEquipmentControllerClient::GetAssortment(Token token) {
    const auto answer = co_await Client().RequestAsync(CmdDesc::Get<CmdGetKnorrEquipmentDesc>(), std::move(token));
    Replace(answer->StoreSectionDesc);
    NextRefreshTime = answer->NextRefreshTime;
}

Task<> KnorrEquipmentControllerClient::Refresh(Token token) {
    const auto answer = co_await Client().RequestAsync(CmdDesc::Get<CmdRefreshKnorrEquipmentDesc>(), std::move(token));
    // Takes the cost from the answer rather than from RefreshCost, which Replace is about to
    // overwrite.
    Client().VillageController->ChangeResourceCountClient(answer->UsedResourceType, -answer->UsedResourceCount,
                                                          ResourceChangeReason::RefreshEquipment);
    Replace(answer->StoreSectionDesc);
}

// The slot is a copy, because Assortment may be replaced during the wait. For the same reason it
// is sought again by ID at the end, and may be missing.
Task<> KnorrEquipmentControllerClient::Buy(Slot slot, Token token) {
    auto request = CmdDesc::Get<CmdBuyEquipmentDesc>();
    request->ID = slot.ID;
    const auto answer = co_await Client().RequestAsync(std::move(request), std::move(token));
    auto& village = *Client().VillageController;
    village.ChangeResourceCountClient(slot.ResourceType, -slot.DiscountPrice, ResourceChangeReason::BuyEquipment);
    village.InventoryEquip->AddUnequippedItemToInventory(*answer->EquipmentItemDesc, /*usesReservedSlot*/ false);
    if (Slot* bought = Assortment.Find([&](const Slot& other) { return other.ID == slot.ID; })) bought->Bought = true;
}
