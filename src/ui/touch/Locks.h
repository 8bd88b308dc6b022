#pragma once

#include "engine/scene/SceneObject.h"

/// True if the control on this object can be touched. False if the object has colliders but all of them are disabled.
bool IsTouchable(const engine::SceneObject& control);

/// Sets whether a widget can be pressed. `control` is the object that receives the touches. If it is separate from
/// the widget, it is deactivated; if it contains the widget, as in the UI kit, it stays visible.
void SetTouchable(engine::SceneObject& control, const engine::SceneObject& widget, bool isTouchable);

/// Like SetTouchable, but also shows a locked widget in grey if `control` contains it.
void SetLocked(engine::SceneObject& control, const engine::SceneObject& widget, bool isLocked);

/// Changes all parts of the widget, except those with their own material.
void SetGrey(const engine::SceneObject& widget, bool isGrey);
