#pragma once

#include "village/buildings/VillageBuilding.h"

/// Offerings: the chests of a day, and premium time.
class Videzevud : public VillageBuilding {
public:
    Videzevud() : VillageBuilding(VillageBuildingType::Videzevud) {}

    base::DateTime PremiumAccountEndTime() const { return m_premiumAccountEndTime; }
    bool IsPremiumAccount() const;
    void ReceivePremiumAccountTime(int32_t hours);
    void PurchasePremiumAccountTimeBySupport(int32_t hoursCount);

    /// What is in the chest of a level, from 0, for a league.
    static VidezevudChest GenerateNextChest(int32_t chestLevel, int32_t leagueNumber, bool canGenerateMaterials,
                                            bool canGenerateRunes);
    /// Victories open chests.
    void AddChestOpenPoints(int32_t value);
    void SyncLeagueNumber();

private:
    base::DateTime m_premiumAccountEndTime;
};
