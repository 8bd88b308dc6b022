#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"

class TutorialUniqueComponent;

/// What the tutorial points at and waits for, by keys that designers give to buttons, list items and places. The
/// tutorial makes it, and then it is SingletonManual; before that and afterwards nothing is registered.
///
///     components.StartCollection(Method<&Arrow::OnRegistered>(this), Method<&Arrow::OnDeregister>(this));
///     components.GetComponent<TutorialClickTarget>("smithy_begin")->Control();
class TutorialComponentsContainer : public base::Object {
public:
    using Component = engine::Handle<TutorialUniqueComponent>;
    using Callback = Handler<std::string, Component>;

    ActionNative<std::string, Component> EventRegistered; ///< after it was added
    ActionNative<std::string, Component> EventDeregister; ///< before it goes; it may be destroyed already

    /// Throws Exception when the key is there already. The first one stays.
    void Register(const std::string& key, Component component);
    /// Whatever the key stands for.
    void Deregister(const std::string& key, Component component);

    /// None when it is something else. Throws KeyNotFoundException for an unknown key.
    template <class T> engine::Handle<T> GetComponent(const std::string& key) const {
        return engine::As<T>(FindComponent(key));
    }

    /// Tells of each key exactly once that it is there, and once that it has gone, or that nobody listens any more.
    void StartCollection(const Callback& addCallbacks, const Callback& removeCallbacks);
    void StopCollection(const Callback& addCallbacks, const Callback& removeCallbacks);

private:
    Component FindComponent(const std::string& key) const;
    void TellAll(const Callback& callback) const;

    BXDictionary<std::string, Component> m_dictionary;
    BX::Core::Registered<TutorialComponentsContainer> m_registered{*this};
};
