#pragma once

#include "engine/tree/TreeTask.h"

namespace engine {

/// A task with several children.
class TreeComposite : public TreeTask {
public:
    /// In each update, rechecks the conditions that come before the running child.
    bool ChecksAgain = true;
    /// After this task has ended, rechecks its conditions while a later child of the same parent is running. If a
    /// result changes, that child is aborted and this task runs again.
    bool Interrupts = true;
    bool HasChanged() override;
    void OnBegin() override { m_current = 0; }
    RECORD(TreeComposite)

protected:
    /// Runs the children in order until one returns a status other than `continueStatus`.
    TreeStatus RunInOrder(TreeStatus continueStatus);
    void AbortChildren() override;
    const std::vector<TreeTask*>& Children() const noexcept { return m_children; }

private:
    void Connect(const std::vector<TreeTask*>& children) override { m_children = children; }

    std::vector<TreeTask*> m_children;
    size_t m_current = 0; // the running child, or the one that ended the last run
};

/// Runs its children in order until one fails.
class Sequence final : public TreeComposite {
public:
    TreeStatus OnUpdate() override { return RunInOrder(TreeStatus::Success); }
    RECORD(Sequence)
};

/// Runs its children in order until one succeeds.
class Selector final : public TreeComposite {
public:
    TreeStatus OnUpdate() override { return RunInOrder(TreeStatus::Failure); }
    RECORD(Selector)
};

/// Runs all children at once, until all have succeeded or one fails.
class Parallel final : public TreeComposite {
public:
    void OnBegin() override;
    TreeStatus OnUpdate() override;
    RECORD(Parallel)

private:
    std::vector<bool> m_hasSucceeded;
};

// Decorate gets the status with which the child has ended: Success or Failure.

class Inverter final : public TreeDecorator {
    TreeStatus Decorate(TreeStatus status) const override {
        return status == TreeStatus::Success ? TreeStatus::Failure : TreeStatus::Success;
    }
    RECORD(Inverter)
};
class AlwaysSuccess final : public TreeDecorator {
    TreeStatus Decorate(TreeStatus) const override { return TreeStatus::Success; }
    RECORD(AlwaysSuccess)
};
class AlwaysFailure final : public TreeDecorator {
    TreeStatus Decorate(TreeStatus) const override { return TreeStatus::Failure; }
    RECORD(AlwaysFailure)
};

/// Runs its child repeatedly. A child that ran for several updates is restarted immediately, any other in the next
/// update.
class Repeater final : public TreeTask {
public:
    int32_t Count = 0; // 0: unlimited
    bool EndsOnFailure = false;
    void OnBegin() override { m_runCount = 0; }
    TreeStatus OnUpdate() override;
    RECORD(Repeater)

protected:
    void AbortChildren() override {
        if (m_child) m_child->Abort();
    }

private:
    void Connect(const std::vector<TreeTask*>& children) override {
        m_child = children.empty() ? nullptr : children[0];
    }

    TreeTask* m_child = nullptr;
    int32_t m_runCount = 0;
};

}
