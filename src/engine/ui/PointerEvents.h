#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// What a finger or the mouse does on a canvas.
struct PointerEvent {
    static constexpr int32_t MousePointer = -1;

    int32_t Id = MousePointer; // or the finger's number
    Vector2f Position;         // in pixels of the screen, from the lower left corner
    Vector2f Delta;            // since the event before
    Vector2f PressPosition;
    float Wheel = 0;             // steps away from the user
    Handle<SceneObject> Hit;     // the topmost widget under it
    Handle<SceneObject> Pressed; // who got the press
    Handle<SceneObject> Dragged;
    bool IsDragging = false;
    Handle<engine::Camera> Camera; // that shows the canvas which was hit, now or at the press

    /// Where it points to on the plane of an object, in the object's own space. None when it can't be seen.
    std::optional<Vector2f> On(const SceneObject& object) const;
};

/// Where a ray goes through the plane of an object, in the object's own space.
std::optional<Vector2f> PointOn(const SceneObject& object, const Ray& ray);

// What components of canvases may want to know. Presses, clicks, drags and turns of the wheel go to the nearest object
// at or above the hit one that has a component for them, and there to all of these. Those switched off hear nothing.

struct IPointerEnter {
    virtual ~IPointerEnter() = default;
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
struct IPointerExit {
    virtual ~IPointerExit() = default;
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
struct IPointerDown {
    virtual ~IPointerDown() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct IPointerUp {
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
/// Released where it was pressed, without a drag.
struct IPointerClick {
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
/// Pressed by somebody who may go on to drag.
struct IPotentialDrag {
    virtual ~IPotentialDrag() = default;
    virtual void OnPotentialDrag(PointerEvent& event) = 0;
};
struct IBeginDrag {
    virtual ~IBeginDrag() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
/// Only who has this is dragged.
struct IDrag {
    virtual ~IDrag() = default;
    virtual void OnDrag(PointerEvent& event) = 0;
};
struct IEndDrag {
    virtual ~IEndDrag() = default;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
struct IWheel {
    virtual ~IWheel() = default;
    virtual void OnWheel(PointerEvent& event) = 0;
};

// To the selected object only:

struct ISelection {
    virtual ~ISelection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
};
struct IMove {
    virtual ~IMove() = default;
    /// By keys or a stick: each part is -1, 0 or 1.
    virtual void OnMove(Vector2i direction) = 0;
};
struct IWriting {
    virtual ~IWriting() = default;
    /// In every frame: the Input has what was typed.
    virtual void OnWrite() = 0;
};

}
