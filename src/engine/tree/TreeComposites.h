#pragma once

#include "engine/tree/TreeTask.h"

namespace engine {

/// Has several steps below it.
class TreeComposite : public TreeTask {
public:
    /// Whether its conditions before the running step are asked again.
    bool ChecksAgain = true;
    /// Whether they are asked again while something behind it runs, which ends when an answer changes.
    bool Interrupts = true;
    bool HasChanged() override;
    void OnBegin() override { m_current = 0; }
    RECORD(TreeComposite)

protected:
    /// Runs one after the other until one ends otherwise than `goesOn`.
    TreeStatus RunInOrder(TreeStatus goesOn);
    void AbortChildren() override;
    const std::vector<TreeTask*>& Children() const noexcept { return m_children; }

private:
    void Connect(const std::vector<TreeTask*>& children) override { m_children = children; }

    std::vector<TreeTask*> m_children;
    size_t m_current = 0; // that runs, or has ended the last run
};

/// Runs its steps one after the other, until one fails.
class Sequence final : public TreeComposite {
public:
    TreeStatus OnUpdate() override { return RunInOrder(TreeStatus::Success); }
    RECORD(Sequence)
};

/// Runs its steps one after the other, until one succeeds.
class Selector final : public TreeComposite {
public:
    TreeStatus OnUpdate() override { return RunInOrder(TreeStatus::Failure); }
    RECORD(Selector)
};

/// All its steps at once, until all have succeeded or one fails.
class Parallel final : public TreeComposite {
public:
    void OnBegin() override;
    TreeStatus OnUpdate() override;
    RECORD(Parallel)

private:
    std::vector<bool> m_hasSucceeded;
};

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

/// Runs its child again and again. One that ends in its first update begins again with the next.
class Repeater final : public TreeTask {
public:
    int32_t Count = 0; // 0: for ever
    bool EndsOnFailure = false;
    void OnBegin() override { m_done = 0; }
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
    int32_t m_done = 0;
};

}
