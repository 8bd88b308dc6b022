#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/Statistics.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// Why a currency has changed, for those who show or report it.
struct ResourceChangedDetailedInfo {
    ResourceChangeReason Reason{};
    std::string SourceID; ///< what caused it, in words of the reason; empty for nothing
    std::string SourceDetails;
};
ENUM(AnalyticsSourceType, int32_t, Drakkar, Raid)

/// What a village is worth: silver and gold, points and levels, and the counters and dates of its player. Has the
/// buildings, the inventories and the stores.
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

    // In the order in which they are made.
    const base::Ref<::InventoryEquip> InventoryEquip;
    const base::Ref<::InventoryJunk> InventoryJunk;
    const base::Ref<::ResourceConverter> ResourceConverter;
    const base::Ref<::VillageBuildingsController> VillageBuildingsController;
    const base::Ref<::VillageStatisticsController> VillageStatisticsController;
    const base::Ref<::StoreController> StoreController;
    const base::Ref<::TrialCharactersController> TrialCharactersController;
    /// Made by the constructor of the derived class, or by whoever makes this one.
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

    // ---- Silver and gold. Callers must check first whether there is enough: these functions don't.

    int32_t Silver() const { return m_silver; }
    int32_t Gold() const { return m_gold; }
    ActionNative<int32_t, int32_t, const ResourceChangedDetailedInfo&> EventSilverChanged; ///< now, by how much
    ActionNative<int32_t, int32_t, const ResourceChangedDetailedInfo&> EventGoldChanged;

    int32_t GetResourceCount(ResourceType type) const;
    bool HasResourceCount(ResourceType type, int32_t count) const;
    /// Whether he has so much, or gold for the whole price in silver.
    bool HasEnoughtResourceOrEquivalentPremium(ResourceType type, int32_t count) const;
    /// False for a currency that there isn't.
    bool ChangeResourceCount(ResourceType type, int32_t delta, ResourceChangeReason reason, std::string sourceId = {},
                             std::string sourceDetails = {});
    /// An amount that the host's answer tells.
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
    /// The points that he has been told of.
    int32_t PrevVIPPoints() const { return m_prevVIPPoints; }
    ActionNative<int32_t> EventVIPPointsChanged; ///< by how many
    void AddVIPPoints(int32_t count);
    /// His heroes may throw their dice as often as his new status lets them.
    void UpdateVIPPoints(int32_t change);
    void UpdatePrevVIPPoints() { m_prevVIPPoints = m_vipPoints; }

    // ---- Places for heroes

    int32_t AdditionalRaidCharacterSlotCount = 0; ///< bought, like the others
    int32_t AdditionalDrakkarCharacterSlotCount = 0;
    ActionNative<bool> EventAdditionalCharacterSlotsCountChanged; ///< whether on the drakkar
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
    void AddPlayerStatistics(const ZR_Core::PlayerStatisticDesc::Counters& deltas, const StatisticsDesc& deltaDesc,
                             int32_t maxTrophiesPerBattle, int32_t maxValorPerBattle, bool isPlayedRaid,
                             bool isWonRaid);
    void AddPlayerStatistics(StatisticsActionType type, int64_t value);
    void ChangePlayerStatisticDesc(const ZR_Core::PlayerStatisticDesc& desc);

    // ---- What comes from elsewhere: each asks for a place and is brought later

    ActionNative<const EquipmentItemDesc&, bool> EventItemCreated;            ///< whether a place was kept for it
    ActionNative<const EquipmentItemDesc&, int32_t> EventItemCreatedInSmithy; ///< the number of the process
    /// A reward wants a hero to be made: his type, his level, whether he has the best luck, what he wears.
    ActionNative<CharacterType, int32_t, bool, const BXList<base::Ref<EquipmentItemDesc>>&,
                 const Analytics::AddCharacterInfo&>
        EventAddCharacter;
    void CreateItem(const EquipmentItemDesc& item, bool needUnreserve);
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
    /// Throws KeyNotFoundException for an offer that there isn't.
    static const PremiumAccountPurchaseDesc& GetPremiumDescById(int32_t id);
    virtual void StartFreeBlessing(int32_t blessingHours);

    // ---- What others keep here

    int32_t AccountID = 0;
    int32_t DrakkarHeadId = 0;
    int32_t CountChangeDailyTask = 0;
    base::DateTime DailyTasksFinishTime;
    int32_t BoughtCharactersCount = 0;
    int32_t BattleGroupID = 0;
    bool IsInBattleGroup() const { return BattleGroupID > 0; }
    BXList<int32_t> ProcessedTrialCharactersShares;
    base::DateTime LeaderboardsInactiveTime;
    base::DateTime VidezevudOfferingsFinishTime;
    base::DateTime VKFriendsUpdateTime;
    int32_t VKInvitedFriendsCount = 0;
    base::DateTime ReplayRegionChatTimeout;

    int32_t FreeRenameCount() const { return m_freeRenameCount; }
    /// Leaves it as it is for a negative count.
    void SetFreeRenameCount(int32_t count) {
        if (count >= 0) m_freeRenameCount = count;
    }

    bool IsEmailConfirmed() const { return m_isEmailConfirmed; }
    ActionNative<bool> EventEmailConfirmed;
    void ConfirmEmail();

private:
    const int32_t* CountOf(ResourceType type) const;
    void ApplyBattleReward(const BattleRewardDesc& reward, const std::string& battleId, const std::string& arena);
    void OfferFreeBlessing(bool isStarted, base::DateTime prevLastLogin);

    bool m_inited = false;
    int32_t m_silver = 0;
    int32_t m_gold = 0;
    int32_t m_battlePoints = 0;
    int32_t m_level = 0;
    int32_t m_vipPoints = 0;
    int32_t m_prevVIPPoints = 0;
    int32_t m_freeRenameCount = 0;
    bool m_isEmailConfirmed = false;
};
