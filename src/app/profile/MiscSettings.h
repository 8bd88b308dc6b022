#pragma once

#include "core/events/Event.h"
#include "core/storage/IStorage.h"
#include "game/data/kinds/States.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"

ENUM(JoystickPanelVariant, int32_t, Classic, Modern)

/// What the player prefers, and what he has seen already, so that the same notice doesn't come twice. Dates keep no
/// fractions of a second and no kind. Save it with Profile::SaveMiscSettings.
class MiscSettings {
public:
    // ---- Preferences

    // Each of these setters raises its event, also when the value stays.
    bool VillageTitleDisplayEnabled() const noexcept { return m_villageTitleDisplayEnabled; }
    void SetVillageTitleDisplayEnabled(bool isEnabled); ///< the player's title in the village
    bool VillageSnowEffectsEnabled() const noexcept { return m_villageSnowEffectsEnabled; }
    void SetVillageSnowEffectsEnabled(bool isEnabled);
    bool ObsceneCensorEnabled() const noexcept { return m_obsceneCensorEnabled; }
    void SetObsceneCensorEnabled(bool isEnabled);
    ActionNative<bool> EventVillageTitleDisplayChanged, EventVillageSnowEffectsChanged,
        EventObsceneCensorEnabledChanged;

    bool BloodEnabled{};
    CameraInputType CurrentCameraType{};
    InputType CurrentControlType{};
    ::JoystickPanelVariant JoystickPanelVariant{};
    BXList<std::string> SelectedBattleHosts; ///< clusters
    bool UseBestAvailableCluster{};
    ZR_Core::AccountExtra AccountExtra; ///< as the last login gave it

    // ---- Advice on loading screens: the numbers of the next ones, and whether the last one fitted any arena

    int32_t CurrentLoadingVillageAdviceNumber{}, CurrentLoadingBattleGenericAdviceNumber{};
    BXDictionary<ArenaType, bool> LastLoadingBattleAdviceWasGeneric;

    // ---- What was shown, seen or done

    bool GeneralTaskAttentionEnabled{}, DailyTaskAttentionEnabled{};
    BXList<std::string> ComicsLoadedEpisodes;
    base::DateTime LastSmithTime; ///< when something was last begun at the forge
    bool DidPlayerAlreadyRateUs{}, DidPlayerChooseNoThanks{};
    base::DateTime LastRateUsMessageShowTime;
    int32_t WinsInRowCount{};
    int32_t CurrentLeagueUntakenRewardValueNotified{}, NextLeagueUntakenRewardValueNotified{};
    int32_t LeagueChangeNotified{}, LeagueLastWitnessed{};
    base::DateTime LastMaintenancePopupTime;      ///< when the maintenance ends that was last announced
    base::DateTime CreateDate;                    ///< of the profile
    BXList<base::DateTime> LastUtcBattleTimes;    ///< two at most
    BXList<int32_t> LocalNotificationIdentifiers; ///< of those still to come
    BXList<int32_t> ViewedNews;
    BXList<std::string> ViewedNewsNotifications;
    std::string LastViewedApplicationVersion;             ///< whose own news were seen
    BXList<ZR_Core::RateAccountDesc> PendingAccountRates; ///< still to be sent
    base::DateTime NewCardsViewedDay;
    int32_t CurrentGroupChannelId{}, LastGroupChannelMessageId{}; ///< read so far in the group's chat
    BXList<int32_t> ClosedChallenges, ViewedActiveChallenges;
    bool IsNeedSendDeviceInfo{}, IsAcceptPrivacyPolicySent{}; ///< to analytics
    bool IsGoldSpent{};
    int32_t BattlePassLastViewedAvailableLevel{}, BattlePassLastViewedSeason{};

    // ---- Knorr's store

    bool IsKnorrMaterialsOpened{}, IsKnorrRunesOpened{}, IsKnorrCardsOpened{};
    base::DateTime KnorrEquipmentAssortmentLastRefresh, KnorrGlyphsAssortmentLastRefresh; ///< as the player saw them
    ActionNative<> EventOnKnorrAssortmentInfoUpdated;
    void NotifyKnorrAssortmentRefresh() { EventOnKnorrAssortmentInfoUpdated.SafeInvoke(); }

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
    /// Forgets what belongs to the account. Preferences stay.
    void ResetAccountData();

private:
    struct Table;
    void OnAllSet();

    bool m_villageTitleDisplayEnabled{}, m_villageSnowEffectsEnabled{}, m_obsceneCensorEnabled{};
};
