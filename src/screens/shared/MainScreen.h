#pragma once

#include "base/Enum.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/kinds/Metagame.h"

#include <optional>

namespace ZR::MetagameService {
struct BattleResult;
}
namespace ZR_Core {
struct ExtendedPlayerInfo;
struct ILeagueSettings;
struct PlayerBattleRewardDesc;
}
namespace ZR_MultiplayerCore {
enum class AccountDeletionReason : int32_t;
}

// Interfaces through which the village's screens and boards use each other.

/// The main screen, which is the current panel of the UIVillageFrontend.
struct IMainVillagePanel {
    virtual ~IMainVillagePanel() = default;
    /// True if the player has already seen the village intro, or doesn't need to.
    virtual bool IntroPlayed() const = 0;
    /// Shows the next task, if any. Returns true if it did.
    virtual bool TryShowTaskLine() = 0;
    /// True while the task line offers a reward and the player hasn't reacted yet.
    virtual bool IsOfferingReward() const { return false; }
    virtual void ShowDailyTasks() = 0; ///< opens the IDailyTasksPanel
};

/// The line on the main screen that shows a task.
struct ITaskLine {
    virtual ~ITaskLine() = default;
    virtual bool TryShowTask() = 0;
    virtual bool IsOfferingReward() const { return false; }
    virtual void HideAllAnimatedObjects() = 0;
    virtual void SetNeedShow(bool isNeeded) = 0; ///< if false, TryShowTask does nothing
};

/// The screen with all tasks.
struct IDailyTasksPanel {
    virtual ~IDailyTasksPanel() = default;
    virtual void ShowDailyTask() = 0; ///< switches to the tab with the daily tasks
};

/// The BattleSettingsPanel, where the player chooses the battle mode.
struct IBattleSettingsPanel {
    virtual ~IBattleSettingsPanel() = default;
    /// Does nothing for a mode that can't be selected there.
    virtual void ForceSelectBattleMode(BattleMode mode) = 0;
    /// Switches to the arenas, in the battle mode of the player's group. Without a group, the mode is
    /// RealtimeMultiplayer.
    virtual void OnBattleButtonClick() = 0;
};

ENUM(LeaderboardType, int32_t, Leagues, PlayerByTrophies, PlayerByMetascore, Clans)

/// The LeaderboardsPanel with leagues and rankings.
struct ILeaderboardsPanel {
    virtual ~ILeaderboardsPanel() = default;
    virtual void ForceShow(LeaderboardType type) = 0;
};

/// The ClanInfoPanel with the player's clan and others.
struct IClanInfoPanel {
    virtual ~IClanInfoPanel() = default;
    virtual void ShowSomeClan(int32_t clanId) = 0;
    /// Lists clans that the player can join.
    virtual void ShowSearch() = 0;
};

/// The CommunicationsPanel with chats and friends, and mail with news, clan invitations and tips.
struct ICommunicationsPanel {
    virtual ~ICommunicationsPanel() = default;
    /// Opens the default channel if `channel` is nullopt.
    virtual void OpenChatSubpanel(std::optional<ChatChannelType> channel) = 0;
    virtual void OpenMailSubpanel() = 0;
    /// Opens all news, or scrolls to the release notes of this version.
    virtual void OpenNewsSubpanel(bool focusOnReleaseNotes) = 0;
    virtual void OpenClanInvitesSubpanel() = 0;
    virtual void OpenTipsSubpanel() = 0;
};

/// The BattleHistoryPanel with the battles of another player, for moderators.
struct IBattleHistoryPanel {
    virtual ~IBattleHistoryPanel() = default;
    virtual void UpdateInfo(const ZR_Core::ExtendedPlayerInfo& player,
                            const BXList<ZR::MetagameService::BattleResult>& battles) = 0;
};

/// The CharactersPanel with all characters that can be hired.
struct ICharactersPanel {
    virtual ~ICharactersPanel() = default;
    virtual void SetOnDrakkarValue(bool isOnDrakkar) = 0; ///< whether hired characters go to the ship
    virtual void SelectCharacter(CharacterType type) = 0;
};

/// The content of a chat channel that needs to know when it is shown, such as the friend list or the block list. It
/// must be at the root of its template.
struct IChatChannelContent {
    virtual ~IChatChannelContent() = default;
    virtual void OnChannelSelected() = 0;
};

/// The BattleResultsPanel, which also applies the rewards of the battle.
struct IBattleResultsPanel {
    virtual ~IBattleResultsPanel() = default;
    virtual void SetBattleResultParams(const ZR_Core::PlayerBattleRewardDesc& result, bool showRaidRewards) = 0;
};

/// The DailyRewards board.
struct IDailyRewardsBoard {
    virtual ~IDailyRewardsBoard() = default;
    /// Animates the latest reward to the header.
    virtual void ProcessResourceAnimations() = 0;
};

/// The DeleteAccount board.
struct IDeleteAccountBoard {
    virtual ~IDeleteAccountBoard() = default;
    /// The reason that the player has selected, or None.
    virtual ZR_MultiplayerCore::AccountDeletionReason AccountDeletionReason() const = 0;
};

/// The LeagueBonusPanel with the bonuses of a league.
struct ILeagueBonusPanel {
    virtual ~ILeagueBonusPanel() = default;
    virtual void SetLeague(const ZR_Core::ILeagueSettings& league) = 0;
};

/// The panel of the building for challenges. The ID 0 means no particular challenge.
struct ITingPanel {
    virtual ~ITingPanel() = default;
    virtual void ShowChallengeRewards(int32_t challengeID) = 0;
    virtual void ShowChallengeLeaders(int32_t challengeID) = 0;
};

/// The KnorrPackagesSubpanel, where the player opens sacks.
struct ISacksPanel {
    virtual ~ISacksPanel() = default;
    /// Does nothing if the player has no rune sacks that they can open.
    virtual void ShowRunes() = 0;
};

/// The ChallengesPanel.
struct IChallengesPanel {
    virtual ~IChallengesPanel() = default;
    virtual void ShowLeaders() = 0; ///< of the selected challenge
    virtual void ShowLastChampions() = 0;
    virtual void ShowSeasons() = 0;
};
