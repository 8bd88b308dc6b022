#pragma once

#include "base/Enum.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class BehaviourTree;

ENUM(TreeStatus, int32_t, Inactive, Failure, Success, Running)

/// A task of a behaviour tree: a component of the tree's object or of an object below. The tasks on child objects are
/// its children.
///
///     struct Attack : TreeAction {
///         void OnBegin() override;                   // in the first update of a run
///         TreeStatus OnUpdate() override;            // in each update, as long as it returns Running
///         void OnEnd() override;                     // after that, or when the run is aborted
///         RECORD(Attack)
///     };
class TreeTask : public Component {
public:
    /// The result of its last update. Inactive before its first update in a run of the tree, and after an abort.
    TreeStatus Status() const noexcept { return m_status; }
    bool IsRunning() const noexcept { return m_isRunning; }
    BehaviourTree& Tree() const noexcept { return *m_tree; }

    virtual void OnLoad() {} ///< once, when all tasks and variables of the tree are loaded
    virtual void OnBegin() {}
    virtual TreeStatus OnUpdate() { return TreeStatus::Success; }
    virtual void OnEnd() {}
    virtual void OnTreeRestart() {}  ///< when a repeating tree restarts
    virtual void OnTreeComplete() {} ///< when the root task has ended, or the tree is disabled

    // ---- For parent tasks

    /// Runs one update, with OnBegin and OnEnd where needed.
    TreeStatus Execute();
    /// Ends the task before it has finished.
    void Abort();
    /// True if a condition that was checked in the task's last run has a different result now.
    virtual bool HasChanged() { return false; }
    RECORD(TreeTask)

protected:
    /// Aborts all tasks below this one.
    virtual void AbortChildren() {}

private:
    friend class BehaviourTree;
    virtual void Connect(const std::vector<TreeTask*>& children) {}

    BehaviourTree* m_tree = nullptr;
    TreeStatus m_status = TreeStatus::Inactive;
    bool m_isRunning = false;
};

class TreeAction : public TreeTask {
    RECORD(TreeAction)
};

/// A condition, which returns its result immediately. While a later task is running, the condition is checked again in
/// each update, without OnBegin and OnEnd. If its result has changed, that task is aborted. A TreeComposite can switch
/// these checks off.
class TreeConditional : public TreeTask {
public:
    bool HasChanged() override { return OnUpdate() != Status(); }
    RECORD(TreeConditional)
};

/// Changes the status of its only child, and decides whether the child runs again.
class TreeDecorator : public TreeTask {
public:
    bool HasChanged() override { return m_child && m_child->HasChanged(); }
    TreeStatus OnUpdate() override;
    RECORD(TreeDecorator)

protected:
    /// Called before each update of the child. By default, the child runs until it has ended once.
    virtual bool CanExecute() const {
        return m_childStatus == TreeStatus::Inactive || m_childStatus == TreeStatus::Running;
    }
    virtual void OnChildExecuted(TreeStatus status) {}
    virtual TreeStatus Decorate(TreeStatus status) const { return status; }
    void AbortChildren() override;

private:
    void Connect(const std::vector<TreeTask*>& children) override {
        m_child = children.empty() ? nullptr : children[0];
    }

    TreeTask* m_child = nullptr;
    TreeStatus m_childStatus = TreeStatus::Inactive;
};

}
