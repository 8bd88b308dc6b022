#include "engine/ui/CanvasGroup.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(CanvasGroup, Base<Component>, Opacity, IsInteractable, BlocksPointers, IgnoresParents)
DESCRIBE(Mask, Base<Component>)

bool CanvasGroup::AllowsInteraction(const SceneObject& object) {
    for (const Handle<CanvasGroup>& group : object.GetAllAbove<CanvasGroup>(Inactive::Included)) {
        if (!group->IsOn()) continue;
        if (!group->IsInteractable) return false;
        if (group->IgnoresParents) return true;
    }
    return true;
}

}
