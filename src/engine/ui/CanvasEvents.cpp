#include "engine/ui/CanvasEvents.h"

#include "base/Unhandled.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"

namespace engine {

namespace {
constexpr float DragThreshold = 10;                        // in pixels
constexpr float FirstRepeat = 0.5f, RepeatInterval = 0.1f; // in seconds, while a direction is held

float LengthOf(Vector2f from, Vector2f to) { return std::hypot(to.X - from.X, to.Y - from.Y); }
}

std::optional<Vector2f> PointOn(const SceneObject& object, const Ray& ray) {
    const Affine& plane = object.ToWorld();
    const Vector3f normal = Vector3f::Cross(plane.X, plane.Y);
    const float approach = Vector3f::Dot(normal, ray.Direction);
    if (approach == 0) return {};
    const float distance = Vector3f::Dot(normal, plane.Origin - ray.Origin) / approach;
    const Vector3f point = ray.Origin + ray.Direction * distance - plane.Origin;
    // Its coordinates along both axes, which may not be perpendicular.
    const float squaredArea = normal.sqrMagnitude();
    return Vector2f{Vector3f::Dot(Vector3f::Cross(point, plane.Y), normal) / squaredArea,
                    Vector3f::Dot(Vector3f::Cross(plane.X, point), normal) / squaredArea};
}

std::optional<Vector2f> PointerEvent::PositionOn(const SceneObject& object) const {
    return Camera ? PointOn(object, Camera->RayThrough(Position)) : std::nullopt;
}

void CanvasEvents::RunSafely(const std::function<void()>& callback) {
    base::Unhandled::Run(base::UnhandledKind::Frame, callback);
}

// ---- Update

void CanvasEvents::Step(float seconds) {
    Input& input = Input::Current();
    for (const Touch& touch : BXList<Touch>(input.Touches())) {
        FindOrAddPointer(touch.FingerId).IsCancelled = touch.Phase == TouchPhase::Cancelled;
        UpdatePointer(touch.FingerId, touch.Position, touch.Phase == TouchPhase::Began, touch.HasEnded(), 0);
    }
    if (!input.IsMobile() && input.MouseCursor().IsVisible()) {
        const MouseButtons& mouse = input.Mouse();
        UpdatePointer(PointerEvent::MousePointer, input.MousePosition(), mouse.WentDown(MouseButton::Left),
                      mouse.WentUp(MouseButton::Left), input.WheelSteps());
    } else {
        RemoveMouse();
    }
    std::erase_if(m_pointers, [](const auto& pointer) { return pointer->IsRemoved; });
    if (m_selected && !m_selected->IsActiveInHierarchy()) Select(nullptr);
    MoveSelected(seconds);
    if (m_selected) Notify(*m_selected, &ITextInput::OnTextInput);
}

void CanvasEvents::UpdateInertia(float seconds) {
    for (const Handle<ScrollView>& view : BXList<Handle<ScrollView>>(m_scrollViews))
        if (view) RunSafely([&] { view->UpdateInertia(seconds); });
}

CanvasEvents::Pointer& CanvasEvents::FindOrAddPointer(int32_t id) {
    for (const auto& pointer : m_pointers)
        if (pointer->Id == id && !pointer->IsRemoved) return *pointer;
    m_pointers.push_back(std::make_unique<Pointer>());
    m_pointers.back()->Id = id;
    return *m_pointers.back();
}

void CanvasEvents::UpdatePointer(int32_t id, Vector2f position, bool isDown, bool isUp, float wheel) {
    Pointer& pointer = FindOrAddPointer(id);
    if (isDown && id != PointerEvent::MousePointer) pointer.Position = position; // a new touch hasn't moved
    pointer.Delta = {position.X - pointer.Position.X, position.Y - pointer.Position.Y};
    pointer.Position = position;
    pointer.Wheel = wheel;
    FindHit(pointer);
    Hover(pointer, pointer.Hit);
    if (isDown) Press(pointer);
    if (LengthOf({}, pointer.Delta) > 0) Drag(pointer);
    if (wheel != 0)
        if (const auto target = Find<IWheel>(pointer.Hit)) Send(*target, &IWheel::OnWheel, pointer);
    if (!isUp) return;
    Release(pointer);
    if (id == PointerEvent::MousePointer) return;
    Hover(pointer, nullptr); // a lifted finger doesn't hover
    pointer.IsRemoved = true;
}

/// Removes the mouse pointer while the cursor is hidden.
void CanvasEvents::RemoveMouse() {
    const auto mouse = std::ranges::find(m_pointers, PointerEvent::MousePointer, &Pointer::Id);
    if (mouse == m_pointers.end()) return;
    Pointer& pointer = **mouse;
    pointer.IsRemoved = pointer.IsCancelled = true;
    Release(pointer);
    pointer.Hit = nullptr;
    Hover(pointer, nullptr);
}

/// Finds the topmost widget under the pointer.
void CanvasEvents::FindHit(Pointer& pointer) {
    m_candidates.clear();
    for (const Canvas* canvas : Canvas::All()) {
        const Handle<Camera> camera = canvas->IsDrawnSeparately() ? canvas->ViewCamera() : nullptr;
        if (!camera) continue;
        const float distance = camera->WorldToViewport(canvas->GetObject().Position()).Z;
        const int32_t order = -int32_t(m_candidates.size()); // if all else is equal, the first one wins
        m_candidates.push_back(
            {{camera->Depth, canvas->SortingLayerNumber(), canvas->SortingOrder, -distance, order}, canvas, camera});
    }
    std::ranges::sort(m_candidates, std::ranges::greater(), &Candidate::Rank);
    pointer.Hit = nullptr;
    for (const Candidate& candidate : m_candidates) {
        pointer.Hit = candidate.Canvas->Hit(candidate.Camera->RayThrough(pointer.Position));
        if (!pointer.Hit) continue;
        if (!pointer.Dragged) pointer.Camera = candidate.Camera; // a drag stays on its canvas
        return;
    }
}

bool CanvasEvents::IsOverElement(int32_t pointer) const {
    return std::ranges::any_of(m_pointers,
                               [&](const auto& candidate) { return candidate->Id == pointer && candidate->Hit; });
}

/// All parents of the hit object are entered as well.
void CanvasEvents::Hover(Pointer& pointer, Handle<SceneObject> over) {
    std::vector<Handle<SceneObject>> entered;
    for (; over; over = over->Parent()) entered.push_back(over);
    const auto previouslyEntered = std::exchange(pointer.Entered, entered);
    for (const auto& object : previouslyEntered)
        if (object && !std::ranges::count(entered, object)) Send(*object, &IPointerExit::OnPointerExit, pointer);
    for (const auto& object : entered)
        if (object && !std::ranges::count(previouslyEntered, object))
            Send(*object, &IPointerEnter::OnPointerEnter, pointer);
}

void CanvasEvents::Press(Pointer& pointer) {
    pointer.PressPosition = pointer.Position;
    pointer.IsDragging = false;
    if (const auto selected = Find<ISelection>(pointer.Hit); selected != m_selected) Select(selected);
    pointer.Pressed = Find<IPointerDown>(pointer.Hit);
    if (pointer.Pressed)
        Send(*pointer.Pressed, &IPointerDown::OnPointerDown, pointer);
    else
        pointer.Pressed = Find<IPointerClick>(pointer.Hit);
    pointer.Dragged = Find<IDrag>(pointer.Hit);
    if (pointer.Dragged) Send(*pointer.Dragged, &IPotentialDrag::OnPotentialDrag, pointer);
}

/// If the dragged object isn't the pressed one, the pressed one is released when the drag starts.
void CanvasEvents::Drag(Pointer& pointer) {
    if (!pointer.Dragged) return;
    if (!pointer.IsDragging) {
        if (LengthOf(pointer.PressPosition, pointer.Position) < DragThreshold) return;
        pointer.IsDragging = true;
        Send(*pointer.Dragged, &IBeginDrag::OnBeginDrag, pointer);
        if (pointer.Pressed && pointer.Pressed != pointer.Dragged) {
            Send(*pointer.Pressed, &IPointerUp::OnPointerUp, pointer);
            pointer.Pressed = nullptr;
        }
    }
    if (pointer.Dragged) Send(*pointer.Dragged, &IDrag::OnDrag, pointer);
}

void CanvasEvents::Release(Pointer& pointer) {
    const Handle<SceneObject> pressed = std::exchange(pointer.Pressed, nullptr);
    if (pressed) Send(*pressed, &IPointerUp::OnPointerUp, pointer);
    const Handle<SceneObject> clicked = Find<IPointerClick>(pointer.Hit);
    if (clicked && pressed && !pointer.IsDragging && !pointer.IsCancelled && Find<IPointerClick>(pressed) == clicked)
        Send(*clicked, &IPointerClick::OnPointerClick, pointer);
    if (pointer.Dragged && pointer.IsDragging) Send(*pointer.Dragged, &IEndDrag::OnEndDrag, pointer);
    pointer.IsDragging = false;
    pointer.Dragged = nullptr;
}

// ---- Selection

void CanvasEvents::Select(Handle<SceneObject> object) {
    if (object == m_selected) return;
    const Handle<SceneObject> previous = std::exchange(m_selected, object);
    if (previous) Notify(*previous, &ISelection::OnDeselect);
    if (object && m_selected == object) Notify(*object, &ISelection::OnSelect);
}

void CanvasEvents::MoveSelected(float seconds) {
    const auto sign = [](const char* axis) {
        const float value = Input::Current().RawAxis(axis);
        return int32_t(value > 0) - int32_t(value < 0);
    };
    const Vector2i direction{sign("Horizontal"), sign("Vertical")};
    const bool isNew = std::exchange(m_direction, direction) != direction;
    m_secondsToRepeat = isNew ? FirstRepeat : m_secondsToRepeat - seconds;
    if (direction == Vector2i() || !m_selected || (!isNew && m_secondsToRepeat > 0)) return;
    if (!isNew) m_secondsToRepeat = RepeatInterval;
    Notify(*m_selected, &IMove::OnMove, direction);
}

}
