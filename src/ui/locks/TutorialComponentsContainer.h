#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Handle.h"

class TutorialUniqueComponent;

/// The targets that the tutorial points at and waits for, by the keys that designers give to buttons, list items and
/// positions. TutorialManager creates this container as a SingletonManual.
///
///     components.StartCollection(Method<&Arrow::OnRegistered>(this), Method<&Arrow::OnDeregister>(this));
///     components.GetComponent<TutorialClickTarget>("smithy_begin")->Control();
class TutorialComponentsContainer : public base::Object {
public:
    using Component = engine::Handle<TutorialUniqueComponent>;
    using Callback = Handler<std::string, Component>;

    ActionNative<std::string, Component> EventRegistered; ///< raised after the component was added
    ActionNative<std::string, Component> EventDeregister; ///< raised before the removal; the component may be null

    /// Throws Exception if the key exists. The first component keeps it.
    void Register(const std::string& key, Component component);
    /// Removes the key, even if it belongs to another component. `component` is only for EventDeregister.
    void Deregister(const std::string& key, Component component);

    /// Returns null if the component has another type. Throws KeyNotFoundException for an unknown key.
    template <class T> engine::Handle<T> GetComponent(const std::string& key) const {
        return engine::As<T>(FindComponent(key));
    }

    /// Calls `addCallbacks` for each key that is already registered, and for each that is registered later. Calls
    /// `removeCallbacks` whenever a key is removed.
    void StartCollection(const Callback& addCallbacks, const Callback& removeCallbacks);
    /// Calls `removeCallbacks` for each key that is still registered, and then removes both callbacks.
    void StopCollection(const Callback& addCallbacks, const Callback& removeCallbacks);

private:
    Component FindComponent(const std::string& key) const;
    void CallForAll(const Callback& callback) const;

    BXDictionary<std::string, Component> m_dictionary;
    BX::Core::Registered<TutorialComponentsContainer> m_registered{*this};
};
