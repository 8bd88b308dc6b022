#include "village/tasks/TaskKinds.h"

#include "village/session/OwnCopy.h"

base::Ref<Tasks::Task> Tasks::Task::CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    const ZR_Core::TaskType type = desc->TaskType();
    if (type == ZR_Core::TaskType::None) return base::Make<Task>(OwnCopy(progress), desc);
    for (const auto kinds : {GeneralTaskKinds(), EventTaskKinds(), DailyTaskKinds()})
        for (const TaskKind& kind : kinds)
            if (kind.Type == type) return kind.Make(OwnCopy(progress), desc);
    throw base::NotImplementedException("Unknown TaskType " + base::EnumText(type));
}
