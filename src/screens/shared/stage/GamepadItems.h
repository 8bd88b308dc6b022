#pragma once

#include "ui/navigation/SelectableItem.h"

/// What gamepads choose on a Stage. It is where that camera shows it.
class SelectableOnStage : public SelectableItem {
    RECORD(SelectableOnStage)

protected:
    engine::Handle<engine::Camera> GetCamera() const override;
};

/// A card that has come out of a sack or chest. Choosing it is a tap on it.
class GamepadCard final : public SelectableOnStage {
    RECORD(GamepadCard)
};
