#include "engine/ui/CanvasGroup.h"

#include "base/Describe.h"
#include "engine/ui/Selectable.h"

namespace engine {

DESCRIBE(CanvasGroup, Base<Component>, Opacity, PROPERTY(Interactable), BlocksPointers, IgnoresParents)
DESCRIBE(Mask, Base<Component>)

CanvasGroup& CanvasGroup::Of(SceneObject& object) {
    const auto group = object.Get<CanvasGroup>();
    return group ? *group : object.Add<CanvasGroup>();
}

void CanvasGroup::SetInteractable(bool isInteractable) {
    if (std::exchange(m_isInteractable, isInteractable) != isInteractable) UpdateChildren();
}
void CanvasGroup::OnEngineEnabled() {
    if (!m_isInteractable) UpdateChildren();
}
void CanvasGroup::OnEngineDisabled() {
    if (!m_isInteractable) UpdateChildren();
}
void CanvasGroup::UpdateChildren() const {
    if (!GetObject().IsInScene()) return;
    for (const Handle<Selectable>& selectable : GetObject().GetAllInChildren<Selectable>(Inactive::Included))
        if (selectable) selectable->UpdateColor();
}

bool CanvasGroup::AllowsInteraction(const SceneObject& object) {
    for (const Handle<CanvasGroup>& group : object.GetAllInParents<CanvasGroup>(Inactive::Included)) {
        if (!group->IsOn()) continue;
        if (!group->m_isInteractable) return false;
        if (group->IgnoresParents) return true;
    }
    return true;
}

}
