#pragma once

#include "engine/scene/SceneObject.h"

/// Whether fingers would find the control on that object: not when it has colliders, and all are switched off.
bool IsTouchable(const engine::SceneObject& control);

/// Whether fingers and gamepads can press a widget. `control` is the object that they touch. One that only lies beside
/// the widget goes while they can't; one that is the widget itself, as in the kit, stays to be seen.
void SetTouchable(engine::SceneObject& control, const engine::SceneObject& widget, bool isTouchable);

/// The same, and whoever can't press it sees that: it is grey.
void SetLocked(engine::SceneObject& control, const engine::SceneObject& widget, bool isLocked);

/// All that the widget shows. What has a material of its own keeps it.
void SetGrey(const engine::SceneObject& widget, bool isGrey);
