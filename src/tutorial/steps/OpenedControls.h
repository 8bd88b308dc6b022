#pragma once

#include "core/collections/BXDictionary.h"
#include "tutorial/steps/KeyWatch.h"
#include "ui/touch/Control.h"

/// Widgets that a step has opened to the player, while all others are locked. Each gets back what it had.
class OpenedControls {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    void Open(Control& control);
    /// Its screen may have gone.
    void Restore(const engine::Handle<Control>& control);
    /// The same for a TutorialClickTarget, as long as its key is there. Others are left alone.
    void Open(const std::string& key, const KeyWatch::Component& component);
    void Restore(const std::string& key);

private:
    BXDictionary<engine::Handle<Control>, bool> m_before;
    BXDictionary<std::string, engine::Handle<Control>> m_byKey;
};
