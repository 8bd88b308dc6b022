#pragma once

#include "ui/texts/TextAdapter.h"
#include "ui/toggles/UIToggleBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// A toggle that shows its content while it is on.
class UITabBehaviour : public UIToggleBehaviour {
public:
    void Lock(bool isLocked) override;
    RECORD(UITabBehaviour)

protected:
    void SetState() override;

private:
    engine::Handle<engine::SceneObject> m_content;
    engine::Handle<engine::SceneObject> m_lockedContent, m_unlockedContent;
    TextAdapter _label;
    engine::Color _activeColor, _inactiveColor; // for the label of an unlocked tab, and of a locked one
};

/// A group that contains only tabs.
class UITabGroupBehaviour : public UIToggleGroupBehaviour {
public:
    RECORD(UITabGroupBehaviour)

protected:
    BXList<engine::Handle<UIToggleBehaviour>> GetToggles() const override;

private:
    bool m_collectTogglesOnOneLayer = false; // collect only direct children of the group
};

}

using BX::Core::Engine::UILegacy::UITabBehaviour;
using BX::Core::Engine::UILegacy::UITabGroupBehaviour;
