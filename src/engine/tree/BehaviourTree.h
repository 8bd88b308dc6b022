#pragma once

#include "engine/tree/TreeTask.h"
#include "engine/tree/TreeVariable.h"

namespace engine {

/// Decides what somebody does. The first of the steps on its own object or on a child runs, and leads to all others. It
/// does nothing by itself: who has it asks for each update.
class BehaviourTree : public Component {
public:
    bool Repeats = true; // begins again once it has ended

    /// Finds its steps and variables, once. Nothing runs.
    void Load();
    /// Loads it first.
    void Enable();
    /// Breaks off what runs.
    void Disable();
    bool IsEnabled() const noexcept { return m_isEnabled; }
    void Update();
    /// How it stands with the whole tree.
    TreeStatus Status() const;

    /// In the order of the file, depth first.
    const std::vector<TreeTask*>& Tasks() const noexcept { return m_tasks; }
    template <class T> std::vector<T*> TasksOf() const {
        std::vector<T*> found;
        for (TreeTask* task : m_tasks)
            if (auto* match = dynamic_cast<T*>(task)) found.push_back(match);
        return found;
    }
    /// None for an unknown name, and for a variable of another kind.
    template <class V = TreeVariable> V* Variable(std::string_view name) const {
        return dynamic_cast<V*>(FindVariable(name));
    }
    /// Makes it ready for another user: variables are as when it was loaded, or last remembered.
    void RestoreVariables();
    void RememberVariables();
    RECORD(BehaviourTree)

private:
    std::vector<TreeTask*> Connect(SceneObject& object);
    TreeVariable* FindVariable(std::string_view name) const;
    void Complete();

    std::vector<TreeTask*> m_tasks;
    std::vector<TreeVariable*> m_variables;
    TreeTask* m_first = nullptr;
    bool m_isLoaded = false, m_isEnabled = false;
    bool m_hasEnded = false;
};

}
