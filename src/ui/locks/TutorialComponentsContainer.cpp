/*
 * Maps keys to components and reports each change to the collectors. A collector gets the keys
 * that already exist from a walk over the dictionary and the later ones from the events. The order
 * of subscribing, walking and changing the dictionary matters, because callbacks may register or
 * deregister keys themselves.
 */
#include "ui/locks/TutorialComponentsContainer.h"

#include "app/utils/SceneBehaviourExtensions.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"
#include "ui/locks/TutorialUniqueComponent.h"

using Aldermoor::Logging::AotLog;

void TutorialComponentsContainer::Register(const std::string& key, Component component) {
    // A duplicate leaves the dictionary as it is and raises no event. Both components are logged
    // with their full names, and each message refers to its object, so that the two can be found
    // in the scene.
    if (const Component* previous = m_dictionary.Find(key)) {
        const auto name = [](const Component& entry) { return SceneBehaviourExtensions::GetFullName(entry); };
        Debug::LogError("Key '" + key + "' already added! New component is '" + name(component) + "'", component.Get());
        Debug::LogError("Previous component is '" + name(*previous) + "'", previous->Get());
        throw base::Exception("Key '" + key + "' already added! For more information see messages above.");
    }
    m_dictionary.Add(key, component);
    EventRegistered.SafeInvoke(key, component);
}

void TutorialComponentsContainer::Deregister(const std::string& key, Component component) {
    // Raised while the key is still in the dictionary, so a callback can still look it up.
    EventDeregister.SafeInvoke(key, component);
    m_dictionary.Remove(key);
}

TutorialComponentsContainer::Component TutorialComponentsContainer::FindComponent(const std::string& key) const {
    const Component component = m_dictionary[key];
    return component->GetThis(key); // a list is registered for the keys of all its items
}

/// Works on a copy, since callbacks can register and deregister components.
void TutorialComponentsContainer::CallForAll(const Callback& callback) const {
    // A key that an earlier callback has deregistered is skipped: if the callback for "a" removes
    // "b", the copy still has "b", but its component is no longer reported as present.
    for (const auto& [key, component] : BXDictionary(m_dictionary))
        if (m_dictionary.ContainsKey(key)) callback.SafeInvoke(key, component);
}

// Logs the hash of each callback with the type and address of its target, so that a StopCollection
// entry can be matched with its StartCollection entry. A callback without a target gets an empty
// type name.
static void LogCollection(std::string_view what,
                          const Handler<std::string, TutorialComponentsContainer::Component>& add,
                          const Handler<std::string, TutorialComponentsContainer::Component>& remove) {
    const auto describe = [](std::string_view begin, const auto& callbacks) {
        const auto owner = callbacks.Target();
        return base::Format("{0} = {1} object = {2} ({3});", begin, callbacks.GetHashCode(),
                            owner ? base::TypeName(typeid(*owner)) : "", size_t(owner.Get()));
    };
    AotLog::Information("{0}{1}", describe(std::string(what) + " addCallbacks", add),
                        describe(" removeCallbacks", remove));
}

/// Subscribes first: if `addCallbacks` registers more keys, CallForAll skips them, and the event reports them.
void TutorialComponentsContainer::StartCollection(const Callback& addCallbacks, const Callback& removeCallbacks) {
    LogCollection("StartCollection", addCallbacks, removeCallbacks);
    EventRegistered += addCallbacks;
    EventDeregister += removeCallbacks;
    CallForAll(addCallbacks);
}

void TutorialComponentsContainer::StopCollection(const Callback& addCallbacks, const Callback& removeCallbacks) {
    LogCollection("StopCollection", addCallbacks, removeCallbacks);
    // Called while both callbacks are still subscribed: if one of these calls deregisters a
    // further key, the event reports it, and CallForAll then skips it.
    CallForAll(removeCallbacks);
    EventRegistered -= addCallbacks;
    EventDeregister -= removeCallbacks;
}
