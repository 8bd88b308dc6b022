#pragma once

#include "core/utils/Singleton.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialUniqueComponent.h"

/// Tracks the keys by which the tutorial finds widgets and positions. Each step has a tracker, which stops when the
/// step ends:
///
///     m_shownKeys.Track<TutorialMarkerTarget>(m_uniqueKey, [this](const auto& marker) { Show(marker->Tag()); });
class TutorialKeyTracker {
public:
    using Component = TutorialComponentsContainer::Component;
    using Callback = TutorialComponentsContainer::Callback;

    /// The object with this key. Throws KeyNotFoundException if there is none, and NullReferenceException if it isn't a
    /// T.
    template <class T> static T& Find(const std::string& key) {
        return *BX::Core::SingletonManual<TutorialComponentsContainer>::Instance()->GetComponent<T>(key);
    }

    TutorialKeyTracker() = default;
    TutorialKeyTracker(const TutorialKeyTracker&) = delete;
    /// Stops without calling back.
    ~TutorialKeyTracker();

    /// Calls `onAdded` for all existing keys immediately, and for each new one. Calls `onRemoved` when a key is
    /// removed. Both can stop the tracking. Does nothing if there is no tutorial.
    void Track(Callback onAdded, Callback onRemoved = nullptr);
    /// Tracks a single key. `onAdded` gets null if the object isn't a T.
    template <class T>
    void Track(const std::string& key, Handler<engine::Handle<T>> onAdded, Handler<> onRemoved = nullptr) {
        Track(
            [key, onAdded](const std::string& changedKey, const Component& component) {
                if (changedKey == key) onAdded(engine::As<T>(component->GetThis(key)));
            },
            [key, onRemoved](const std::string& changedKey, const Component&) {
                if (changedKey == key) onRemoved.SafeInvoke();
            });
    }
    /// Calls `onRemoved` for all keys that still exist.
    void Stop();

private:
    void OnRegistered(std::string key, Component component) { m_onAdded.SafeInvoke(key, component); }
    void OnDeregistered(std::string key, Component component) { m_onRemoved.SafeInvoke(key, component); }

    bool m_isTracking = false;
    Callback m_onAdded, m_onRemoved;
};
