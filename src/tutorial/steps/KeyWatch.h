#pragma once

#include "core/utils/Singleton.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialUniqueComponent.h"

/// Follows the keys by which the tutorial finds widgets and places. Each step has one, which ends with it:
///
///     m_shownKeys.Follow<TutorialMarkerTarget>(m_uniqueKey, [this](const auto& marker) { Show(marker->Tag()); });
class KeyWatch {
public:
    using Component = TutorialComponentsContainer::Component;
    using Callback = TutorialComponentsContainer::Callback;

    /// What a key stands for now. Throws KeyNotFoundException for an unknown one, NullReferenceException for something
    /// else than a T.
    template <class T> static T& Find(const std::string& key) {
        return *BX::Core::SingletonManual<TutorialComponentsContainer>::Instance()->GetComponent<T>(key);
    }

    KeyWatch() = default;
    KeyWatch(const KeyWatch&) = delete;
    /// Without a word.
    ~KeyWatch();

    /// Tells of all keys that are there, at once, and then of each that comes and goes. Nothing where there is no
    /// tutorial. Either may end the watch.
    void Follow(Callback come, Callback go = nullptr);
    /// Follows one key only, with what it stands for: none when that is something else than a T.
    template <class T> void Follow(const std::string& key, Handler<engine::Handle<T>> come, Handler<> go = nullptr) {
        Follow(
            [key, come](const std::string& other, const Component& component) {
                if (other == key) come(engine::As<T>(component->GetThis(key)));
            },
            [key, go](const std::string& other, const Component&) {
                if (other == key) go.SafeInvoke();
            });
    }
    /// Forgets all widgets that are still there.
    void Stop();

private:
    void OnRegistered(std::string key, Component component) { m_come.SafeInvoke(key, component); }
    void OnDeregistered(std::string key, Component component) { m_go.SafeInvoke(key, component); }

    bool m_isOn = false;
    Callback m_come, m_go;
};
