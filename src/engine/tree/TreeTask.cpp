/*
 * Runs tasks and decorators of a behaviour tree. A parent calls Execute once per update, and the
 * running flag decides when OnBegin and OnEnd frame a run. Abort ends a run early, children before
 * parents.
 */
#include "engine/tree/TreeTask.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(TreeTask, Base<Component>)
DESCRIBE(TreeAction, Base<TreeTask>)
DESCRIBE(TreeConditional, Base<TreeTask>)
DESCRIBE(TreeDecorator, Base<TreeTask>)

TreeStatus TreeTask::Execute() {
    if (!IsOn()) return m_status = TreeStatus::Success; // disabled by a designer
    if (!std::exchange(m_isRunning, true)) OnBegin();
    m_status = OnUpdate();
    // The flag is tested again because OnUpdate may have aborted this very task, and then OnEnd
    // has already run.
    if (m_status != TreeStatus::Running && std::exchange(m_isRunning, false)) OnEnd();
    return m_status;
}

void TreeTask::Abort() {
    AbortChildren();
    if (!std::exchange(m_isRunning, false)) return;
    m_status = TreeStatus::Inactive;
    OnEnd();
}

TreeStatus TreeDecorator::OnUpdate() {
    if (!m_child) return Decorate(TreeStatus::Success);
    while (CanExecute()) {
        m_childStatus = m_child->Execute();
        OnChildExecuted(m_childStatus);
        if (m_childStatus == TreeStatus::Running) return TreeStatus::Running;
    }
    return Decorate(std::exchange(m_childStatus, TreeStatus::Inactive));
}

void TreeDecorator::AbortChildren() {
    m_childStatus = TreeStatus::Inactive;
    if (m_child) m_child->Abort();
}

}
