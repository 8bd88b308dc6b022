#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/records/AccountRecords.h"
#include "village/buildings/VillageBuilding.h"

constexpr bool IsLocked(const VidezevudChest& chest) { return chest.State == ChestState::Locked; }
constexpr bool IsClosed(const VidezevudChest& chest) { return chest.State == ChestState::Closed; }
constexpr bool IsOpened(const VidezevudChest& chest) { return chest.State == ChestState::Opened; }
constexpr bool CanOpen(const VidezevudChest& chest) { return IsClosed(chest) && !chest.IsInactive; }
constexpr bool HasSacks(const VidezevudChest& chest) {
    return chest.MaterialsSackCount > 0 || chest.RunesSackCount > 0;
}

/// Offerings: the chests of a day, and premium time.
///
/// The chests stand in a row. Victories unlock them one after another: locked, closed, and opened by the player. Each
/// day brings new ones. What is in them depends on the league, and on whether the player has a use for it.
class Videzevud : public VillageBuilding {
public:
    Videzevud() : VillageBuilding(VillageBuildingType::Videzevud) {}

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void DeInit() override;
    void Pack(VillageBuildingDesc& desc) const override;
    void Tick() override;

    // ---- Chests

    ActionNative<> EventChestsStateUpdated;
    ActionNative<const VidezevudChest&> EventChestUnlocked;
    ActionNative<const VidezevudChest&> EventChestCollected;
    ActionNative<> EventSacksAdded;                     ///< to the chests, before the building opens that needs them
    ActionNative<const VidezevudChest&> EventChestLeft; ///< he could have opened it until the day ended

    const BXList<VidezevudChest>& AllChests() const { return m_allChests; } ///< by level, from 0
    int32_t CountOpenPoints() const { return m_countOpenPoints; }           ///< victories of the day
    base::DateTime VidezevudOfferingsFinishTime() const;                    ///< when the next chests come
    void SetVidezevudOfferingsFinishTime(base::DateTime time);

    bool HasLockedChests() const; ///< more victories would unlock one
    bool HasClosedChests() const { return m_allChests.Exists(IsClosed); }
    bool HasOpenedChests() const { return m_allChests.Exists(IsOpened); }
    bool HasNotOpenedChests() const { return !IsAllChestsCollected(); }
    bool IsAllChestsCollected() const { return std::ranges::all_of(m_allChests, IsOpened); }
    /// 0 when none is locked.
    int32_t PointsUntilNextUnlocked() const;
    /// Throws ArgumentOutOfRangeException when there are no chests yet.
    const VidezevudChest& GetFirstReadyForOpenElseLastChest() const;

    void AddChestOpenPoints(int32_t value);
    /// Throws InvalidOperationException unless there is one chest of the level.
    void OpenChest(int32_t chestLevel);
    void CollectChestContent(const VidezevudChest& chest);
    /// What the host has.
    void SyncChestsState(const BXList<VidezevudChest>& chests, int32_t countPoints,
                         base::TimeSpan untilNextGenerationTime);
    void UpdateChestsState();

    // ---- New chests

    /// What is in the chest of a level, for a league.
    static VidezevudChest GenerateNextChest(int32_t chestLevel, int32_t leagueNumber, bool canGenerateMaterials,
                                            bool canGenerateRunes);
    /// A new day begins.
    void TimeForGenerateNewChests();
    /// From a level on. With `needSaveChestState` they are as far as the old ones.
    void RegenerateChests(int32_t firstChestIndex, bool needSaveChestState);
    void GenerateNewChestsExternal() {} ///< the chests of other sources, of which there are none
    /// Whether one is closed, and the first one that is.
    bool NeedRegenerate(int32_t& chestIndex) const;

    /// From now on another league and new buildings change the chests. For the host: clients take its chests.
    void SubscribeOnEvents();
    void UnsubscribeFromEvents() { m_subscriptions.Clear(); }
    void OnBattlePointsChanged() { OnLeagueMayHaveChanged(); }
    void OnTrophiesChanged() { OnLeagueMayHaveChanged(); }
    void OnTutorialPackageFinished(int32_t packageID);
    void OnTaskCompleted(int32_t taskID);
    int32_t PrevLeagueNumber() const { return m_prevLeagueNumber; }
    void SyncLeagueNumber();

    // ---- Premium time. More of it begins when the present time ends.

    ActionNative<bool, base::DateTime> EventPremiumAccountStatusUpdated; ///< whether he has it, until when
    ActionNative<const PremiumAccountPurchaseDesc&> EventPremiumAccountTimeBought;
    ActionNative<> EventPremiumAccountTimeReceived;

    base::DateTime PremiumAccountEndTime() const { return m_premiumAccountEndTime; }
    bool IsPremiumAccount() const;
    bool IsPremiumExpirationEventInvoked() const { return m_isPremiumExpirationEventInvoked; }
    bool CanBuyPremiumTime(const PremiumAccountPurchaseDesc& offer) const;
    void PurchasePremiumAccountTime(int32_t hoursCount);
    void PurchasePremiumAccountTime(base::DateTime premiumAccountEndTime);
    void PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& desc, bool changeMoney);
    void ReceivePremiumAccountTime(int32_t hours);
    void PurchasePremiumAccountTimeBySupport(int32_t hoursCount) { PurchasePremiumAccountTime(hoursCount); }

private:
    void Regenerate(int32_t firstChestIndex, bool needSaveChestState, bool needSaveOpenedChests);
    void OnLeagueMayHaveChanged();

    BXList<VidezevudChest> m_allChests;
    int32_t m_countOpenPoints = 0;
    int32_t m_prevLeagueNumber = 0;
    base::DateTime m_premiumAccountEndTime;
    bool m_isPremiumExpirationEventInvoked = false;
    Subscriptions m_subscriptions;
};
