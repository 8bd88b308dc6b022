/*
 * Extends toggles with content that is visible only in the on state and with a locked look, and
 * gathers such tabs for a group. The base classes keep the state and the selection.
 */
#include "ui/toggles/UITabBehaviour.h"

#include "base/Describe.h"
#include "ui/panels/ShowEither.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UITabBehaviour, Base<UIToggleBehaviour>, m_content, m_lockedContent, m_unlockedContent, _label, _activeColor,
         _inactiveColor)
DESCRIBE(UITabGroupBehaviour, Base<UIToggleGroupBehaviour>, m_collectTogglesOnOneLayer)

void UITabBehaviour::SetState() {
    UIToggleBehaviour::SetState();
    ShowEither(Toggled(), m_content, nullptr);
}

void UITabBehaviour::Lock(bool isLocked) {
    UIToggleBehaviour::Lock(isLocked);
    if (_label.HasComponent()) _label.SetColor(isLocked ? _inactiveColor : _activeColor);
    ShowEither(isLocked, m_lockedContent, m_unlockedContent);
}

BXList<engine::Handle<UIToggleBehaviour>> UITabGroupBehaviour::GetToggles() const {
    BXList<engine::Handle<UIToggleBehaviour>> tabs;
    // The search also finds tabs deeper in the hierarchy, such as those of a nested group; the
    // parent check leaves them out. The base's m_initialToggles isn't used here.
    for (const auto& tab : GetObject().GetAllInChildren<UITabBehaviour>(engine::Inactive::Included))
        if (!m_collectTogglesOnOneLayer || tab->GetObject().Parent() == engine::Handle(GetObject())) tabs.Add(tab);
    return tabs;
}

}
