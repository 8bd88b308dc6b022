#pragma once

#include "game/data/records/EquipmentRecords.h"
#include "game/data/records/VillageRecords.h"
#include "ui/panels/Panel.h"

/// Equipment that the trader sells.
struct KnorrOffers {
    using Offer = ZR_Core::KnorrStoreSectionSlotDesc<ZR_Core::EquipmentItemDesc>;

    /// True if the trader still has this offer, even if the player has already bought it.
    static bool IsAvailable(const Offer& offer);
    /// Asks the player to confirm. Calls `done` after the purchase if the panel is still shown.
    static void TryBuy(Panel& panel, const Offer& offer, std::function<void()> done);
};
