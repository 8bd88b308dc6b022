#pragma once

#include "base/Enum.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class BehaviourTree;

ENUM(TreeStatus, int32_t, Inactive, Failure, Success, Running)

/// A step of a behaviour tree: a component of an object below the tree's. Those on its child objects are its own steps.
///
///     struct Attack : TreeAction {
///         void OnBegin() override;                   // in the first update of a run
///         TreeStatus OnUpdate() override;            // until it isn't Running any more
///         void OnEnd() override;                     // after that, or when the run is broken off
///         RECORD(Attack)
///     };
class TreeTask : public Component {
public:
    /// What its last update gave; Inactive before the first one of a run of the tree.
    TreeStatus Status() const noexcept { return m_status; }
    bool IsRunning() const noexcept { return m_isRunning; }
    BehaviourTree& Tree() const noexcept { return *m_tree; }

    virtual void OnLoad() {} ///< once, when all steps and variables of the tree are there
    virtual void OnBegin() {}
    virtual TreeStatus OnUpdate() { return TreeStatus::Success; }
    virtual void OnEnd() {}
    virtual void OnTreeRestart() {}  ///< a tree that repeats begins again
    virtual void OnTreeComplete() {} ///< its first step has ended, or it was disabled

    // ---- For the steps above

    /// One update, with its beginning and end.
    TreeStatus Execute();
    /// Ends it in the middle of its run.
    void Abort();
    /// Whether a condition that was asked in its last run has another answer now.
    virtual bool HasChanged() { return false; }
    RECORD(TreeTask)

protected:
    /// With all below it.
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

/// Answers at once. While a step behind it runs, it is asked again with each update, by OnUpdate alone; when its answer
/// has changed, that step ends.
class TreeConditional : public TreeTask {
public:
    bool HasChanged() override { return OnUpdate() != Status(); }
    RECORD(TreeConditional)
};

/// Decides over the status of its one child, and whether it runs again.
class TreeDecorator : public TreeTask {
public:
    bool HasChanged() override { return m_child && m_child->HasChanged(); }
    TreeStatus OnUpdate() override;
    RECORD(TreeDecorator)

protected:
    /// Asked before each update of the child. By default it runs until it ends once.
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
