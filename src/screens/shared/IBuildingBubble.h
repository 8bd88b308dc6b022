#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "game/data/kinds/Metagame.h"

class TutorialDisableBuildingBehaviour;

/// The bubble above a building. Widgets that lock the building use this interface.
struct IBuildingBubble {
    /// Decides whether the building is locked and explains why. Null if the building is never locked.
    engine::Handle<::TutorialDisableBuildingBehaviour> TutorialDisableBuildingBehaviour;

    virtual ~IBuildingBubble() = default;
    virtual engine::Handle<engine::SceneObject> ShowDummy() const = 0; ///< shown while the building is unlocked
    virtual engine::Handle<engine::SceneObject> HideDummy() const = 0; ///< shown while it is locked
    /// Shown once the player has got the task that unlocks the building.
    virtual engine::Handle<engine::SceneObject> EnabledDummy() const = 0;
    virtual engine::Handle<engine::Button> Button() const = 0;
};

/// The main screen of the village, which has one bubble for each building.
struct IBuildingBubbles {
    virtual ~IBuildingBubbles() = default;
    virtual engine::Handle<IBuildingBubble> GetBuildingBubble(VillageBuildingType building) = 0;
};
