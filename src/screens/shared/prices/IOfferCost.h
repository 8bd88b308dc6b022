#pragma once

#include "core/events/Handler.h"
#include "game/data/kinds/Items.h"
#include "game/data/records/VillageRecords.h"

/// The widget that shows the price of an offer.
struct IOfferCost {
    virtual ~IOfferCost() = default;
    /// `onWithdrawn` runs when the offer ends while it is shown.
    virtual void SetDesc(int32_t cost, ResourceType resourceType, ZR_Core::PersonalOfferType offer,
                         Handler<> onWithdrawn) = 0;
};
