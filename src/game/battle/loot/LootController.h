#pragma once

#include "game/battle/loot/AccountLootItem.h"
#include "game/data/kinds/Metagame.h"

#include <deque>

namespace ZR_Core::Controllers {

using Interactive::LootRespawnData;
using Loot::AccountLootItem;
using Loot::LootInfo;

/// The loot that accounts have collected in a battle, and the loot that dying characters drop.
class LootController : public base::Object {
public:
    ActionNative<LootRespawnData&> EventLootObjectDropped;
    ActionNative<Interactive::InteractiveObjectRespawnData&> EventThorHammerDropped;
    ActionNative<Character&, const PunchInfo&, int32_t> EventCharacterDroppedSilverOnDead;
    // Raised for all accounts.
    ActionNative<AccountLootItem&, int32_t> EventGoldCountChanged;
    ActionNative<AccountLootItem&, int32_t> EventSilverCountChanged;
    ActionNative<AccountLootItem&, const BXList<MaterialDesc>&> EventLootedMaterialsChanged;
    ActionNative<AccountLootItem&, const BXList<RuneDesc>&> EventLootedRunesChanged;
    ActionNative<AccountLootItem&, LootObject&> EventLootObjectCollected;
    ActionNative<int32_t, Key&, bool> EventPickUpKey; ///< true if the key was collected before this client joined

    bool DropLootAfterDead = true;

    void Init(BattleController& battleController);
    void DeInit();
    void Tick() {}

    // The loot of an account. These throw KeyNotFoundException for an account that doesn't take part.
    AccountLootItem& GetAccountLootItem(int32_t accountID) const { return *m_lootByAccount[accountID]; }
    int32_t GetCountTotalGold(int32_t accountID) const { return GetAccountLootItem(accountID).TotalGoldCount(); }
    int32_t GetCountTotalSilver(int32_t accountID) const { return GetAccountLootItem(accountID).TotalSilverCount(); }
    int32_t GetCountRobbedGold(int32_t accountID) const { return GetAccountLootItem(accountID).TotalRobbedGoldCount; }
    int32_t GetCountRobbedSilver(int32_t accountID) const {
        return GetAccountLootItem(accountID).TotalRobbedSilverCount;
    }
    int32_t GetCountLootedBuildings(int32_t accountID) const {
        return GetAccountLootItem(accountID).TotalBuildingsLooted;
    }
    const BXList<base::Ptr<Key>>& GetCollectedKeys(int32_t accountID) const {
        return GetAccountLootItem(accountID).Keys;
    }
    BXList<MaterialDesc> GetCollectedMaterials(int32_t accountID) const;
    BXList<RuneDesc> GetCollectedRunes(int32_t accountID) const;
    int32_t GetTotalCollectedMaterialsCount(int32_t accountID) const;
    int32_t GetTotalCollectedMaterialsCount(int32_t accountID, MaterialType type) const;
    int32_t GetTotalCollectedRunesCount(int32_t accountID) const;
    /// The silver that the player would lose if one of their characters died now. The caller has to treat amounts below
    /// PlayerMinDroppedSilverCount as 0.
    int32_t GetPlayerDroppedSilverCount(int32_t accountID) const;

    int32_t GetTotalLootedSilverByTeam(const Team& team) const;
    /// The number of NPCs that can carry silver.
    int32_t GetTotalNPCCount() const;
    /// Chooses at random how much silver each NPC of the battle will drop.
    void RandomizeNPCLoot(ArenaType arena, int32_t battleLevel, int32_t botsCount);
    void PickUpKey(int32_t accountID, Key& key, bool isInvokedOnSync);

    // Returns the amount with the bonuses of the character's effects.
    static int32_t AddSilverLootModifier(const Character& character, int32_t baseSilverAmount);
    static int32_t AddGoldLootModifier(const Character& character, int32_t baseGoldAmount);

    // The loot data for a player who joins the battle.
    LootInfo GetLootInfo() const;
    void SyncLoot(const LootInfo& lootInfo);

private:
    void OnSessionInfoPlayerAdded(SessionInfoPlayer& player);
    void OnSessionInfoPlayerRemoved(SessionInfoPlayer& player);
    void OnCharacterDead(Character& character, const PunchInfo& punch);
    /// Returns the silver that the player has lost.
    int32_t DropLootIfNeeded(Character& character);
    void DropThorHammer(Character& character);
    base::Ref<LootRespawnData> CreatePlayerLoot(const Character& character, const LevelGoodsDesc& goods);
    /// Lancelots are the knights among the NPCs. CreateNPCLoot is for all others.
    base::Ref<LootRespawnData> CreateLancelotLoot(const Character& character, const LevelGoodsDesc& goods) const;
    base::Ref<LootRespawnData> CreateNPCLoot(const Character& character);

    base::Ptr<BattleController> m_battleController;
    BXDictionary<int32_t, base::Ref<AccountLootItem>> m_lootByAccount;
    std::deque<int32_t> m_npcLootQueue; // silver amounts, one per NPC
    RegistrySubscriber<CharacterHuman> m_characters;
};

}
