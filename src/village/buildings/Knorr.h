#pragma once

#include "game/data/balance/Village.h"
#include "village/buildings/VillageBuilding.h"

/// The trader's ship: sacks to open, figureheads and rings.
class Knorr : public VillageBuilding {
public:
    Knorr() : VillageBuilding(VillageBuildingType::Knorr) {}

    ActionNative<Knorr&> EventMaterialsSacksCountChanged;
    ActionNative<Knorr&> EventRunesSacksCountChanged;
    ActionNative<const DrakkarHeadBalanceDesc&, bool> EventDrakkarHeadBought; ///< whether the host has to be told
    ActionNative<const VIPRingDesc&> EventRingAdded;

    int32_t MaterialsSackCount() const { return m_materialsSackCount; }
    void SetMaterialsSackCount(int32_t count);
    int32_t RunesSackCount() const { return m_runesSackCount; }
    void SetRunesSackCount(int32_t count);
    void AddRing(const VIPRingDesc& ring);

private:
    int32_t m_materialsSackCount = 0;
    int32_t m_runesSackCount = 0;
};
