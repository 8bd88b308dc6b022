#include "village/session/OwnCopy.h"
#include "village/tasks/Task.h"

namespace Tasks {
namespace {

struct Kind {
    ZR_Core::TaskType Type;
    base::Ref<Task> (*Make)(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc);
};
template <class T> base::Ref<Task> Make(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    return base::Make<T>(progress, desc);
}

/// What each type does. Its settings stand in game/data/balance/TaskSettings.cpp.
constexpr Kind Kinds[] = {
    {ZR_Core::TaskType::None, Make<Task>},
    {ZR_Core::TaskType::NotificationTaskUpgradePlayer, Make<Task>},
};

}

base::Ref<Task> Task::CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    const auto* kind = std::ranges::find(Kinds, desc->TaskType(), &Kind::Type);
    if (kind == std::end(Kinds))
        throw base::NotImplementedException("Unknown TaskType " + base::EnumText(desc->TaskType()));
    return kind->Make(OwnCopy(progress), desc);
}

}
