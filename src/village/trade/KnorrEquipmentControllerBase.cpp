#include "village/trade/KnorrEquipmentControllerBase.h"

#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/session/VillageSessionBase.h"

RefreshKnorrAssortmentError CanRefreshAssortment(const VillageController& village, ResourceType type, int32_t cost) {
    return village.HasResourceCount(type, cost) ? RefreshKnorrAssortmentError::NoError
                                                : RefreshKnorrAssortmentError::NotEnoughResources;
}

const VillageController& KnorrEquipmentControllerBase::Village() const { return *m_session->VillageController; }

void KnorrEquipmentControllerBase::Init(VillageSessionBase& session, const KnorrEquipmentDesc& desc) {
    m_session = &session;
    m_desc = desc;
}

BuyFromKnorrError KnorrEquipmentControllerBase::CanBuy(const KnorrStoreSectionSlotDesc<>& offer) const {
    const VillageController& village = Village();
    if (offer.Bought) return BuyFromKnorrError::AlreadyBought;
    // Items that wait in the smithy for a free slot come first.
    const int32_t freeSlots = village.InventoryEquip->AvailableSlots();
    if (freeSlots <= 0 || village.Smithy().NotFinishedBecauseOfSlots() >= freeSlots)
        return BuyFromKnorrError::NoSlotsAvailable;
    return village.HasResourceCount(offer.ResourceType, offer.DiscountPrice) ? BuyFromKnorrError::NoError
                                                                             : BuyFromKnorrError::NotEnoughResources;
}
