#pragma once

#include "engine/scene/SceneObject.h"

/// Gives its object a key by which the tutorial can find it while it is active. Designers add such a component to each
/// button and list item that a lesson may point at.
class TutorialUniqueComponent : public engine::Component {
public:
    using Target = engine::Handle<TutorialUniqueComponent>;

    const std::string& UniqueKey() const noexcept { return m_uniqueKey; }
    /// Returns the component that the key stands for. Overridden by components that register several keys.
    virtual Target GetThis(const std::string&) { return *this; }
    virtual void Register() { Register(m_uniqueKey, *this); }
    virtual void Deregister() { Deregister(m_uniqueKey, *this); }
    // These do nothing if there is no tutorial.
    static void Register(const std::string& key, const Target& component);
    static void Deregister(const std::string& key, const Target& component);

    /// Returns all components on and below an object, including inactive ones.
    static BXList<Target> GetAllIn(const engine::SceneObject& object) {
        return object.GetAllInChildren<TutorialUniqueComponent>(engine::Inactive::Included);
    }
    RECORD(TutorialUniqueComponent)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string m_uniqueKey;
    bool m_registerOnEnable = true;
};

/// Used by lessons to find a component whose key depends on the state of the game. Key returns the last part of that
/// key, such as a hero's position in the list.
class TutorialKeyBase : public engine::Component {
public:
    virtual std::string Key() const = 0;
    RECORD(TutorialKeyBase)
};
