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

// What the village's main screen and others have to do with each other. Each is found where it is shown.

/// The main screen itself: the current panel of the UIVillageFrontend.
struct IMainVillagePanel {
    virtual ~IMainVillagePanel() = default;
    /// The player has seen his village for the first time, or needn't.
    virtual bool IntroPlayed() const = 0;
    /// Shows the task that comes next, if there is one. Whether it does.
    virtual bool TryShowTaskLine() = 0;
    /// The line has a reward for the player, who hasn't answered yet.
    virtual bool IsOfferingReward() const { return false; }
    virtual void ShowDailyTasks() = 0;
};

/// The line on the main screen that tells of a task.
struct ITaskLine {
    virtual ~ITaskLine() = default;
    virtual bool TryShowTask() = 0;
    virtual bool IsOfferingReward() const { return false; }
    virtual void HideAllAnimatedObjects() = 0;
    virtual void SetNeedShow(bool isNeeded) = 0;
};

/// The screen of all tasks.
struct IDailyTasksPanel {
    virtual ~IDailyTasksPanel() = default;
    virtual void ShowDailyTask() = 0;
};

/// The screen BattleSettingsPanel, where the player chooses how he fights.
struct IBattleSettingsPanel {
    virtual ~IBattleSettingsPanel() = default;
    /// Nothing for a mode that nobody chooses there.
    virtual void ForceSelectBattleMode(BattleMode mode) = 0;
};

ENUM(LeaderboardType, int32_t, Leagues, PlayerByTrophies, PlayerByMetascore, Clans)

/// The screen LeaderboardsPanel: leagues and rankings.
struct ILeaderboardsPanel {
    virtual ~ILeaderboardsPanel() = default;
    virtual void ForceShow(LeaderboardType type) = 0;
};

/// The screen ClanInfoPanel: the player's clan, and others.
struct IClanInfoPanel {
    virtual ~IClanInfoPanel() = default;
    virtual void ShowSomeClan(int32_t clanId) = 0;
};

/// The screen CommunicationsPanel: chats and friends, and mail with news, invitations to clans and tips.
struct ICommunicationsPanel {
    virtual ~ICommunicationsPanel() = default;
    /// None: the one that it begins with.
    virtual void OpenChatSubpanel(std::optional<ChatChannelType> channel) = 0;
    virtual void OpenMailSubpanel() = 0;
    /// All of them, or first what this version of the game brings.
    virtual void OpenNewsSubpanel(bool focusOnReleaseNotes) = 0;
    virtual void OpenClanInvitesSubpanel() = 0;
    virtual void OpenTipsSubpanel() = 0;
};

/// The screen BattleHistoryPanel: the battles of another player, for moderators.
struct IBattleHistoryPanel {
    virtual ~IBattleHistoryPanel() = default;
    virtual void UpdateInfo(const ZR_Core::ExtendedPlayerInfo& player,
                            const BXList<ZR::MetagameService::BattleResult>& battles) = 0;
};

/// The screen CharactersPanel: heroes that can be hired stand in a row.
struct ICharactersPanel {
    virtual ~ICharactersPanel() = default;
    virtual void SetOnDrakkarValue(bool isOnDrakkar) = 0; ///< where whoever is hired goes
    virtual void SelectCharacter(CharacterType type) = 0;
};

/// What lies under a channel's button on that screen, where it wants to know that it is shown now: at the root of its
/// template. Friends and the black list are such contents.
struct IChatChannelContent {
    virtual ~IChatChannelContent() = default;
    virtual void OnChannelSelected() = 0;
};

/// The screen BattleResultsPanel. It gives the player what the battle has brought.
struct IBattleResultsPanel {
    virtual ~IBattleResultsPanel() = default;
    virtual void SetBattleResultParams(const ZR_Core::PlayerBattleRewardDesc& result, bool showRaidRewards) = 0;
};

/// The board DailyRewards.
struct IDailyRewardsBoard {
    virtual ~IDailyRewardsBoard() = default;
    /// What the player has taken last flies to the header.
    virtual void ProcessResourceAnimations() = 0;
};

/// The board DeleteAccount.
struct IDeleteAccountBoard {
    virtual ~IDeleteAccountBoard() = default;
    /// Why the player goes, as far as he has told.
    virtual ZR_MultiplayerCore::AccountDeletionReason AccountDeletionReason() const = 0;
};

/// The screen LeagueBonusPanel: what a league gives.
struct ILeagueBonusPanel {
    virtual ~ILeagueBonusPanel() = default;
    virtual void SetLeague(const ZR_Core::ILeagueSettings& league) = 0;
};

/// The screen of the building where challenges are held. 0 stands for none of them.
struct ITingPanel {
    virtual ~ITingPanel() = default;
    virtual void ShowChallengeRewards(int32_t challengeID) = 0;
    virtual void ShowChallengeLeaders(int32_t challengeID) = 0;
};

/// The screen KnorrPackagesSubpanel, where the player opens his sacks.
struct ISacksPanel {
    virtual ~ISacksPanel() = default;
    /// Unless he has none that he can open.
    virtual void ShowRunes() = 0;
};

/// The screen ChallengesPanel.
struct IChallengesPanel {
    virtual ~IChallengesPanel() = default;
    virtual void ShowLeaders() = 0; ///< of no challenge in particular
    virtual void ShowLastChampions() = 0;
    virtual void ShowSeasons() = 0;
};
