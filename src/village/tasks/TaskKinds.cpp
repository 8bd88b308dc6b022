/*
 * Builds the task object for a progress record by looking up its balance entry's type in three
 * lists. An unlisted type throws instead of yielding a task that never counts.
 */
#include "village/tasks/TaskKinds.h"

#include "village/session/DeepCopy.h"

base::Ref<Tasks::Task> Tasks::Task::CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    const ZR_Core::TaskType type = desc->TaskType();
    // Type None needs no list entry and becomes a plain Task.
    if (type == ZR_Core::TaskType::None) return base::Make<Task>(DeepCopy(progress), desc);
    for (const auto kinds : {GeneralTaskTypeInfos(), EventTaskTypeInfos(), DailyTaskTypeInfos()})
        for (const TaskTypeInfo& info : kinds)
            if (info.Type == type) return info.Make(DeepCopy(progress), desc);
    throw base::NotImplementedException("Unknown TaskType " + base::EnumText(type));
}
