#include "screens/shared/stage/GamepadItems.h"

#include "base/Describe.h"
#include "screens/shared/stage/Stage.h"

DESCRIBE(SelectableOnStage, Base<SelectableItem>)
DESCRIBE(GamepadCard, Base<SelectableOnStage>)

engine::Rect SelectableOnStage::GetRect() const {
    throw base::NotImplementedException(
        base::Format("GetRect is not implemented for {0} class! Don't use this method in ZR project!",
                     AsRecord().Type.SimpleName()));
}

engine::Handle<engine::Camera> SelectableOnStage::GetCamera() const {
    return GetObject().GetAbove<Stage>(engine::Inactive::Included)->Camera();
}
