#pragma once

#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

ENUM(BuyFromKnorrError, int32_t, NoError, NotEnoughResources, NoSlotsAvailable, AlreadyBought)
ENUM(RefreshKnorrAssortmentError, int32_t, NoError, NotEnoughResources)

/// Whether the player can pay for new goods in a section of the store.
RefreshKnorrAssortmentError CanRefreshAssortment(const VillageController& village, ResourceType type, int32_t cost);

/// The equipment that the trader offers to this player.
class KnorrEquipmentControllerBase : public base::Object {
public:
    virtual void Init(VillageSessionBase& session, const KnorrEquipmentDesc& desc);
    virtual void DeInit() { m_session = nullptr; }
    virtual void Pack(KnorrEquipmentDesc& desc) const { desc = m_desc; }

    /// Reports missing space before missing money, so that players don't exchange gold for something that they can't
    /// take.
    BuyFromKnorrError CanBuy(const KnorrStoreSectionSlotDesc<>& offer) const;
    /// Whether the player can get new equipment immediately.
    RefreshKnorrAssortmentError CanRefresh(ResourceType refreshResourceType, int32_t refreshCost) const {
        return CanRefreshAssortment(Village(), refreshResourceType, refreshCost);
    }

protected:
    const VillageController& Village() const;

    base::Ptr<VillageSessionBase> m_session;
    KnorrEquipmentDesc m_desc; ///< the offers on the host; the client requests a list with prices instead
};
