#pragma once

#include "core/collections/BXDictionary.h"
#include "tutorial/steps/TutorialKeyTracker.h"
#include "ui/touch/Control.h"

/// Unlocks widgets while all others are locked, and restores their previous states.
class UnlockedControls {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    void Unlock(Control& control);
    /// The control may have been destroyed.
    void Restore(const engine::Handle<Control>& control);
    /// Unlocks a TutorialClickTarget until Restore is called with its key. Other targets are ignored.
    void Unlock(const std::string& key, const TutorialKeyTracker::Component& component);
    void Restore(const std::string& key);

private:
    BXDictionary<engine::Handle<Control>, bool> m_previousStates;
    BXDictionary<std::string, engine::Handle<Control>> m_byKey;
};
