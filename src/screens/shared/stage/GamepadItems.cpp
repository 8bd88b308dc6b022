#include "screens/shared/stage/GamepadItems.h"

#include "base/Describe.h"
#include "screens/shared/stage/Stage.h"

DESCRIBE(SelectableOnStage, Base<SelectableItem>)
DESCRIBE(GamepadCard, Base<SelectableOnStage>)

engine::Handle<engine::Camera> SelectableOnStage::GetCamera() const {
    return GetObject().GetAbove<Stage>(engine::Inactive::Included)->Camera();
}
