#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "village/session/GameTime.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

/// The equipment that the trader has for the player, once the host was asked for it. Screens ask first whether
/// something is possible; it happens with the host's answer, and not at all without one.
class KnorrEquipmentControllerClient final : public KnorrEquipmentControllerBase {
public:
    using Slot = KnorrStoreSectionSlotDesc<ZR_Core::EquipmentItemDesc>;
    using Token = base::CancellationToken;

    BXList<Slot> Assortment;
    base::DateTime NextRefreshTime; ///< when there will be other equipment, of which nobody tells
    ResourceType RefreshResourceType{};
    int32_t RefreshCost = 0;
    /// Whether what is known is still for sale.
    bool IsUpToDate() const { return GameTime() < NextRefreshTime; }
    bool HasFreeElement() const {
        return Assortment.Exists([](const Slot& slot) { return slot.IsFree(); });
    }

    Duskel::Async::Task<> GetAssortment(Token token);
    using KnorrEquipmentControllerBase::CanRefresh;
    RefreshKnorrAssortmentError CanRefresh() const { return CanRefresh(RefreshResourceType, RefreshCost); }
    /// Asks for other equipment at once.
    Duskel::Async::Task<> Refresh(Token token);
    Duskel::Async::Task<> Buy(Slot slot, Token token);

private:
    void Replace(const ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc>& section);
    VillageSessionClient& Client() const;
};
