#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "village/session/GameTime.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

/// The equipment that the trader offers the player, after it has been requested from the host. PlayerActions checks
/// first whether an action is possible. The village changes when the host answers, and not at all without an answer.
class KnorrEquipmentControllerClient final : public KnorrEquipmentControllerBase {
public:
    using Slot = KnorrStoreSectionSlotDesc<ZR_Core::EquipmentItemDesc>;
    using Token = base::CancellationToken;

    BXList<Slot> Assortment;
    base::DateTime NextRefreshTime; ///< when the trader has other equipment. The host sends no message then
    ResourceType RefreshResourceType{};
    int32_t RefreshCost = 0;
    /// Whether the equipment that the host has sent is still for sale.
    bool IsUpToDate() const { return GameTime() < NextRefreshTime; }
    /// True if something costs nothing.
    bool HasFreeElement() const {
        return Assortment.Exists([](const Slot& slot) { return slot.IsFree(); });
    }

    Duskel::Async::Task<> GetAssortment(Token token);
    using KnorrEquipmentControllerBase::CanRefresh;
    RefreshKnorrAssortmentError CanRefresh() const { return CanRefresh(RefreshResourceType, RefreshCost); }
    /// Immediately requests other equipment.
    Duskel::Async::Task<> Refresh(Token token);
    Duskel::Async::Task<> Buy(Slot slot, Token token);

private:
    void Replace(const ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc>& section);
    VillageSessionClient& Client() const;
};
