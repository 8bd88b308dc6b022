/*
 * Sorts task types into ranges of numbers and maps task definitions and players' task progress to
 * database columns and JSON. In both kinds of record the type decides the class of
 * AdditionalSettings, so SetTaskType changes the two together.
 */
#include "game/data/records/Tasks.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

namespace {
bool IsBetween(TaskType type, int32_t first, int32_t last) {
    // Both ends count: 300 is repeatable and 301 time-limited, and both are general tasks as well.
    // None, which is 0, and the numbers 1001 to 1500 are in no range.
    const auto number = static_cast<int32_t>(type);
    return first <= number && number <= last;
}
}

bool IsGeneralTask(TaskType type) { return IsBetween(type, 1, 500); }
bool IsRepeatableGeneralTask(TaskType type) { return IsBetween(type, 201, 300); }
bool IsTimeLimitedGeneralTask(TaskType type) { return IsBetween(type, 301, 500); }
bool IsDailyTask(TaskType type) { return IsBetween(type, 501, 1000); }
bool IsNotificationTask(TaskType type) { return IsBetween(type, 1501, 2000); }

void TaskDesc::SetTaskType(::ZR_Core::TaskType type) {
    if (type == m_taskType) return;
    // Created before m_taskType changes, so if this throws, the task keeps its old type and
    // settings.
    AdditionalSettings = CreateTaskSettings(type);
    m_taskType = type;
}

DESCRIBE(TaskDesc, Table("game_settings.tasks", "DeleteAll, Insert, SelectAll"), Column(ID, "t_id Integer key"),
         Column(PROPERTY(TaskType), "t_type Integer"), Column(GoalScore, "t_goal_score Integer"),
         Column(AdditionalSettings, "t_additional_settings Jsonb"),
         Column(RequiredTutorials, "t_required_tutorials Jsonb"), Column(RequiredTasks, "t_required_tasks Jsonb"),
         Column(RewardsWeight, "t_rewards_weight Jsonb"))

void TaskProgressDesc::SetTaskType(::ZR_Core::TaskType type) {
    // Setting the same type again keeps the existing settings and the progress in them. A new type
    // replaces the object in this record only; copies that shared the old one still have it.
    if (type == m_taskType) return;
    AdditionalSettings = CreateTaskProgressSettings(type);
    m_taskType = type;
}

DESCRIBE(TaskProgressSettings)
DESCRIBE(TaskProgressDesc, DescID, PROPERTY(TaskType), CurrentScore, RewardTaken, Premium, AdditionalSettings,
         WeightRewardIndex)
WIRE_JSON(TaskProgressDesc)

DESCRIBE_WIRE(RepeatableGeneralTaskInfo, RepeatCount, Start, Finish)

DESCRIBE(PlayerTasksDesc, Table("player_data.task_progress", "UpdateSingleByKey"),
         Column(AccountID, "tp_account_id Integer key"), Column(TasksProgress, "tp_tasks Jsonb"),
         Column(RepeatableGeneralTaskInfo, "tp_repeatable_general_task_info Jsonb"))
WIRE(PlayerTasksDesc, AccountID, TasksProgress, RepeatableGeneralTaskInfo)

}
