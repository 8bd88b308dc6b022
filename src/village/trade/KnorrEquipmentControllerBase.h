#pragma once

#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

ENUM(BuyFromKnorrError, int32_t, NoError, NotEnoughResources, NoSlotsAvailable, AlreadyBought)
ENUM(RefreshKnorrAssortmentError, int32_t, NoError, NotEnoughResources)

/// Whether the player can pay for other goods of any section of the store.
RefreshKnorrAssortmentError CanRefreshAssortment(const VillageController& village, ResourceType type, int32_t cost);

/// The equipment that the trader has for this player. Derived classes know what it is.
class KnorrEquipmentControllerBase : public base::Object {
public:
    virtual void Init(VillageSessionBase& session, const KnorrEquipmentDesc& desc);
    virtual void DeInit() { m_session = nullptr; }
    virtual void Pack(KnorrEquipmentDesc& desc) const { desc = m_desc; }

    /// Names a lack of room before one of money, so that nobody exchanges gold for what they can't take.
    BuyFromKnorrError CanBuy(const KnorrStoreSectionSlotDesc<>& offer) const;
    /// Whether the player may get other equipment at once.
    RefreshKnorrAssortmentError CanRefresh(ResourceType refreshResourceType, int32_t refreshCost) const {
        return CanRefreshAssortment(Village(), refreshResourceType, refreshCost);
    }

protected:
    const VillageController& Village() const;

    base::Ptr<VillageSessionBase> m_session;
    KnorrEquipmentDesc m_desc; ///< what the host has drawn; the client gets its own list with prices
};
