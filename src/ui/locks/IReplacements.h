#pragma once

#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

/// Tells that the player has dragged something to its place, or has put it there with two taps. Whoever lets him do
/// that registers himself as a SingletonManual<IReplacements>.
struct IReplacements {
    virtual ~IReplacements() = default;
    ActionNative<engine::SceneObject&, engine::SceneObject&, bool> EventSuccessReplaced; ///< what, where, was it a drag
};
