/*
 * Holds the event names for three kinds of analytics service, with checks that depend on a name.
 * The constants are plain C strings, so that they can be joined with a suffix or passed on as
 * std::string; the checks compare them as std::string_view, that is by content and not by pointer.
 * ZRAppsFlyer asks IsSingleEvent and ZRFirebaseAnalytics searches SingleEvents, and each keeps its
 * own set of what it has already sent. The structs have no event string in common: a level gained,
 * for example, is called something else in each.
 */
#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

// The names of analytics events, as the services know them.

/// Events for IAttribution.
struct ZRAppsFlyerEvents {
    // Before the player is logged in.
    static constexpr const char* InstallBegin = "Install_Begin"; ///< at every start of the game
    // The string is what the service receives, so a changed one counts as a new event there. The
    // identifier can be renamed freely.
    static constexpr const char* InstallStageResourcesOk = "Install_Stage_ResourcesOk";
    static constexpr const char* InstallStageResourcesFailure = "Install_Stage_ResourcesFailure";
    static constexpr const char* InstallStageInstallationBegins = "Install_Stage_InstallationBegins";
    static constexpr const char* InstallStageInstallationSuccess = "Install_Stage_InstallationSuccess";
    static constexpr const char* InstallStageInstallationFailure = "Install_Stage_InstallationFailure";
    static constexpr const char* EulaShown = "EULA_Shown";
    static constexpr const char* EulaAccepted = "EULA_Accepted";
    static constexpr const char* EulaRejected = "EULA_Rejected";
    static constexpr const char* MasterServerConnectSuccess = "Master_Server_Connect_Success";
    // The string ends in "Fail", unlike the identifier, so neither can be derived from the other.
    static constexpr const char* MasterServerConnectFailed = "Master_Server_Connect_Fail";
    static constexpr const char* AccountRegistrationAttempt = "Registration_Attempt";
    static constexpr const char* AccountRegistrationSuccess = "Registration_Success";
    static constexpr const char* AccountRegistrationFail = "Registration_Fail";
    // The one name for which IsSingleEvent is true, so ZRAppsFlyer::TrackEvent drops its repeats.
    static constexpr const char* AuthorizationPanelShown = "Menu_Shown";

    // IsInstallEvent answers false for the names from here on.
    static constexpr const char* PrivacyAgreementAccepted = "privacy_agreement_accepted";
    static constexpr const char* DisconnectedFromBattleHost = "battle_player_disconnected";
    static constexpr const char* TutorialFullCompletion = "tutorial_full_completion";
    static constexpr const char* LevelUp = "levelup"; ///< followed by the level: "levelup_10"

    // True for the names that belong to the time before the login. The whole name must match,
    // including its case: "EULA_Shown" is found, "eula_shown" and "levelup_10" aren't. The list is
    // kept by hand, so a constant added to the first group must be added here too.
    static bool IsInstallEvent(std::string_view name) {
        static constexpr std::string_view names[] = {InstallBegin,
                                                     InstallStageResourcesOk,
                                                     InstallStageResourcesFailure,
                                                     InstallStageInstallationBegins,
                                                     InstallStageInstallationSuccess,
                                                     InstallStageInstallationFailure,
                                                     EulaShown,
                                                     EulaAccepted,
                                                     EulaRejected,
                                                     MasterServerConnectSuccess,
                                                     MasterServerConnectFailed,
                                                     AccountRegistrationAttempt,
                                                     AccountRegistrationSuccess,
                                                     AccountRegistrationFail,
                                                     AuthorizationPanelShown};
        return std::ranges::count(names, name) > 0;
    }
    /// True for events that are sent only once per run.
    static bool IsSingleEvent(std::string_view name) { return name == AuthorizationPanelShown; }
};

/// Events for IAnalytics.
struct ZRFirebaseEvents {
    // Not the same string as ZRAppsFlyerEvents::LevelUp. Both are const char*, so the compiler
    // doesn't notice when the wrong struct is used.
    static constexpr const char* LevelUp = "player_level_increased";
    // In SingleEvents, so ZRFirebaseAnalytics passes on the first one and ignores the rest. Its
    // count therefore tells in how many runs this happened, not how often.
    static constexpr const char* PaidDiceRethrow = "dices_rethrown_by_vip_points";
    static constexpr const char* SilverGoldConvertion = "convert_silver_for_gold";
    static constexpr const char* InstantProcessFinish = "smithy_process_finished_instantly";
    static constexpr const char* BuildingUpgradeFinish = "building_upgrade_start"; // logged when an upgrade starts
    static constexpr const char* BuildingUpgradeCancel = "building_upgrade_cancel";
    static constexpr const char* BuildingUpgradeInstant = "building_upgrade_instant";
    static constexpr const char* ComicsEpisodePlayed = "from_client_comics_episode_played";
    static constexpr const char* MaterialsSackUnpacked = "materials_sack_unpacked";
    static constexpr const char* RuneCountChanged = "rune_count_changed";
    static constexpr const char* FriendsPanelOpened = "from_client_friends_panel_opened";
    static constexpr const char* SmithyTableBought = "smithy_table_bought";
    static constexpr const char* PersonalOfferFinished = "personal_offer_finished";
    static constexpr const char* MailConfirmed = "mail_confirmed";
    static constexpr const char* EquipmentItemDestroyed = "equipment_item_destroyed";
    static constexpr const char* DrakkarHeadBought = "drakkar_head_bought";
    static constexpr const char* TutorialCompleted = "tutorial_finish_screen";

    /// Sent only once per run.
    static constexpr std::string_view SingleEvents[] = {PaidDiceRethrow, MaterialsSackUnpacked, RuneCountChanged};
};

/// Events for IFacebook.
struct FacebookEvents {
    // Names that begin with "fb_" are predefined by Facebook, so they must stay exactly as they
    // are.
    static constexpr const char* ActivateApp = "fb_mobile_activate_app";
    static constexpr const char* ContentView = "fb_mobile_content_view";
    static constexpr const char* TutorialCompletion = "fb_mobile_tutorial_completion";
    static constexpr const char* LevelAchieved = "fb_mobile_level_achieved";
};
