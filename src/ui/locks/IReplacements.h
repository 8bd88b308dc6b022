#pragma once

#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

/// Reports that the player has moved an object to a target, by dragging or with two taps. The class that implements
/// this registers itself as a SingletonManual<IReplacements>.
struct IReplacements {
    virtual ~IReplacements() = default;
    ActionNative<engine::SceneObject&, engine::SceneObject&, bool> EventSuccessReplaced; ///< object, target, isDragged
};
