/*
 * Declares the live loot tally of an account and the records that carry it to joining players. The
 * tally separates what was looted from what was robbed, but both kinds raise the same gold and
 * silver events. The records hold the four totals, the materials and the runes; the building count
 * and the keys are not part of them.
 */
#pragma once

#include "game/battle/loot/LootObject.h"
#include "game/battle/world/Keys.h"

namespace ZR_Core::Loot {

using LootedMaterials = BXDictionary<MaterialType, BXDictionary<MaterialQuality, MaterialDesc>>;
using LootedRunes = BXDictionary<RuneType, RuneDesc>;

/// The loot that an account has collected so far. Sent to players who join a running battle.
struct AccountLootInfo {
    int32_t AccountID = -1;
    int32_t TotalLootGoldCount = 0;
    int32_t TotalLootSilverCount = 0;
    int32_t TotalRobbedGoldCount = 0;
    int32_t TotalRobbedSilverCount = 0;
    Loot::LootedMaterials LootedMaterials;
    Loot::LootedRunes LootedRunes;
    WIRE_RECORD(AccountLootInfo)
};

// Filled by LootController::GetLootInfo with one entry per account and read back by SyncLoot.
struct LootInfo {
    BXList<AccountLootInfo> AccountLootInfos;
    WIRE_RECORD(LootInfo)
};

/// The loot that the characters of an account collect in a battle. Subscribes to the characters by itself.
class AccountLootItem : public base::Object {
public:
    // Only stores the player. Nothing is counted until Init has subscribed to the characters.
    explicit AccountLootItem(::SessionInfo& sessionInfo) : SessionInfoPlayer(&sessionInfo) {}

    ActionNative<AccountLootItem&, int32_t> EventGoldCountChanged; ///< the difference
    ActionNative<AccountLootItem&, int32_t> EventSilverCountChanged;
    ActionNative<AccountLootItem&, const BXList<MaterialDesc>&> EventLootedMaterialsChanged; ///< the new materials
    ActionNative<AccountLootItem&, const BXList<RuneDesc>&> EventLootedRunesChanged;
    // Raised for loot objects only. Grails and buildings show up just in the count, material and
    // rune events.
    ActionNative<AccountLootItem&, LootObject&> EventLootObjectCollected;

    const base::Ptr<::SessionInfo> SessionInfoPlayer;
    // Counts each entry into a building before the battle is decided, even if the building gave no
    // loot.
    int32_t TotalBuildingsLooted = 0;
    int32_t TotalLootGoldCount = 0; ///< from bags and grails
    // Silver lost on death is taken from here, although the loss is computed from the looted and
    // robbed silver together. With 10 looted and 90 robbed, a loss of 50 leaves -40 here and a
    // correct sum of 50. So this value alone can be negative.
    int32_t TotalLootSilverCount = 0;
    int32_t TotalRobbedGoldCount = 0; ///< from houses
    int32_t TotalRobbedSilverCount = 0;
    int32_t TotalGoldCount() const { return TotalLootGoldCount + TotalRobbedGoldCount; }
    int32_t TotalSilverCount() const { return TotalLootSilverCount + TotalRobbedSilverCount; }
    Loot::LootedMaterials LootedMaterials;
    Loot::LootedRunes LootedRunes;
    // Filled by LootController::PickUpKey.
    BXList<base::Ptr<Interactive::Key>> Keys;

    void Init();
    // Ends the counting, but the totals stay readable.
    void DeInit() { m_characters.Stop(); }
    void ChangeLootGoldCount(int32_t count) { Change(TotalLootGoldCount, count, EventGoldCountChanged); }
    void ChangeLootSilverCount(int32_t count) { Change(TotalLootSilverCount, count, EventSilverCountChanged); }
    void ChangeRobbedGoldCount(int32_t count) { Change(TotalRobbedGoldCount, count, EventGoldCountChanged); }
    void ChangeRobbedSilverCount(int32_t count) { Change(TotalRobbedSilverCount, count, EventSilverCountChanged); }
    void ChangeLootedMaterials(const BXList<MaterialDesc>& materials);
    void ChangeLootedRunes(const BXList<RuneDesc>& runes);

private:
    // `event` has to match the currency of `count`, since handlers get only the difference.
    void Change(int32_t& count, int32_t change, const ActionNative<AccountLootItem&, int32_t>& event);
    void OnLootObjectCollected(Character& character, LootObject& loot);
    void OnEnteredBuilding(Character& character, RobBuilding& building);
    void OnGrailCollected(CharacterHuman& character, Grail& grail);

    RegistrySubscriber<CharacterHuman> m_characters;
};

}

using ZR_Core::Loot::AccountLootInfo;
using ZR_Core::Loot::AccountLootItem;
using ZR_Core::Loot::LootInfo;
