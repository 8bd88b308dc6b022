#pragma once

#include "game/data/records/EquipmentRecords.h"
#include "game/data/records/VillageRecords.h"
#include "ui/panels/Panel.h"

/// Equipment that the trader sells, wherever the player sees it.
struct KnorrOffers {
    using Offer = ZR_Core::KnorrStoreSectionSlotDesc<ZR_Core::EquipmentItemDesc>;

    /// Whether the trader still shows it, also when the player has bought it.
    static bool IsThere(const Offer& offer);
    /// Asks the player first. `done` follows when he has it, while the panel is up.
    static void TryBuy(Panel& panel, const Offer& offer, std::function<void()> done);
};
