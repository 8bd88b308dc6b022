#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/Statistics.h"
#include "village/Forward.h"

/// Counts what a player does in the village, and keeps the player's statistics up to date.
class VillageStatisticsController : public base::Object {
public:
    ActionNative<VillageStatisticsActionType, int64_t> EventStatisticsChanged; ///< the new value

    void Init(::VillageController& village);
    void DeInit();

    // Called only by the village host, which sends the new values to the client.
    void HireCharacter() { Add(VillageStatisticsActionType::TotalHireCharacters, 1); }
    void FireCharacter() { Add(VillageStatisticsActionType::TotalFireCharacters, 1); }
    void ThrowDice(int32_t countOfDices) { Add(VillageStatisticsActionType::TotalThrowDice, countOfDices); }
    void DroppedSix() { Add(VillageStatisticsActionType::TotalDroppedSix, 1); }
    void GivenLikes(int32_t likesCount) { Add(VillageStatisticsActionType::TotalGivenLikes, likesCount); }
    void ItemDestroyed() { Add(VillageStatisticsActionType::TotalDestroyItems, 1); }
    void GlyphDestroyed() { Add(VillageStatisticsActionType::TotalDestroyGlyph, 1); }

    /// Updates the statistics that show the levels of buildings.
    void SyncStatisticItems();

private:
    void OnItemCreated(const EquipmentItemDesc&) { Add(VillageStatisticsActionType::TotalCreateItems, 1); }
    void OnGlyphCreated(const GlyphTypeDesc&, int32_t count) {
        Add(VillageStatisticsActionType::TotalCreateGlyph, count);
    }
    void OnDrakkarHeadBought(const DrakkarHeadBalanceDesc&, bool) {
        Add(VillageStatisticsActionType::TotalBoughtdrakarHeads, 1);
    }
    void OnUpgradeFinished(VillageBuilding& building, bool isFinished);
    void Add(VillageStatisticsActionType type, int64_t delta);
    void Set(VillageStatisticsActionType type, int64_t value);

    base::Ptr<::VillageController> m_villageController;
    // The values to which `Add` adds. It doesn't use those of VillageController::PlayerVillageStatisticDesc: in the
    // client, a message from the host may already have counted the same action there.
    ZR_Core::PlayerVillageStatisticDesc m_statistics;
    Subscriptions m_subscriptions;
};
