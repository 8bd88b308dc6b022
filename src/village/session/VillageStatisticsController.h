#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/Statistics.h"
#include "village/Forward.h"

/// Counts what a player does in his village, and keeps his record of it up to date.
class VillageStatisticsController : public base::Object {
public:
    ActionNative<VillageStatisticsActionType, int64_t> EventStatisticsChanged; ///< what it is now

    void Init(::VillageController& village);
    void DeInit();

    // What the village host counts, which alone knows of these.
    void HireCharacter() { Add(VillageStatisticsActionType::TotalHireCharacters, 1); }
    void FireCharacter() { Add(VillageStatisticsActionType::TotalFireCharacters, 1); }
    void ThrowDice(int32_t countOfDices) { Add(VillageStatisticsActionType::TotalThrowDice, countOfDices); }
    void DroppedSix() { Add(VillageStatisticsActionType::TotalDroppedSix, 1); }
    void GivenLikes(int32_t likesCount) { Add(VillageStatisticsActionType::TotalGivenLikes, likesCount); }
    void ItemDestroyed() { Add(VillageStatisticsActionType::TotalDestroyItems, 1); }
    void GlyphDestroyed() { Add(VillageStatisticsActionType::TotalDestroyGlyph, 1); }
    /// Takes the levels of the buildings.
    void SyncStatisticItems();

private:
    void OnItemCreated(const EquipmentItemDesc&) { Add(VillageStatisticsActionType::TotalCreateItems, 1); }
    void OnGlyphCreated(const GlyphTypeDesc&) { Add(VillageStatisticsActionType::TotalCreateGlyph, 1); }
    void OnDrakkarHeadBought(const DrakkarHeadBalanceDesc&, bool) {
        Add(VillageStatisticsActionType::TotalBoughtdrakarHeads, 1);
    }
    void OnUpgradeFinished(VillageBuilding& building, bool isFinished);
    void Add(VillageStatisticsActionType type, int64_t delta);
    void Set(VillageStatisticsActionType type, int64_t value);

    base::Ptr<::VillageController> m_villageController;
    ZR_Core::PlayerVillageStatisticDesc
        m_counted; // here: into the record of a client its host also writes, perhaps first
    Subscriptions m_subscriptions;
};
