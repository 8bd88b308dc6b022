#pragma once

namespace ZR_Core {
struct PlayerBattleRewardDesc;
}

// What the village's main screen and others have to do with each other. Each is found where it is shown.

/// The main screen itself: the current panel of the UIVillageFrontend.
struct IMainVillagePanel {
    virtual ~IMainVillagePanel() = default;
    /// The player has seen his village for the first time, or needn't.
    virtual bool IntroPlayed() const = 0;
    /// Shows the task that comes next, if there is one. Whether it does.
    virtual bool TryShowTaskLine() = 0;
    virtual void ShowDailyTasks() = 0;
};

/// The line on the main screen that tells of a task.
struct ITaskLine {
    virtual ~ITaskLine() = default;
    virtual bool TryShowTask() = 0;
    virtual void HideAllAnimatedObjects() = 0;
    virtual void SetNeedShow(bool isNeeded) = 0;
};

/// The screen of all tasks.
struct IDailyTasksPanel {
    virtual ~IDailyTasksPanel() = default;
    virtual void ShowDailyTask() = 0;
};

/// The screen of all rankings.
struct ILeaderboardsPanel {
    virtual ~ILeaderboardsPanel() = default;
    virtual void ShowLeagues() = 0;
};

/// The screen BattleResultsPanel. It gives the player what the battle has brought.
struct IBattleResultsPanel {
    virtual ~IBattleResultsPanel() = default;
    virtual void SetBattleResultParams(const ZR_Core::PlayerBattleRewardDesc& result, bool showRaidRewards) = 0;
};
