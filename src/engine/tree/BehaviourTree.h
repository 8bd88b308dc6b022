#pragma once

#include "engine/tree/TreeTask.h"
#include "engine/tree/TreeVariable.h"

namespace engine {

/// A behaviour tree that controls a character. Its root is the first task on its own object or on a child; all other
/// tasks are children of that. It doesn't run by itself: its owner calls Update.
class BehaviourTree : public Component {
public:
    bool Repeats = true; // restarts when it has ended

    /// Finds the tasks and variables. Only the first call has an effect; nothing runs yet.
    void Load();
    /// Calls Load first.
    void Enable();
    /// Aborts the running tasks.
    void Disable();
    bool IsEnabled() const noexcept { return m_isEnabled; }
    void Update();
    /// The status of the whole tree.
    TreeStatus Status() const;

    /// Depth-first: each task is followed by its descendants.
    const std::vector<TreeTask*>& Tasks() const noexcept { return m_tasks; }
    template <class T> std::vector<T*> FindTasks() const {
        std::vector<T*> found;
        for (TreeTask* task : m_tasks)
            if (auto* match = dynamic_cast<T*>(task)) found.push_back(match);
        return found;
    }
    /// Returns null if the name is unknown or the variable has another type.
    template <class V = TreeVariable> V* Variable(std::string_view name) const {
        return dynamic_cast<V*>(FindVariable(name));
    }
    /// Prepares the tree for reuse: resets the variables to the values that they had when RememberVariables was last
    /// called, or else when the tree was loaded.
    void RestoreVariables();
    void RememberVariables();
    RECORD(BehaviourTree)

private:
    std::vector<TreeTask*> Connect(SceneObject& object);
    TreeVariable* FindVariable(std::string_view name) const;
    void Complete();

    std::vector<TreeTask*> m_tasks;
    std::vector<TreeVariable*> m_variables;
    TreeTask* m_rootTask = nullptr;
    bool m_isLoaded = false, m_isEnabled = false;
    bool m_hasEnded = false;
};

}
