#pragma once

#include "ui/navigation/SelectableItem.h"

/// An item on a Stage that gamepads can select. Its position is calculated with the stage's camera.
class StageSelectableItem : public SelectableItem {
    RECORD(StageSelectableItem)

protected:
    engine::Handle<engine::Camera> GetCamera() const override;
};

/// A card from a sack or a chest. Its template sets m_activateOnSelectControl, so selecting it is the same as a tap.
class GamepadCard final : public StageSelectableItem {
    RECORD(GamepadCard)
};
