#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A touch or mouse event on a canvas.
struct PointerEvent {
    static constexpr int32_t MousePointer = -1;

    int32_t Id = MousePointer; // or the finger's ID
    Vector2f Position;         // in screen pixels from the lower left corner
    Vector2f Delta;            // since the previous frame
    Vector2f PressPosition;
    float Wheel = 0;             // in steps; positive away from the user
    Handle<SceneObject> Hit;     // the topmost widget under the pointer
    Handle<SceneObject> Pressed; // the object that received the press
    Handle<SceneObject> Dragged;
    bool IsDragging = false;
    Handle<engine::Camera> Camera; // draws the canvas under the pointer; during a drag, the canvas where it began

    /// The position on the plane of an object, in the object's local space. Nullopt if there is none.
    std::optional<Vector2f> PositionOn(const SceneObject& object) const;
};

/// The point where a ray intersects the plane of an object, in the object's local space.
std::optional<Vector2f> PointOn(const SceneObject& object, const Ray& ray);

// The events that components on canvases can handle. Presses, clicks, drags and the wheel are sent to the hit object or
// its nearest parent that has a component for the event, and to all such components there. For enter and exit events, a
// pointer over an object is also over all its parents. Disabled components don't get any events.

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
/// Pressed and released on the same object, without dragging.
struct IPointerClick {
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
/// Pressed on an object that can be dragged: see IDrag.
struct IPotentialDrag {
    virtual ~IPotentialDrag() = default;
    virtual void OnPotentialDrag(PointerEvent& event) = 0;
};
struct IBeginDrag {
    virtual ~IBeginDrag() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
/// Only objects with this interface can be dragged.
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

// Only sent to the selected object:

struct ISelection {
    virtual ~ISelection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
};
struct IMove {
    virtual ~IMove() = default;
    /// Called for arrow keys or a stick; each component is -1, 0 or 1.
    virtual void OnMove(Vector2i direction) = 0;
};
struct ITextInput {
    virtual ~ITextInput() = default;
    /// Called in every frame; get the typed text from Input.
    virtual void OnTextInput() = 0;
};

}
