#pragma once

#include "engine/scene/SceneObject.h"

/// False only if the object has colliders and all of them are disabled.
bool IsTouchable(const engine::SceneObject& control);

/// Sets whether a widget can be pressed. `control` is the object that receives the touches. If it contains the widget,
/// as in the UI kit, both stay visible. A separate `control` is deactivated while the widget can't be pressed.
void SetTouchable(engine::SceneObject& control, const engine::SceneObject& widget, bool isTouchable);

/// Like SetTouchable, but also shows a locked widget in grey if `control` contains it.
void SetLocked(engine::SceneObject& control, const engine::SceneObject& widget, bool isLocked);

/// Changes all parts of the widget, except those with their own material.
void SetGrey(const engine::SceneObject& widget, bool isGrey);
