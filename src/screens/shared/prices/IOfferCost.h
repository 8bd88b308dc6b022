#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"
#include "game/data/records/VillageRecords.h"

/// A widget that shows the price of a personal offer.
struct IOfferCost {
    virtual ~IOfferCost() = default;
    /// Calls `onWithdrawn` if the offer ends while it is shown.
    virtual void SetDesc(int32_t cost, ResourceType resourceType, ZR_Core::PersonalOfferType offer,
                         Handler<> onWithdrawn) = 0;
};
