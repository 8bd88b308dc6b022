#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "game/data/records/Rewards.h"

namespace ZR_Core {

/// General tasks start at 1, repeatable ones at 201, time-limited ones at 301, daily ones at 501 and notifications at
/// 1501.
ENUM(TaskType, int32_t, None, GeneralTaskPlayBattles, GeneralTaskHireCharaters, GeneralTaskUpgradeCharaters,
     GeneralTaskUpgradeBuilding, GeneralTaskWinBattles, GeneralTaskDestroyDrakkars, GeneralTaskUpgradePlayer,
     GeneralTaskSmithing, GeneralTaskTiedMail, GeneralTaskPlayTrainingBattles = 11, GeneralTaskConnectSocialNetwork,
     GeneralTaskTakeTrophies, GeneralTaskComeIntoGame, GeneralTaskWinMoreBattles, GeneralTaskInviteSocialFriends,
     GeneralTaskChangeName, GeneralTaskChallengeSeasonTopN, GeneralTaskPlayMoreBattles, GeneralTaskHireCharacterType,
     RepeatableTaskAdvertisementView = 201, TimeLimitedCompliteOther = 301, TimeLimitedDestroyDrakkars,
     TimeLimitedKillsCharactersWithTorch, TimeLimitedKillsPlayers, TimeLimitedWinWithOneCharacter, TimeLimitedSuperWin,
     TimeLimitedYule, DailyTaskPlayBattles = 501, DailyTaskWinBattles, DailyTaskWinsBattlesConsecutive,
     DailyTaskWinBattlesWithoutScoringAPoint, DailyTaskKills, DailyTaskAssistKills, DailyTaskTakeDamage,
     DailyTaskDestroyDrakkars, DailyTaskRobBuilding, DailyTaskTakeResources, DailyTaskTakeMaterials, DailyTaskTakeRunes,
     DailyTaskUseGlyphs, DailyTaskUseAbilities, DailyTaskTakeValor, DailyTaskMetersMoved, DailyTaskKilledLancelots,
     DailyTaskLootGoldBags, DailyTaskLootSilverBags, DailyTaskDestroyGates, DailyTaskFireplacesIgnited,
     DailyTaskKillsCharactersWithTorch, DailyTaskKillsWithoutAsist, DailyTaskFirstInTeam, DailyTaskKillsByOneCharacters,
     DailyTaskKillsPerMinute, DailyTaskBuildingsRobbedByOneCharacters, DailyTaskBuildingsRobbedPerMinute,
     DailyTaskDeathsPerBattle, DailyTaskUpgradeCharacters, DailyTaskUseSpecificGlyphs, DailyTaskMetascore,
     NotificationTaskUpgradePlayer = 1501)

bool IsGeneralTask(TaskType type);
bool IsRepeatableGeneralTask(TaskType type);
bool IsTimeLimitedGeneralTask(TaskType type);
bool IsDailyTask(TaskType type);
bool IsNotificationTask(TaskType type);

/// Settings that only some tasks need. The task type determines the class.
struct TaskSettings : SharedRecord {};
/// Returns null for the type None. Throws NotImplementedException if there is no task of the type.
base::Ref<TaskSettings> CreateTaskSettings(TaskType type);

class TaskDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "tasks";

    TaskDesc() = default;
    explicit TaskDesc(int32_t id, ::ZR_Core::TaskType type = {}) : ID(id) { SetTaskType(type); }

    int32_t ID = -1;
    int32_t GoalScore = 0;
    base::Ref<TaskSettings> AdditionalSettings; // null if the type is None; shared by copies
    BXList<int32_t> RequiredTutorials;
    /// Groups of tasks. The rewards of all tasks in one of the groups must have been claimed.
    BXList<BXList<int32_t>> RequiredTasks;
    BXList<WeightRewardDesc> RewardsWeight;

    ::ZR_Core::TaskType TaskType() const { return m_taskType; }
    /// Changing the type creates new settings. Throws NotImplementedException if there is no task of the type.
    void SetTaskType(::ZR_Core::TaskType type);
    RECORD(TaskDesc)

private:
    ::ZR_Core::TaskType m_taskType{};
};

/// Progress that the score doesn't cover. The task type determines the class. Types without such progress
/// use this one.
struct TaskProgressSettings : SharedRecord {
    RECORD(TaskProgressSettings)
};
/// Throws NotImplementedException if there is no task of the type.
base::Ref<TaskProgressSettings> CreateTaskProgressSettings(TaskType type);

class TaskProgressDesc {
public:
    int32_t DescID = -1;
    int64_t CurrentScore = -1;
    bool RewardTaken = false;                           // also set if the task has failed
    bool Premium = false;                               // a premium task of the battle pass
    base::Ref<TaskProgressSettings> AdditionalSettings; // shared by copies
    int32_t WeightRewardIndex = 0;                      // which of TaskDesc::RewardsWeight the player gets

    ::ZR_Core::TaskType TaskType() const { return m_taskType; }
    /// Changing the type creates new settings.
    void SetTaskType(::ZR_Core::TaskType type);
    WIRE_RECORD(TaskProgressDesc)

private:
    ::ZR_Core::TaskType m_taskType{};
};

/// How often a task has been repeated in the current period.
struct RepeatableGeneralTaskInfo {
    int32_t RepeatCount = 0;
    base::DateTime Start;
    base::DateTime Finish;
    WIRE_RECORD(RepeatableGeneralTaskInfo)
};

struct PlayerTasksDesc {
    int32_t AccountID = 0;
    BXList<TaskProgressDesc> TasksProgress;
    BXDictionary<int32_t, ZR_Core::RepeatableGeneralTaskInfo> RepeatableGeneralTaskInfo; // by task ID
    WIRE_RECORD(PlayerTasksDesc)
};

}
