#pragma once

#include "engine/scene/SceneObject.h"

/// Gives its object a key by which the tutorial finds it, as long as it is switched on. New buttons and list items of
/// screens get one when they are made.
class TutorialUniqueComponent : public engine::Component {
public:
    using Target = engine::Handle<TutorialUniqueComponent>;

    const std::string& UniqueKey() const noexcept { return m_uniqueKey; }
    /// What the key really stands for.
    virtual Target GetThis(const std::string&) { return *this; }
    virtual void Register() { Register(m_uniqueKey, *this); }
    virtual void Deregister() { Deregister(m_uniqueKey, *this); }
    // They do nothing where there is no tutorial.
    static void Register(const std::string& key, const Target& component);
    static void Deregister(const std::string& key, const Target& component);

    /// All of an object, switched on or not.
    static BXList<Target> Below(const engine::SceneObject& object) {
        return object.GetAllBelow<TutorialUniqueComponent>(engine::Inactive::Included);
    }
    RECORD(TutorialUniqueComponent)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string m_uniqueKey;
    bool m_registerOnEnable = true;
};

/// A part of a key that follows from the state of the game.
class TutorialKeyBase : public engine::Component {
public:
    virtual std::string Key() const = 0;
    RECORD(TutorialKeyBase)
};
