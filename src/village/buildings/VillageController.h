#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/Statistics.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The reason for a change of silver or gold, for screens and reports.
struct ResourceChangedDetailedInfo {
    ResourceChangeReason Reason{};
    std::string SourceID; ///< the cause, in a format that depends on the reason; may be empty
    std::string SourceDetails;
};
/// The place for a hero that the player has bought: on the ship or among the raiders.
ENUM(AnalyticsSourceType, int32_t, Drakkar, Raid)

/// The state of a village: silver and gold, points and levels, and the player's counters and dates. Owns the buildings,
/// the inventories and the stores.
class VillageController : public base::Object {
public:
    explicit VillageController(VillageSessionBase& session);
    ~VillageController() override;

    void Init(const VillageSessionDesc& desc);
    void PostInit();
    void Tick();
    void DeInit();
    bool Inited() const { return m_inited; }
    void Pack(VillageSessionDesc& desc) const;

    VillageSessionBase& Session;

    // In the order of their construction.
    const base::Ref<::InventoryEquip> InventoryEquip;
    const base::Ref<::InventoryJunk> InventoryJunk;
    const base::Ref<::ResourceConverter> ResourceConverter;
    const base::Ref<::VillageBuildingsController> VillageBuildingsController;
    const base::Ref<::VillageStatisticsController> VillageStatisticsController;
    const base::Ref<::StoreController> StoreController;
    const base::Ref<::TrialCharactersController> TrialCharactersController;
    /// Created by the constructor of the derived class, or by the code that creates this object.
    base::Ref<::PersonalOffersController> PersonalOffersController;

    // Throw KeyNotFoundException before Init.
    ::GreatHall& GreatHall() const;
    ::Smithy& Smithy() const;
    ::Shrine& Shrine() const;
    ::Arsenal& Arsenal() const;
    ::Drakkar& Drakkar() const;
    ::Knorr& Knorr() const;
    ::Shipyard& Shipyard() const;
    ::Videzevud& Videzevud() const;

    // ---- Silver and gold. Callers have to check first that there is enough, because these functions don't.

    int32_t Silver() const { return m_silver; }
    int32_t Gold() const { return m_gold; }
    ActionNative<int32_t, int32_t, const ResourceChangedDetailedInfo&> EventSilverChanged; ///< new amount, change
    ActionNative<int32_t, int32_t, const ResourceChangedDetailedInfo&> EventGoldChanged;

    int32_t GetResourceCount(ResourceType type) const;
    bool HasResourceCount(ResourceType type, int32_t count) const;
    /// True if the player has this amount, or enough gold to buy that much silver.
    bool HasEnoughtResourceOrEquivalentPremium(ResourceType type, int32_t count) const;
    /// Returns false for an unknown currency.
    bool ChangeResourceCount(ResourceType type, int32_t delta, ResourceChangeReason reason, std::string sourceId = {},
                             std::string sourceDetails = {});
    /// Does the same as ChangeResourceCount.
    bool ChangeResourceCountClient(ResourceType type, int32_t delta, ResourceChangeReason reason) {
        return ChangeResourceCount(type, delta, reason);
    }

    // ---- Levels

    int32_t BattlePoints() const { return m_battlePoints; }
    int32_t Level() const { return m_level; }
    ActionNative<> EventBattlePointsChanged;
    ActionNative<int32_t> EventLevelChanged;
    void AddBattlePoints(int32_t count);

    int32_t VIPPoints() const { return m_vipPoints; }
    /// The points that the player has already been shown.
    int32_t PrevVIPPoints() const { return m_prevVIPPoints; }
    ActionNative<int32_t> EventVIPPointsChanged; ///< the change
    void AddVIPPoints(int32_t count);
    /// Like AddVIPPoints, but also gives the player what a new VIP status includes, such as dice throws for heroes.
    void UpdateVIPPoints(int32_t change);
    void UpdatePrevVIPPoints() { m_prevVIPPoints = m_vipPoints; }

    // ---- Hero slots

    // The numbers of bought slots.
    int32_t AdditionalRaidCharacterSlotCount = 0;
    int32_t AdditionalDrakkarCharacterSlotCount = 0;
    ActionNative<bool> EventAdditionalCharacterSlotsCountChanged; ///< whether the new slot is on the ship
    bool IsRaidAvalible() const;
    bool CanAddCharacterSlot(bool isDrakkarSlot) const;
    int32_t NextCharacterSlotCost(bool isDrakkarSlot) const;
    bool CanBuyCharacterSlot(bool isDrakkarSlot) const;
    void BuyAdditionalCharacterSlot(bool isDrakkarSlot);
    void AddAdditionalCharacterSlot(bool isDrakkarSlot);

    // ---- Battles

    ZR_Core::PlayerStatisticDesc PlayerStatisticDesc;
    ZR_Core::PlayerVillageStatisticDesc PlayerVillageStatisticDesc;
    ActionNative<const PlayerBattleRewardDesc&> EventBattleEnded;
    ActionNative<const ZR_Core::PlayerStatisticDesc&> EventStatisticChanged;

    /// With `updateVidezevud`, a victory counts towards the next chest.
    void ApplyBattleReward(const PlayerBattleRewardDesc& reward, std::optional<int32_t> battleId, bool updateVidezevud);
    void ApplyLeagueReward(const LeagueRewardDesc& desc, std::optional<int32_t> battleId);
    void AddPlayerStatistics(const ZR_Core::PlayerStatisticDesc::Counters& deltas, const StatisticsDesc& glyphUses,
                             int32_t maxTrophiesPerBattle, int32_t maxValorPerBattle, bool isPlayedRaid,
                             bool isWonRaid);
    void AddPlayerStatistics(StatisticsActionType type, int64_t value);
    void ChangePlayerStatisticDesc(const ZR_Core::PlayerStatisticDesc& desc);

    // ---- New items and heroes. Only the host handles these events, and then creates the item or hero

    ActionNative<const EquipmentItemDesc&, bool> EventItemCreated;            ///< whether a slot was reserved for it
    ActionNative<const EquipmentItemDesc&, int32_t> EventItemCreatedInSmithy; ///< the process ID: the smith's index
    /// Raised when a reward needs a new hero: type, level, whether it has the best luck, equipment.
    ActionNative<CharacterType, int32_t, bool, const BXList<base::Ref<EquipmentItemDesc>>&,
                 const Analytics::AddCharacterInfo&>
        EventAddCharacter;
    /// With `reservesSlot`, a slot is reserved for the item until it arrives.
    void CreateItem(const EquipmentItemDesc& item, bool reservesSlot);
    void CreateItemInSmithy(const EquipmentItemDesc& item, int32_t processID);

    // ---- Comics

    BXList<int32_t> OpenedComicEpisodes;
    ActionNative<int32_t> EventComicEpisodeOpened;
    int32_t OpenedComicEpisodesCount() const { return OpenedComicEpisodes.Count(); }
    bool IsComicEpisodeOpened(int32_t episodeID) const { return OpenedComicEpisodes.Contains(episodeID); }
    void OpenComicsForCharacter(PremiumCharacterType type);
    void OpenComicEpisode(int32_t episodeID);

    // ---- Premium time

    bool FreeBlessingShouldBeStartedAfterBattle = false;
    ActionNative<int32_t> EventBlessingOfferReceived; ///< hours
    bool IsPremiumAccount() const;
    base::DateTime PremiumAccountEndTime() const;
    /// Throws KeyNotFoundException for an unknown offer.
    static const PremiumAccountPurchaseDesc& GetPremiumDescById(int32_t id);
    virtual void StartFreeBlessing(int32_t blessingHours);
    /// Starts the free blessing that was offered before this battle, if there is one.
    void StartOfferedBlessing(const PlayerBattleRewardDesc& battle);

    // ---- State of other classes

    int32_t AccountID = 0;
    int32_t DrakkarHeadId = 0;        ///< has no effect: the figurehead is in Drakkar()
    int32_t CountChangeDailyTask = 0; ///< daily tasks that the player can still exchange today
    base::DateTime DailyTasksFinishTime;
    int32_t BoughtCharactersCount = 0;
    int32_t BattleGroupID = 0;
    bool IsInBattleGroup() const { return BattleGroupID > 0; }
    BXList<int32_t> ProcessedTrialCharactersShares; ///< current promotions that were handled already
    base::DateTime LeaderboardsInactiveTime;        ///< the player leaves the rankings then, unless they play again
    base::DateTime VidezevudOfferingsFinishTime;
    base::DateTime VKFriendsUpdateTime;
    int32_t VKInvitedFriendsCount = 0;
    base::DateTime ReplayRegionChatTimeout; ///< when the player can share the next replay in the regional chat

    int32_t FreeRenameCount() const { return m_freeRenameCount; }
    /// Ignores a negative count.
    void SetFreeRenameCount(int32_t count) {
        if (count >= 0) m_freeRenameCount = count;
    }

    bool IsEmailConfirmed() const { return m_isEmailConfirmed; }
    ActionNative<bool> EventEmailConfirmed;
    void ConfirmEmail();

private:
    const int32_t* FindResource(ResourceType type) const;
    void ApplyBattleReward(const BattleRewardDesc& reward, const std::string& battleId, const std::string& arena);
    void OfferFreeBlessing(bool isPending, base::DateTime prevLastLogin);

    bool m_inited = false;
    int32_t m_silver = 0;
    int32_t m_gold = 0;
    int32_t m_battlePoints = 0;
    int32_t m_level = 0;
    int32_t m_vipPoints = 0;
    int32_t m_prevVIPPoints = 0;
    int32_t m_freeRenameCount = 0;
    bool m_isEmailConfirmed = false;
    base::DateTime m_blessingOfferTime; // earlier battles, whose results were still waiting, don't start the blessing
};
