#include "ui/lists/UIScrollableArea.h"

#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "ui/measures/UIRendererBoundsHelper.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIScrollableArea, Base<UIBehaviourBase>, m_additionalContentLength, m_contentContainer, m_scrollAxes,
         m_allowSwipeScrolling, m_allowToSwipeWhenContentLenthLowThanVisibleArea, m_allowOverscroll,
         m_returnBackOverscroll, m_overscrollSnapBackTime, m_inertia, m_firstScrollDeltaSensivity, m_visibleAreaLength,
         m_tagPlane, m_leftOverscrollMaxPercent, m_rightOverscrollMaxPercent, m_scrollWheelSensitivity,
         m_scrollWheelOnlyHovered, m_dontInitItemsAtStart, _directionTreshold)

// ---- Lifecycle

void UIScrollableArea::OnInit() {
    UpdateCollider();
    if (m_visibleAreaLength == 0) m_rectangle = GetObject().Get<engine::Rectangle>();
    if (const auto size = m_rectangle ? m_rectangle->SizeByAnchors() : std::nullopt) FitTo(*size);
    if (Control()) {
        m_subscriptions.Add(Control()->EventDown, Method<&UIScrollableArea::OnScrollListControlDown>(this));
        m_subscriptions.Add(Control()->EventRelease, Method<&UIScrollableArea::OnScrollListControlRelease>(this));
        m_subscriptions.Add(Control()->EventHoverIn, Method<&UIScrollableArea::OnScrollHoverIn>(this));
        m_subscriptions.Add(Control()->EventHoverOut, Method<&UIScrollableArea::OnScrollHoverOut>(this));
    }
    m_hoveredCounter = Control() && Control()->Hover();
    for (int32_t i = 0; i < m_contentContainer->ChildCount(); ++i)
        if (const auto item = m_contentContainer->Child(i).Get<UIScrollAreaItem>()) AddItem(*item);
    if (!m_tagPlane) m_tagPlane = GetObject();
    m_subscriptions.Add(Panel()->EventHideStart, Method<&UIScrollableArea::StopSwipe>(this));
}

void UIScrollableArea::OnDeInit() {
    StopSwipe();
    for (const auto& item : BXList(m_items))
        if (item) RemoveItem(*item);
    m_items.Clear();
    m_swipeCurrVelocity = 0;
}

void UIScrollableArea::Tick() {
    if (m_rectangle) FitTo(m_rectangle->Size());
    if (InProggres()) { // a finger or the mouse button is down
        if (m_currControl)
            OnMove(m_currControl->Touch.ScreenPosition);
        else
            SetInProggres(false); // the control was destroyed while being dragged
    }
    ScrollByWheel();
    if (m_isSwipeScrollingInProgress && !InProggres() && m_returnBackOverscroll) UpdateInertia();
}

// ---- Items

void UIScrollableArea::AddItem(UIScrollAreaItem& item) {
    if (!m_dontInitItemsAtStart) Panel()->AddBehaviour(item);
    SubscribeToHover(item);
    m_items.Add(item);
}

void UIScrollableArea::RemoveItem(UIScrollAreaItem& item) {
    UnsubscribeFromHover(item);
    Panel()->RemoveBehaviourImmediate(item);
}

void UIScrollableArea::SubscribeToHover(UIScrollAreaItem& item) {
    const auto control = item.Control();
    if (!control) return;
    control->EventHoverIn += Method<&UIScrollableArea::OnScrollHoverIn>(this);
    control->EventHoverOut += Method<&UIScrollableArea::OnScrollHoverOut>(this);
    if (control->Hover()) OnScrollHoverIn();
}

void UIScrollableArea::UnsubscribeFromHover(UIScrollAreaItem& item) {
    const auto control = item.Control();
    if (!control) return;
    if (control->Hover()) OnScrollHoverOut();
    control->EventHoverIn -= Method<&UIScrollableArea::OnScrollHoverIn>(this);
    control->EventHoverOut -= Method<&UIScrollableArea::OnScrollHoverOut>(this);
}

// ---- Position

void UIScrollableArea::SetValue(float value) {
    value = Mathf::Clamp(value, m_leftOverscrollMaxPercent, m_rightOverscrollMaxPercent);
    if (value != m_percent) {
        m_percent = value;
        StopSwipe();
        EventValueChanged.SafeInvoke();
    }
    SetContentPosition();
}

void UIScrollableArea::SetScrollPercentWithoutEvent(float percent) {
    m_percent = percent;
    SetContentPosition();
}

void UIScrollableArea::SetContentLength(float length) {
    ContentLengthVisibleAreaLengthChange(m_contentLength, length, m_visibleAreaLength, m_visibleAreaLength);
}

void UIScrollableArea::SetVisibleAreaLength(float length) {
    ContentLengthVisibleAreaLengthChange(m_contentLength, m_contentLength, m_visibleAreaLength, length);
}

void UIScrollableArea::FitTo(Vector2f rectangle) {
    const float length = m_scrollAxes == Axes::XAxis ? rectangle.X : rectangle.Y;
    if (length != m_visibleAreaLength) SetVisibleAreaLength(length);
}

void UIScrollableArea::UpdateContentLength() {
    SetContentLength(Along(GetContentBounds().Size()) / Along(GetObject().Scale()) + m_additionalContentLength);
}

void UIScrollableArea::ContentLengthVisibleAreaLengthChange(float prevContent, float newContent, float prevVisible,
                                                            float newVisible) {
    const float range = newContent - newVisible;
    const float value = range == 0 ? 0 : (prevContent - prevVisible) * Value() / range;
    m_contentLength = newContent;
    m_visibleAreaLength = newVisible;
    SetValue(value);
}

Vector3f UIScrollableArea::ContentContainerOffset() const {
    const Vector3f position = m_contentContainer->LocalPosition();
    return {-position.X, position.Y, position.Z};
}

void UIScrollableArea::SetContentContainerOffset(Vector3f offset) {
    m_contentContainer->SetLocalPosition({-offset.X, offset.Y, offset.Z});
}

void UIScrollableArea::SetContentPosition() {
    Vector3f offset = ContentContainerOffset();
    Along(offset) = ScrollRange() * Value();
    SetContentContainerOffset(offset);
}

engine::Bounds UIScrollableArea::GetContentBounds() const {
    return UIRendererBoundsHelper::GetBounds(*m_contentContainer);
}

engine::Bounds UIScrollableArea::GetVisibleAreaBounds() const {
    if (m_collider2D) return m_collider2D->Box();
    return m_collider ? m_collider->Box() : engine::Bounds{GetObject().Position(), {}};
}

// ---- Touch input

bool UIScrollableArea::IsColliderEnabled() const {
    return m_collider2D ? m_collider2D->IsOn() : m_collider && m_collider->IsOn();
}

void UIScrollableArea::UpdateCollider() {
    const engine::SceneObject& touched = Control() ? Control()->GetObject() : GetObject();
    m_collider = touched.Get<engine::Collider>();
    m_collider2D = touched.Get<engine::Collider2D>();
}

Vector3f UIScrollableArea::ToScrollListPosition(Vector3f screenPoint) const {
    const engine::Ray ray = Panel()->Camera()->RayThrough({screenPoint.X, screenPoint.Y});
    const Vector3f normal = m_tagPlane->Rotation() * Vector3f{0, 0, -1};
    const float slope = Vector3f::Dot(normal, ray.Direction);
    const float distance = Vector3f::Dot(normal, m_tagPlane->Position() - ray.Origin);
    if (std::abs(slope) < 1e-6f || distance / slope < 0) {
        Assert::Throw("Ray doesn't intersect with scrollableArea plane.");
        return {};
    }
    const Vector3f hit = ray.Origin + ray.Direction * (distance / slope), scale = m_tagPlane->Scale();
    return {hit.X / scale.X, hit.Y / scale.Y, hit.Z / scale.Z};
}

void UIScrollableArea::OnScrollItemControlDown(UIScrollAreaItem& item) {
    m_currentItem = item;
    OnDown(item.Control());
}

void UIScrollableArea::OnScrollItemControlRelease(UIScrollAreaItem& item) {
    OnRelease(item.Control());
    m_currentItem = nullptr;
}

void UIScrollableArea::OnDown(const engine::Handle<UILegacy::Control>& control) {
    const bool isLongEnough = ScrollRange() > 0 || m_allowToSwipeWhenContentLenthLowThanVisibleArea;
    const bool isTouch = control->Touch.CapturedControl == control; // keys and gamepads also press items
    if (!isTouch || !IsColliderEnabled() || !m_allowSwipeScrolling || !isLongEnough) return;
    m_currControl = control;
    m_swipeScrollingTouchDownStartLocalPos = m_swipePrevScrollingContentTouchLocalPos =
        ToScrollListPosition(control->Touch.ScreenPosition);
    m_swipeScrollingContentStartLocalPos = m_swipeScrollingContentDestLocalPos = ContentContainerOffset();
    SetInProggres(true);
    m_swipeCurrVelocity = 0;
    m_isSwipeScrollingInProgress = m_reachEnd = false;
}

void UIScrollableArea::OnRelease(const engine::Handle<UILegacy::Control>& control) {
    if (!m_allowSwipeScrolling) return;
    if (m_currControl == control) m_currControl = nullptr;
    SetInProggres(false);
}

void UIScrollableArea::StopSwipe() {
    SetInProggres(false);
    m_isSwipeScrollingInProgress = false;
}

void UIScrollableArea::UpdateSwipeScrollDestintationPosition(Vector3f screenPoint) {
    const Vector3f point = ToScrollListPosition(screenPoint);
    const Vector3f offset = point - m_swipeScrollingTouchDownStartLocalPos;
    const bool isX = m_scrollAxes == Axes::XAxis;
    const float sign = isX ? -1 : 1; // the content's offset increases to the left and upwards
    const float across = isX ? offset.Y : offset.X;
    const bool isAlong = std::abs(Along(offset)) - std::abs(across) > _directionTreshold;
    const float distance = sign * Along(point - m_swipePrevScrollingContentTouchLocalPos),
                frames = std::max(engine::Time::RealFrameTime(), 0.001f) * 60;
    m_swipeCurrVelocity = isAlong ? distance / frames : 0;
    if (!m_isSwipeScrollingInProgress) {
        if (!isAlong || std::abs(Along(offset)) <= m_firstScrollDeltaSensivity) return;
        m_isSwipeScrollingInProgress = true;
        if (m_currentItem) m_currentItem->ReleaseExternal();
    }
    m_swipeScrollingContentDestLocalPos = ContentContainerOffset();
    Along(m_swipeScrollingContentDestLocalPos) = Along(m_swipeScrollingContentStartLocalPos) + sign * Along(offset);
    m_swipePrevScrollingContentTouchLocalPos = point;
}

void UIScrollableArea::OnMove(Vector3f screenPoint) {
    UpdateSwipeScrollDestintationPosition(screenPoint);
    if (!m_isSwipeScrollingInProgress) return;
    // Beyond its ends the content moves less than the finger.
    float& offset = Along(m_swipeScrollingContentDestLocalPos);
    const float last = MaxOffset();
    if (offset < 0)
        offset = std::min(offset - offset / m_visibleAreaLength * 0.5f, 0.f);
    else if (offset > last)
        offset = std::max(offset - (offset - last) / m_visibleAreaLength * 0.5f, last);
    MoveContent(PercentAt(offset));
}

void UIScrollableArea::MoveContent(float percent) {
    if (percent == Value()) return;
    const float allowed = Mathf::Clamp(percent, m_leftOverscrollMaxPercent, m_rightOverscrollMaxPercent);
    if (!m_allowOverscroll && percent != allowed) return SetScrollPercentWithoutEvent(allowed);
    m_percent = percent;
    SetContentContainerOffset(m_swipeScrollingContentDestLocalPos);
    EventValueChanged.SafeInvoke();
}

void UIScrollableArea::ScrollByWheel() {
    if (!IsColliderEnabled() || (m_scrollWheelOnlyHovered && !IsHovered()) || ScrollRange() <= 0) return;
    const float wheel = engine::Input::Current().Axis(MouseWheelAxis);
    if (wheel != 0) SetValue(Value() + (wheel > 0 ? -m_scrollWheelSensitivity : m_scrollWheelSensitivity));
}

void UIScrollableArea::UpdateInertia() {
    float& offset = Along(m_swipeScrollingContentDestLocalPos);
    const float last = MaxOffset(), minVelocity = m_visibleAreaLength * 0.001f, seconds = engine::Time::RealFrameTime();
    if (offset < 0 || offset > last) {
        SpringTo(offset < 0 ? 0 : last, offset, m_overscrollSnapBackTime);
        m_swipeCurrVelocity = 0;
    } else if (m_swipeCurrVelocity != 0) {
        offset += m_swipeCurrVelocity * seconds * m_inertia;
        const bool isMoving = std::abs(m_swipeCurrVelocity) > minVelocity;
        m_swipeCurrVelocity *= isMoving ? 1 - std::min(seconds * 2.5f, 1.f) : 0;
    } else {
        m_isSwipeScrollingInProgress = m_reachEnd = false;
    }
    if (offset > last && !std::exchange(m_reachEnd, true)) EventReachEndCallback.SafeInvoke();
    MoveContent(PercentAt(offset));
}

bool UIScrollableArea::SpringTo(float target, float& position, float seconds) {
    const float frame = engine::Time::RealFrameTime();
    if (frame <= 0) return false;
    const float stiffness = 2 / std::max(seconds, 0.0001f), decay = std::exp(-stiffness * frame);
    const float distance = position - target, pull = m_snapBackVelocity + stiffness * distance;
    position = target + (distance + pull * frame) * decay;
    m_snapBackVelocity = (m_snapBackVelocity - stiffness * pull * frame) * decay;
    if (std::abs(m_snapBackVelocity) >= m_visibleAreaLength * 0.001f) return false;
    m_snapBackVelocity = 0;
    position = target;
    return true;
}

}
