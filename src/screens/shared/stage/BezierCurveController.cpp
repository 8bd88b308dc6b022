/*
 * Runs a carousel whose items rest in slots along a curve. InitializeSlots has to come first,
 * because it computes the slot points that all movement reads. Touches reach the controller
 * through the items' events or the scroll area, and while a drag lasts, Tick turns finger movement
 * into _currentOffset, a fractional number of slots. _indexOffset is the whole offset at which the
 * items rest, and it changes only when a drag settles, an item is centred or the slots are
 * rebuilt. Items then glide to their new slots with MoveTo, while FollowTarget eases them along
 * during a drag and back afterwards.
 */
#include "screens/shared/stage/BezierCurveController.h"

#include "base/Describe.h"
#include "core/math/SmoothDamp.h"
#include "engine/routine/Time.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(BezierCurveItem, Base<UIBehaviourBase>)
DESCRIBE(BezierCurveController, Base<UIBehaviourBase>, _clampThreshold, _curvePoints, _movementRate, _chestScaling,
         _relativeChestPositionsOnCurve, _movingSpeedCoefficient, _chestReturnSpeed, _scrollAreaControl)

// ---- Item

void BezierCurveItem::OnInit() {
    // EventClick doesn't wait for the release, because the press may also be the start of a drag.
    m_subscriptions.Add(Control()->EventDown, [this] { EventClick.SafeInvoke(*this); });
    m_subscriptions.Add(Control()->EventRelease, [this] { EventRelease.SafeInvoke(*this); });
}

void BezierCurveItem::MoveTo(Vector3f targetPosition, Quaternion targetRotation, float targetScale,
                             const engine::Curve& movementRate, float timeModifier) {
    IsMoving = true;
    // Cancels an unfinished Glide, so that two of them don't pull at the same item. The cancelled
    // one doesn't invoke EventStopMoving; only a movement that runs to its end does.
    StopAllRoutines();
    const float duration = movementRate.Last().Time * timeModifier;
    StartRoutine(Glide(targetPosition, targetRotation, targetScale, movementRate, duration));
}

// The curve is taken by value because the coroutine outlives the call to MoveTo, whose parameter
// is only a reference.
engine::Routine<> BezierCurveItem::Glide(Vector3f position, Quaternion rotation, float scale, engine::Curve rate,
                                         float duration) {
    engine::SceneObject& object = GetObject();
    const Vector3f scaleBefore = object.LocalScale();
    const Quaternion rotationBefore = object.Rotation();
    Vector3f velocity;
    co_await engine::NextFrame();
    for (float time = 0; time < duration; time += engine::Time::RealFrameTime()) {
        const float fraction = rate.At(time);
        // The position is damped from wherever the item is now and doesn't follow the curve.
        // Turning and scaling go from their starting values by the curve's fraction, which may
        // exceed 1 to overshoot: from scale 1 to 2, a fraction of 1.1 gives 2.1.
        object.SetPosition(SmoothDamp(object.Position(), position, velocity, duration, engine::Time::RealFrameTime()));
        object.SetRotation(Quaternion::SLerpUnclamped(rotationBefore, rotation, fraction));
        object.SetLocalScale(scaleBefore + (Vector3f(scale, scale, scale) - scaleBefore) * fraction);
        co_await engine::NextFrame();
    }
    // Damping only approaches the target, so the exact position is set at the end.
    object.SetPosition(position);
    object.SetRotation(rotation);
    // Cleared before the event, so that listeners already see the item at rest.
    IsMoving = false;
    EventStopMoving.SafeInvoke(*this);
}

// ---- Carousel

static int32_t Round(float number) { return int32_t(std::nearbyint(number)); }

void BezierCurveController::OnInit() {
    m_subscriptions.Add(UIManager::Instance().ControlInput().EventControlDown,
                        Method<&BezierCurveController::OnAnyControlDown>(this));
    if (!_scrollAreaControl) return;
    m_subscriptions.Add(_scrollAreaControl->EventDown, Method<&BezierCurveController::OnScrollAreaClick>(this));
    m_subscriptions.Add(_scrollAreaControl->EventRelease, Method<&BezierCurveController::OnScrollAreaRelease>(this));
}

void BezierCurveController::InitializeSlots(const BXList<Item>& items, int32_t itemIndexInCenter,
                                            Blocker interactionBlocker) {
    const BXList<Item> newItems = items, previousItems = _elements; // a copy, because `items` may refer to _elements
    // Also resets m_elementsCount, so the new count must be stored after this call and before
    // SlotsCount is used.
    RemoveAllItems();
    m_elementsCount = newItems.Count();
    m_interactionBlocker = std::move(interactionBlocker);
    _points.Clear();
    for (int32_t slot = 0; slot < SlotsCount(); ++slot) {
        const float t = _relativeChestPositionsOnCurve.At(NormalizedSlotPosition(slot));
        _points.Add({_curvePoints->GetPosition(t), _curvePoints->GetRotation(t)});
    }
    for (const Item& item : newItems) AddItem(*item);
    // Puts the chosen item into the middle slot. With 5 items, Half() is 2 and there are 9 slots,
    // the middle one being 4. Centring item 1 gives offset 1, and 1 + 2 + 1 = 4. The index must be
    // that of an existing item, because the offset isn't clamped here.
    _indexOffset = Half() - itemIndexInCenter;
    SetCurrentOffset(float(_indexOffset));
    for (int32_t i = 0; i < m_elementsCount; ++i)
        if (!previousItems.Contains(newItems[i])) PutIntoSlot(*newItems[i], i + Half() + _indexOffset);
    // Items that were on the carousel before glide from where they are, whereas new ones already
    // stand in their slots.
    RepositionItems();
    m_slotInited = true;
}

void BezierCurveController::RecreateAndReposition() { InitializeSlots(_elements, _elements.Count() / 2); }

void BezierCurveController::UpdateItemsWith(std::span<const std::any> innerItems) {
    for (int32_t i = 0; i < _elements.Count(); ++i) _elements[i]->SetItem(innerItems[i]);
}

// Leaves m_elementsCount and the slot points alone; InitializeSlots sets both before it calls
// this. The world transform is kept so that an item doesn't jump when its parent changes.
void BezierCurveController::AddItem(BezierCurveItem& item) {
    _elements.Add(item);
    item.GetObject().SetActive(true);
    item.GetObject().SetParent(_curvePoints->GetObject(), engine::Keep::WorldTransform);
    m_itemSubscriptions.Add(item.EventClick, Method<&BezierCurveController::OnItemClick>(this));
    m_itemSubscriptions.Add(item.EventRelease, Method<&BezierCurveController::OnItemRelease>(this));
    m_itemSubscriptions.Add(item.EventStopMoving, Method<&BezierCurveController::OnItemStopMoving>(this));
}

void BezierCurveController::RemoveAllItems() {
    m_itemSubscriptions.Clear();
    _elements.Clear();
    m_elementsCount = 0;
    _currentOffset = 0;
    StopScrollingState();
}

// ---- Positions

float BezierCurveController::NormalizedSlotPosition(int32_t slotIndex) const {
    const int32_t count = SlotsCount();
    if (count < 2) return 0.5f;
    // The second limit matters for even counts, where more slots lie before the middle than after
    // it. With 8 slots the step is min(1/7, 0.5/4) = 0.125, so slot 0 is at 0, slot 4 at 0.5 and
    // slot 7 at 0.875. With 9 slots both limits are 0.125 and the last slot reaches 1.
    const float step = std::min(1 / float(count - 1), 0.5f / float(count / 2));
    return Mathf::Clamp01(step * float(slotIndex - count / 2) + 0.5f);
}

/// Places the item immediately, because otherwise all new items would fly out of the middle of the stage.
void BezierCurveController::PutIntoSlot(const BezierCurveItem& item, int32_t slot) const {
    const float scale = ScaleAt(slot);
    item.GetObject().SetPosition(_points[slot].Position);
    item.GetObject().SetRotation(_points[slot].Rotation);
    item.GetObject().SetLocalScale({scale, scale, scale});
}

void BezierCurveController::RepositionItems() {
    for (int32_t i = 0; i < m_elementsCount; ++i) {
        const int32_t slot = i + Half() + _indexOffset;
        BezierCurveItem& item = *_elements[i];
        // Must be up to date before the glide ends, because OnItemStopMoving uses it to pick the
        // item to announce.
        item.IsSelected = slot == CenteredSlotIndex();
        item.MoveTo(_points[slot].Position, _points[slot].Rotation, ScaleAt(slot), _movementRate, 1);
    }
}

/// Shifts the offset so that it is rounded to the next slot only when the items are most of the way there.
float BezierCurveController::ApplyDragThreshold(float offset) const {
    const float distance = std::abs(offset - float(_indexOffset));
    // With a threshold of 0.75 and a resting offset of 0, dragging to 0.7 gives 0.25, which rounds
    // to 0, while 0.8 gives 1.25, which rounds to 1. The push is less than 0.5 so that whole
    // distances survive: 1.0 becomes 0.55 and still rounds to 1. This works for thresholds between
    // about 0.05 and 0.95.
    const float push = distance - std::trunc(distance) < _clampThreshold ? -0.45f : 0.45f;
    return offset + (offset < float(_indexOffset) ? -push : push);
}

void BezierCurveController::SetCurrentOffset(float offset) {
    _currentOffset = offset;
    // During a drag, the focus moves ahead to the item that would be centred on release, while
    // _indexOffset still holds the old resting place.
    Focus(offset == float(_indexOffset) ? _indexOffset : ClampOffset(Round(ApplyDragThreshold(offset))));
}

void BezierCurveController::Focus(int32_t offset) {
    // Does nothing if this offset already has the focus, so the per-frame calls don't repeat the
    // event. If the focused item is gone, the focus is set again.
    if (m_elementsCount < 1 || (std::exchange(_focusedIndexOffset, offset) == offset && m_focusedItem)) return;
    // Solves i + Half() + offset = middle slot for i. With 5 items and offset 1, that is item 1.
    // The offset must be within the limits of ClampOffset, or the index leaves the list.
    const Item& item = _elements[Half() - offset];
    if (item != m_focusedItem) {
        if (m_focusedItem) m_focusedItem->SetFocused(false);
        m_focusedItem = item;
        m_focusedItem->SetFocused(true);
    }
    EventItemFocused.SafeInvoke(*m_focusedItem);
}

// ---- Updates

void BezierCurveController::Tick() {
    _clickTimeLeft = std::max(_clickTimeLeft - engine::Time::RealFrameTime(), 0.0f);
    // Has to be checked before Drag, which dereferences the control.
    if (_isMoving && !_currentControl) { // the item was destroyed while it was dragged
        StopScrollingState();
        ClampCurrentOffset();
    }
    _isMoving ? Drag() : ReturnToTarget();
}

void BezierCurveController::Drag() {
    float distance = 0;
    // The position is zero when no finger is on the control.
    if (const Vector3f position = _currentControl->Touch.ScreenPosition; position != Vector3f::zero) {
        distance = (position.X - _slidingLastPos.X) * _movingSpeedCoefficient;
        _slidingLastPos = position;
    }
    // Dragging waits until all glides have ended. The last position has been updated by then, so
    // finger movement made in the meantime is dropped instead of being applied in one jump.
    if (_elements.Exists([](const Item& item) { return item && item->IsMoving; })) return;
    SetCurrentOffset(ClampOffset(_currentOffset + Mathf::Clamp(distance, -MaxMovementDelta, MaxMovementDelta)));

    // Splits the drag into whole slots and a remainder. From a resting offset of 0, a current
    // offset of 1.3 places the items between offsets 1 and 2 with a ratio of 0.3. At the end of
    // the carousel both targets are clamped to the same offset, so no slot beyond the points is
    // read.
    const float from = _currentOffset - float(_indexOffset), passed = std::abs(from);
    const int32_t steps = int32_t(passed), sign = from < 0 ? -1 : 1;
    FollowTarget(ClampOffset(_indexOffset + steps * sign), ClampOffset(_indexOffset + (steps + 1) * sign),
                 passed - float(steps));
}

void BezierCurveController::ReturnToTarget() {
    // Drops the fraction left over from a drag. This runs in each frame without a drag, even
    // during a glide, and both then head for the slots given by _indexOffset.
    SetCurrentOffset(float(_indexOffset));
    FollowTarget(_indexOffset, _indexOffset, 0);
}

/// Moves each item towards its position between two slots.
void BezierCurveController::FollowTarget(int32_t from, int32_t to, float ratio) {
    // At 60 frames per second, a speed of 5 covers about 8% of the remaining distance per frame.
    // The clamp keeps a long frame from overshooting: half a second would give 2.5.
    const float step = Mathf::Clamp01(_chestReturnSpeed * engine::Time::RealFrameTime());
    for (int32_t i = 0; i < m_elementsCount; ++i) {
        // A destroyed item keeps its place in the list, so the slots of the others don't shift.
        if (!_elements[i]) continue;
        const int32_t first = i + Half() + from, second = i + Half() + to;
        const float scale = std::lerp(ScaleAt(first), ScaleAt(second), ratio);
        const Quaternion rotation =
            Quaternion::SLerpUnclamped(_points[first].Rotation, _points[second].Rotation, ratio);
        engine::SceneObject& item = _elements[i]->GetObject();
        item.SetPosition(Vector3f::Lerp(
            item.Position(), Vector3f::Lerp(_points[first].Position, _points[second].Position, ratio), step));
        item.SetRotation(Quaternion::SLerpUnclamped(item.Rotation(), rotation, step));
        item.SetLocalScale(Vector3f::Lerp(item.LocalScale(), {scale, scale, scale}, step));
    }
}

// ---- Input

void BezierCurveController::StartScrollingState(const ControlHandle& control) {
    _currentControl = control;
    _clickTimeLeft = ClickTime + engine::Time::RealFrameTime(); // includes this frame, which started before the press
    // Makes the first Drag measure from the point of the press instead of from an older touch.
    _slidingLastPos = control->Touch.ScreenPosition;
    _isMoving = true;
}

void BezierCurveController::StopScrollingState() {
    _isMoving = false;
    _currentControl = nullptr;
}

/// While the player drags the items, they follow the latest press, without jumping to its position.
void BezierCurveController::OnAnyControlDown(ControlHandle control) {
    if (!control) return;
    _slidingLastPos = control->Touch.ScreenPosition;
    _currentControl = std::move(control);
}

void BezierCurveController::OnItemClick(BezierCurveItem& item) {
    // If scrolling is allowed, a press starts a drag, and OnItemRelease decides whether it was a
    // tap. If it is blocked, no drag starts and the release is ignored, so the middle item has to
    // be clicked at the press.
    if (CanScroll())
        StartScrollingState(item.Control());
    else if (item.IsSelected && CanSelect())
        EventItemClicked.SafeInvoke(item);
}

void BezierCurveController::OnItemRelease(BezierCurveItem& item) {
    if (!_isMoving) return;
    StopScrollingState();
    // Only the time since the press makes it a tap; the distance moved doesn't count.
    // StopScrollingState leaves the timer as it is, so it can still be read here.
    if (_clickTimeLeft > 0)
        CenteredItem(item);
    else
        ClampCurrentOffset();
}

void BezierCurveController::OnScrollAreaClick() {
    if (CanScroll()) StartScrollingState(_scrollAreaControl);
}

void BezierCurveController::OnScrollAreaRelease() {
    if (!CanScroll()) return;
    // There is no item to centre here, so even a short press just settles the carousel.
    StopScrollingState();
    ClampCurrentOffset();
}

void BezierCurveController::ClampCurrentOffset() {
    const int32_t previousOffset = _indexOffset;
    // With 5 items at rest at 0, a drag to 1.8 becomes 2.25 and settles at 2. A drag to 0.5
    // becomes 0.05 and stays at 0; no glide starts then, and ReturnToTarget eases the items back.
    if (_currentOffset != float(previousOffset)) _indexOffset = ClampOffset(Round(ApplyDragThreshold(_currentOffset)));
    SetCurrentOffset(float(_indexOffset));
    if (_indexOffset != previousOffset) RepositionItems();
}

void BezierCurveController::CenteredItem(BezierCurveItem& item) {
    // The item must be on the carousel. With 5 items, the last one has index 4 and gets offset -2.
    const int32_t offset = Half() - _elements.IndexOf(item);
    if (offset != _indexOffset) {
        _indexOffset = offset;
        SetCurrentOffset(float(offset));
        RepositionItems();
    } else {
        SetCurrentOffset(float(offset));
        // A tap on an item that is still gliding to the middle doesn't count as a click.
        if (!item.IsMoving && CanSelect()) EventItemClicked.SafeInvoke(item);
    }
}

void BezierCurveController::OnItemStopMoving(BezierCurveItem& item) {
    // Drag starts measuring afresh from where the finger is now, because it ignored movement
    // during the glide.
    if (_isMoving && _currentControl) _slidingLastPos = _currentControl->Touch.ScreenPosition;
    // RepositionItems moves all items and each one reports its stop, but only the middle one is
    // passed on.
    if (item.IsSelected) EventItemSelected.SafeInvoke(item);
}

}
