/*
 * Runs child tasks one after another, side by side or repeatedly. RunInOrder keeps its position in
 * m_current between updates, so a running child is continued instead of starting again at the
 * first. Parallel remembers in m_hasSucceeded which children are done, and Repeater counts
 * finished runs.
 */
#include "engine/tree/TreeComposites.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(TreeComposite, Base<TreeTask>, ChecksAgain, Interrupts)
DESCRIBE(Sequence, Base<TreeComposite>)
DESCRIBE(Selector, Base<TreeComposite>)
DESCRIBE(Parallel, Base<TreeComposite>)
DESCRIBE(Inverter, Base<TreeDecorator>)
DESCRIBE(AlwaysSuccess, Base<TreeDecorator>)
DESCRIBE(AlwaysFailure, Base<TreeDecorator>)
DESCRIBE(Repeater, Base<TreeTask>, Count, EndsOnFailure)

bool TreeComposite::HasChanged() {
    // Covers the children up to and including the current one. After the last child m_current
    // equals the size, so with 3 children the end stays 3 instead of 4.
    const size_t end = std::min(m_current + 1, m_children.size());
    return Interrupts && std::any_of(m_children.begin(), m_children.begin() + ptrdiff_t(end),
                                     [](TreeTask* child) { return child->HasChanged(); });
}

TreeStatus TreeComposite::RunInOrder(TreeStatus continueStatus) {
    for (size_t i = 0; i < m_current && ChecksAgain; ++i) {
        if (!m_children[i]->HasChanged()) continue;
        m_children[m_current]->Abort();
        // Goes back to the earliest changed child and also ends this loop, as i + 1 is no longer
        // below m_current.
        m_current = i;
    }
    for (; m_current < m_children.size(); ++m_current)
        if (const TreeStatus status = m_children[m_current]->Execute(); status != continueStatus) return status;
    return continueStatus;
}

void TreeComposite::AbortChildren() {
    for (TreeTask* child : m_children) child->Abort();
}

void Parallel::OnBegin() { m_hasSucceeded.assign(Children().size(), false); }

TreeStatus Parallel::OnUpdate() {
    bool isRunning = false;
    for (size_t i = 0; i < Children().size(); ++i) {
        if (m_hasSucceeded[i]) continue;
        const TreeStatus status = Children()[i]->Execute();
        if (status == TreeStatus::Failure) {
            AbortChildren();
            return status;
        }
        m_hasSucceeded[i] = status == TreeStatus::Success;
        isRunning |= status == TreeStatus::Running;
    }
    return isRunning ? TreeStatus::Running : TreeStatus::Success;
}

/// Restarts a child immediately if it ran for more than one update, so that a walking character doesn't stop for an
/// update.
TreeStatus Repeater::OnUpdate() {
    if (!m_child) return TreeStatus::Success;
    bool wasRunning;
    do {
        // Must be read before Execute, which can change it. A child that starts and finishes in
        // the same pass ends the loop, so it can't hold up the update.
        wasRunning = m_child->IsRunning();
        const TreeStatus status = m_child->Execute();
        if (status == TreeStatus::Running) return status;
        if (status == TreeStatus::Failure && EndsOnFailure) return TreeStatus::Success;
        if (++m_runCount == Count) return TreeStatus::Success;
    } while (wasRunning);
    return TreeStatus::Running;
}

}
