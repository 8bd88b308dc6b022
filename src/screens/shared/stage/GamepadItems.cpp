/*
 * Gives selectable items the camera of the Stage among their parents, which is found even while it
 * is inactive.
 */
#include "screens/shared/stage/GamepadItems.h"

#include "base/Describe.h"
#include "screens/shared/stage/Stage.h"

DESCRIBE(StageSelectableItem, Base<SelectableItem>)
DESCRIBE(GamepadCard, Base<StageSelectableItem>)

engine::Handle<engine::Camera> StageSelectableItem::GetCamera() const {
    return GetObject().GetInParents<Stage>(engine::Inactive::Included)->Camera();
}
