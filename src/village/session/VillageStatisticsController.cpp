/*
 * Turns events of the village's buildings into statistics. Counters grow through Add, while
 * building levels are written as they are; both ways end in Set, which updates two records and
 * raises the event. Init must come first, because Set needs the village.
 */
#include "village/session/VillageStatisticsController.h"

#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"

namespace {
/// The statistics that show the levels of buildings.
constexpr std::pair<VillageBuildingType, VillageStatisticsActionType> LevelStatistics[] = {
    {VillageBuildingType::GreatHall, VillageStatisticsActionType::TotalLevelGreatHall},
    {VillageBuildingType::Smithy, VillageStatisticsActionType::TotalLevelSmithy},
    {VillageBuildingType::Shrine, VillageStatisticsActionType::TotalLevelShrine},
    {VillageBuildingType::Drakkar, VillageStatisticsActionType::TotalLevelDrakar},
};
}

void VillageStatisticsController::Init(::VillageController& village) {
    m_villageController = &village;
    m_statistics = village.PlayerVillageStatisticDesc; // a copy: messages from the host also change the original
    m_subscriptions.Add(village.Smithy().EventItemCreated, Method<&VillageStatisticsController::OnItemCreated>(this));
    m_subscriptions.Add(village.Shrine().EventGlyphCreated, Method<&VillageStatisticsController::OnGlyphCreated>(this));
    m_subscriptions.Add(village.Knorr().EventDrakkarHeadBought,
                        Method<&VillageStatisticsController::OnDrakkarHeadBought>(this));
    // All these buildings share one handler, which finds the right statistic by the building's
    // type.
    for (const auto& [building, counter] : LevelStatistics)
        m_subscriptions.Add(village.VillageBuildingsController->GetBuilding(building).EventUpgradeFinished,
                            Method<&VillageStatisticsController::OnUpgradeFinished>(this));
    // Brings the stored levels in line with the actual buildings. It raises EventStatisticsChanged
    // for each of them, even if the value is the same.
    SyncStatisticItems();
}

void VillageStatisticsController::DeInit() {
    // Must happen before the pointer is cleared: an event that arrived in between would make Set
    // use a null village.
    m_subscriptions.Clear();
    m_villageController = nullptr;
}

void VillageStatisticsController::SyncStatisticItems() {
    for (const auto& [building, counter] : LevelStatistics)
        OnUpgradeFinished(m_villageController->VillageBuildingsController->GetBuilding(building), /*isFinished*/ true);
}

// Writes the level itself instead of adding 1, so repeated calls do no harm: a smithy of level 4
// gives 4 each time. Buildings outside the table change nothing.
void VillageStatisticsController::OnUpgradeFinished(VillageBuilding& building, bool) {
    for (const auto& [type, counter] : LevelStatistics)
        if (type == building.BuildingType()) Set(counter, building.Level());
}

void VillageStatisticsController::Add(VillageStatisticsActionType type, int64_t delta) {
    // Suppose that our copy has 5 and a message from the host has already raised the village's
    // record to 6. Adding 1 then writes 6 to both, not 7.
    Set(type, m_statistics.GetStatisticsValue(type) + delta);
}
void VillageStatisticsController::Set(VillageStatisticsActionType type, int64_t value) {
    m_statistics.SetStatisticValue(type, value);
    m_villageController->PlayerVillageStatisticDesc.SetStatisticValue(type, value);
    EventStatisticsChanged.SafeInvoke(type, value);
}
