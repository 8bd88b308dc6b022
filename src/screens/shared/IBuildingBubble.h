#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "game/data/kinds/Metagame.h"

class TutorialDisableBuildingBehaviour;

/// The sign over a building of the village, as those see it who lock it.
struct IBuildingBubble {
    /// Says whether the building is open, and why not. None: nobody locks it.
    engine::Handle<::TutorialDisableBuildingBehaviour> TutorialDisableBuildingBehaviour;

    virtual ~IBuildingBubble() = default;
    virtual engine::Handle<engine::SceneObject> ShowDummy() const = 0; ///< the look of an open building
    virtual engine::Handle<engine::SceneObject> HideDummy() const = 0; ///< and of a locked one
    virtual engine::Handle<engine::SceneObject> EnabledDummy() const = 0;
    virtual engine::Handle<engine::Button> Button() const = 0;
};

/// The main screen of the village, which has one for each building.
struct IBuildingBubbles {
    virtual ~IBuildingBubbles() = default;
    /// Throws KeyNotFoundException for a building without one.
    virtual engine::Handle<IBuildingBubble> GetBuildingBubble(VillageBuildingType building) = 0;
};
