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

/// Offerings: the daily chests and premium time.
///
/// The chests form a row. Victories unlock them one after another: each chest is first locked, then closed, and finally
/// opened by the player. There are new chests every day. Their content depends on the league, and on whether the player
/// can use it.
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
    ActionNative<> EventSacksAdded; ///< the chests now have sacks, because the player has earned the smithy or shrine
    ActionNative<const VidezevudChest&> EventUnopenedChestExpired; ///< the day ended before the player opened it

    const BXList<VidezevudChest>& AllChests() const { return m_allChests; } ///< by level, from 0
    int32_t CountOpenPoints() const { return m_countOpenPoints; }           ///< victories of this day
    base::DateTime VidezevudOfferingsFinishTime() const;                    ///< when the next chests appear
    void SetVidezevudOfferingsFinishTime(base::DateTime time);

    bool HasLockedChests() const; ///< true if more victories would unlock one
    bool HasClosedChests() const { return m_allChests.Exists(IsClosed); }
    bool HasOpenedChests() const { return m_allChests.Exists(IsOpened); }
    bool HasNotOpenedChests() const { return !IsAllChestsCollected(); }
    bool IsAllChestsCollected() const { return std::ranges::all_of(m_allChests, IsOpened); }
    /// 0 if no chest is locked.
    int32_t PointsUntilNextUnlocked() const;
    /// Returns the first chest that isn't opened yet, even if it is still locked. If all are opened, returns the last
    /// one. Throws ArgumentOutOfRangeException if there are no chests yet.
    const VidezevudChest& GetFirstReadyForOpenElseLastChest() const;

    void AddChestOpenPoints(int32_t value);
    /// Throws InvalidOperationException unless exactly one chest has this level.
    void OpenChest(int32_t chestLevel);
    void CollectChestContent(const VidezevudChest& chest);
    /// Replaces the chests with those of the host.
    void SyncChestsState(const BXList<VidezevudChest>& chests, int32_t countPoints,
                         base::TimeSpan untilNextGenerationTime);
    /// Unlocks the chests that the player has enough victories for, and raises EventChestsStateUpdated.
    void UpdateChestsState();

    // ---- New chests

    /// Returns a chest of this level with the content for this league.
    static VidezevudChest GenerateNextChest(int32_t chestLevel, int32_t leagueNumber, bool canGenerateMaterials,
                                            bool canGenerateRunes);
    /// Starts a new day.
    void TimeForGenerateNewChests();
    /// Replaces the chests from this index on. With `needSaveChestState`, they keep the state of the old ones.
    void RegenerateChests(int32_t firstChestIndex, bool needSaveChestState);
    void GenerateNewChestsExternal() {} ///< never called, and does nothing
    /// When the player's league changes, the first closed chest and the unopened ones after it get new contents. Sets
    /// `chestIndex` to the index of that closed chest, or returns false if no chest is closed.
    bool NeedRegenerate(int32_t& chestIndex) const;

    /// From now on, changes of the league and new buildings update the chests. Only for the host, since clients
    /// receive the chests from it.
    void SubscribeOnEvents();
    void UnsubscribeFromEvents() { m_subscriptions.Clear(); }
    /// These two check whether the league has changed. It depends on trophies and on the number of battles, and each
    /// battle brings battle points.
    void OnBattlePointsChanged() { CheckLeagueChange(); }
    void OnTrophiesChanged() { CheckLeagueChange(); }
    void OnTutorialPackageFinished(int32_t packageID);
    void OnTaskCompleted(int32_t taskID);
    int32_t PrevLeagueNumber() const { return m_prevLeagueNumber; }
    /// Sets PrevLeagueNumber to the current league, so that only later changes update the chests.
    void SyncLeagueNumber();

    // ---- Premium time. New hours are added to those that are left.

    ActionNative<bool, base::DateTime> EventPremiumAccountStatusUpdated; ///< whether it is active, until when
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
    /// For rewards, in spite of its name.
    void PurchasePremiumAccountTimeBySupport(int32_t hoursCount) { PurchasePremiumAccountTime(hoursCount); }

private:
    void Regenerate(int32_t firstChestIndex, bool needSaveChestState, bool needSaveOpenedChests);
    void CheckLeagueChange();

    BXList<VidezevudChest> m_allChests;
    int32_t m_countOpenPoints = 0;
    int32_t m_prevLeagueNumber = 0;
    base::DateTime m_premiumAccountEndTime;
    bool m_isPremiumExpirationEventInvoked = false;
    Subscriptions m_subscriptions;
};
