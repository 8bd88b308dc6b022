/*
 * Collects the tasks and variables below an object, then executes the root task once per Update
 * until it stops running. Load must come first, which Enable ensures. The tasks hear of the end
 * through Complete, whether the tree finished by itself or was disabled, and m_hasEnded keeps
 * Disable from repeating it. A repeating tree restarts on the Update after its end.
 */
#include "engine/tree/BehaviourTree.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(TreeVariable, Base<Component>)
DESCRIBE_SHARED(SharedBool)
DESCRIBE_SHARED(SharedInt)
DESCRIBE_SHARED(SharedFloat)
DESCRIBE_SHARED(SharedVector3)
DESCRIBE_SHARED(SharedString)
DESCRIBE_SHARED(SharedVector3List)
DESCRIBE_SHARED(SharedStringList)
DESCRIBE(BehaviourTree, Base<Component>, Repeats)

// ---- Tasks and variables

void BehaviourTree::Load() {
    if (std::exchange(m_isLoaded, true)) return;
    const auto rootTasks = Connect(GetObject());
    m_rootTask = rootTasks.empty() ? nullptr : rootTasks[0];
    for (const auto& variable : GetObject().GetAllInChildren<TreeVariable>(Inactive::Included))
        m_variables.push_back(&*variable);
    // Before OnLoad, so that the remembered values don't include changes that tasks make there.
    RememberVariables();
    for (TreeTask* task : m_tasks) task->OnLoad();
}

/// Returns the object's task, or the tasks of its children if it has none itself.
std::vector<TreeTask*> BehaviourTree::Connect(SceneObject& object) {
    const Handle<TreeTask> ownTask = object.Get<TreeTask>();
    if (ownTask) {
        ownTask->m_tree = this;
        m_tasks.push_back(&*ownTask);
    }
    std::vector<TreeTask*> childTasks;
    for (int32_t i = 0; i < object.ChildCount(); ++i)
        for (TreeTask* task : Connect(object.Child(i))) childTasks.push_back(task);
    // An object without a task is only a group: its children's tasks move up to the nearest
    // ancestor with a task.
    if (!ownTask) return childTasks;
    ownTask->Connect(childTasks);
    return {&*ownTask};
}

TreeVariable* BehaviourTree::FindVariable(std::string_view name) const {
    const auto found =
        std::ranges::find_if(m_variables, [&](const TreeVariable* variable) { return variable->Name() == name; });
    return found == m_variables.end() ? nullptr : *found;
}

void BehaviourTree::RestoreVariables() {
    for (TreeVariable* variable : m_variables) variable->Restore();
}

void BehaviourTree::RememberVariables() {
    for (TreeVariable* variable : m_variables) variable->Remember();
}

// ---- Running

void BehaviourTree::Enable() {
    Load();
    m_isEnabled = true;
    m_hasEnded = false;
}

void BehaviourTree::Disable() {
    if (!std::exchange(m_isEnabled, false)) return;
    if (m_rootTask) m_rootTask->Abort();
    if (!m_hasEnded) Complete();
}

void BehaviourTree::Complete() {
    for (TreeTask* task : m_tasks) task->OnTreeComplete();
}

TreeStatus BehaviourTree::Status() const {
    if (!m_isEnabled || !m_rootTask) return TreeStatus::Inactive;
    return m_rootTask->Status();
}

void BehaviourTree::Update() {
    if (!m_isEnabled || !m_rootTask || (m_hasEnded && !Repeats)) return;
    // The reset waits until now, so that Status can still report the result between the last
    // update and this one.
    if (std::exchange(m_hasEnded, false))
        for (TreeTask* task : m_tasks) {
            task->m_status = TreeStatus::Inactive;
            task->OnTreeRestart();
        }
    // A task may have disabled the tree during Execute. Disable has then called Complete already.
    if (m_rootTask->Execute() == TreeStatus::Running || !m_isEnabled) return;
    m_hasEnded = true;
    Complete();
}

}
