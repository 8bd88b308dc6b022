#pragma once

#include "core/events/Event.h"
#include "core/storage/IStorage.h"
#include "game/data/kinds/States.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"

ENUM(JoystickPanelVariant, int32_t, Classic, Modern)

/// The player's preferences, and what the player has seen already, so that notices aren't repeated. Dates are stored
/// without fractions of a second and without their kind (UTC or local). Call Profile::SaveMiscSettings to save changes.
class MiscSettings {
public:
    // ---- Preferences

    // Each of these setters raises its event, even if the value doesn't change.
    bool VillageTitleDisplayEnabled() const noexcept { return m_villageTitleDisplayEnabled; }
    void SetVillageTitleDisplayEnabled(bool isEnabled); ///< shows or hides the player's title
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
    BXList<std::string> SelectedBattleHosts; ///< the names of the clusters that the player has chosen
    bool UseBestAvailableCluster{};
    ZR_Core::AccountExtra AccountExtra; ///< from the last login

    // ---- Advice on loading screens: the numbers of the next pieces, and whether an arena's last piece was generic

    int32_t CurrentLoadingVillageAdviceNumber{}, CurrentLoadingBattleGenericAdviceNumber{};
    BXDictionary<ArenaType, bool> LastLoadingBattleAdviceWasGeneric;

    // ---- What the player has seen or done

    /// True while there are completed tasks that the player hasn't looked at yet.
    bool GeneralTaskAttentionEnabled{}, DailyTaskAttentionEnabled{};
    BXList<std::string> ComicsLoadedEpisodes;
    base::DateTime LastSmithTime; ///< when the last item was started in the smithy; MaxValue if none was
    bool DidPlayerAlreadyRateUs{}, DidPlayerChooseNoThanks{};
    base::DateTime LastRateUsMessageShowTime;
    int32_t WinsInRowCount{};
    /// The values of the rewards whose animations have been played.
    int32_t CurrentLeagueUntakenRewardValueNotified{}, NextLeagueUntakenRewardValueNotified{};
    /// The league that was announced last, and the best one that the player has seen; -1 if none.
    int32_t LeagueChangeNotified{}, LeagueLastWitnessed{};
    base::DateTime LastMaintenancePopupTime;      ///< the start of the last announced maintenance
    base::DateTime CreateDate;                    ///< of the profile
    BXList<base::DateTime> LastUtcBattleTimes;    ///< at most two
    BXList<int32_t> LocalNotificationIdentifiers; ///< of pending notifications
    BXList<int32_t> ViewedNews;
    BXList<std::string> ViewedNewsNotifications;
    std::string LastViewedApplicationVersion;             ///< the version whose news the player has seen
    BXList<ZR_Core::RateAccountDesc> PendingAccountRates; ///< not sent yet
    base::DateTime NewCardsViewedDay;                     ///< when the cards that the player saw last are replaced
    /// The channel of the group chat, and the last message that the player has read there.
    int32_t CurrentGroupChannelId{}, LastGroupChannelMessageId{};
    BXList<int32_t> ClosedChallenges;       ///< the player knows that they are over
    BXList<int32_t> ViewedActiveChallenges; ///< viewed while they were active, and not yet again since they closed
    bool IsNeedSendDeviceInfo{}, IsAcceptPrivacyPolicySent{}; ///< to analytics
    bool IsGoldSpent{};
    int32_t BattlePassLastViewedAvailableLevel{}, BattlePassLastViewedSeason{};

    // ---- The trader's store

    bool IsKnorrMaterialsOpened{}, IsKnorrRunesOpened{}, IsKnorrCardsOpened{};
    /// When the assortments that the player saw last are replaced.
    base::DateTime KnorrEquipmentAssortmentLastRefresh, KnorrGlyphsAssortmentLastRefresh;
    ActionNative<> EventOnKnorrAssortmentInfoUpdated;
    void NotifyKnorrAssortmentRefresh() { EventOnKnorrAssortmentInfoUpdated.SafeInvoke(); }

    void Load(const BX::Core::IStorage& storage);
    void Save(BX::Core::IStorage& storage) const;
    void Reset();
    /// Resets the settings that belong to the account. Preferences are kept.
    void ResetAccountData();

private:
    struct Table;
    void OnValuesReplaced();

    bool m_villageTitleDisplayEnabled{}, m_villageSnowEffectsEnabled{}, m_obsceneCensorEnabled{};
};
