#pragma once

#include "base/Enum.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/Rectangle.h"
#include "ui/lists/UIScrollAreaItem.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

ENUM(Axes, int32_t, XAxis, YAxis)

/// Shows a part of a long content, which players scroll along one axis with their fingers or the mouse wheel. The
/// content keeps moving for a while after a swipe, and springs back when it was pulled beyond its ends.
///
/// The collider of its control covers the visible part. The value goes from 0, at the start of the content, to 1.
class UIScrollableArea : public UIBehaviourBase {
public:
    ActionNative<> EventValueChanged;
    /// Raised once per swipe, if the content is beyond its end after the release.
    ActionNative<> EventReachEndCallback;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    // ---- Position

    float Value() const { return Mathf::Clamp(m_percent, m_leftOverscrollMaxPercent, m_rightOverscrollMaxPercent); }
    /// Ends a swipe if the value changes.
    void SetValue(float value);
    void SetScrollPercentWithoutEvent(float percent);
    /// The value, which exceeds its limits while the content is pulled beyond its ends.
    float Percent() const noexcept { return m_percent; }
    float Inertia() const noexcept { return m_inertia; }
    Axes ScrollAxes() const noexcept { return m_scrollAxes; }

    /// Changing one of the lengths keeps the scrolled distance.
    float ContentLength() const noexcept { return m_contentLength; }
    void SetContentLength(float length);
    float VisibleAreaLength() const noexcept { return m_visibleAreaLength; }
    void SetVisibleAreaLength(float length);
    void UpdateContentLength();
    void ContentLengthVisibleAreaLengthChange(float prevContent, float newContent, float prevVisible, float newVisible);

    const engine::Handle<engine::SceneObject>& ContentContainer() const noexcept { return m_contentContainer; }
    /// Increases when the content moves left or up.
    Vector3f ContentContainerOffset() const;
    void SetContentContainerOffset(Vector3f offset);
    /// Moves the content to the position of the current value.
    void SetContentPosition();

    // In world space.
    virtual engine::Bounds GetContentBounds() const;
    engine::Bounds GetVisibleAreaBounds() const;

    // ---- Items

    const BXList<engine::Handle<UIScrollAreaItem>>& Items() const noexcept { return m_items; }
    int32_t ItemsCount() const noexcept { return m_items.Count(); }
    void AddItem(UIScrollAreaItem& item);
    /// Deinitialises an item, but keeps it in the list.
    void RemoveItem(UIScrollAreaItem& item);

    // ---- Touch input

    bool IsHovered() const noexcept { return m_hoveredCounter > 0; }
    bool IsColliderEnabled() const;
    /// Must be called after the control's collider has been replaced.
    void UpdateCollider();
    /// Projects a point of the screen onto the plane of the content.
    Vector3f ToScrollListPosition(Vector3f screenPoint) const;

    virtual void OnScrollItemControlDown(UIScrollAreaItem& item);
    virtual void OnScrollItemControlRelease(UIScrollAreaItem& item);
    virtual void OnScrollHoverIn() { ++m_hoveredCounter; }
    virtual void OnScrollHoverOut() { --m_hoveredCounter; }
    virtual void OnDown(const engine::Handle<UILegacy::Control>& control);
    virtual void OnRelease(const engine::Handle<UILegacy::Control>& control);
    void OnMove(Vector3f screenPoint);
    void UpdateSwipeScrollDestintationPosition(Vector3f screenPoint);
    RECORD(UIScrollableArea)

protected:
    static constexpr std::string_view MouseWheelAxis = "MouseWheel";

    float Along(const Vector3f& vector) const { return m_scrollAxes == Axes::XAxis ? vector.X : vector.Y; }
    float& Along(Vector3f& vector) const { return m_scrollAxes == Axes::XAxis ? vector.X : vector.Y; }
    float ScrollRange() const { return m_contentLength - m_visibleAreaLength; }
    float PercentAt(float offset) const { return ScrollRange() == 0 ? 0 : offset / ScrollRange(); }
    /// Moves by one frame of a critically damped spring. Returns true when the target is reached.
    bool SpringTo(float target, float& position, float seconds);
    /// Lets the area track whether the mouse is over the item.
    void SubscribeToHover(UIScrollAreaItem& item);
    void UnsubscribeFromHover(UIScrollAreaItem& item);

    // Set by designers.
    float m_additionalContentLength = 0;
    engine::Handle<engine::SceneObject> m_contentContainer;
    Axes m_scrollAxes = Axes::YAxis;
    bool m_allowSwipeScrolling = true;
    bool m_allowToSwipeWhenContentLenthLowThanVisibleArea = false;
    bool m_allowOverscroll = true;
    bool m_returnBackOverscroll = true; // if false, the content stays where it was released
    float m_overscrollSnapBackTime = 0.05f;
    float m_inertia = 100;
    float m_firstScrollDeltaSensivity = 0.01f;      // the distance at which a swipe starts
    float m_visibleAreaLength = 1;                  // 0: always the length of its rectangle
    engine::Handle<engine::SceneObject> m_tagPlane; // the plane on which touches are measured; null: the area itself
    float m_leftOverscrollMaxPercent = 0;           // the minimum of Value()
    float m_rightOverscrollMaxPercent = 1;          // the maximum of Value()
    float m_scrollWheelSensitivity = 0.1f;
    bool m_scrollWheelOnlyHovered = true;
    bool m_dontInitItemsAtStart = false;
    float _directionTreshold = 0; // by how much the movement along the axis must exceed that across it

    float m_contentLength = 1;
    float m_percent = 0;
    float m_swipeCurrVelocity = 0; // the distance in a sixtieth of a second
    float m_snapBackVelocity = 0;
    engine::Handle<UILegacy::Control> m_currControl; // the control that is being dragged
    BXList<engine::Handle<UIScrollAreaItem>> m_items;

private:
    void FitTo(Vector2f rectangle);
    /// The offset at which the content's end is shown; 0 if the content is shorter than the visible part.
    float MaxOffset() const { return std::max(ScrollRange(), 0.f); }
    void OnScrollListControlDown() { OnDown(Control()); }
    void OnScrollListControlRelease() { OnRelease(Control()); }
    void StopSwipe();
    void ScrollByWheel();
    void UpdateInertia();
    void MoveContent(float percent);

    Vector3f m_swipeScrollingTouchDownStartLocalPos, m_swipePrevScrollingContentTouchLocalPos;
    Vector3f m_swipeScrollingContentStartLocalPos, m_swipeScrollingContentDestLocalPos; // offsets
    bool m_isSwipeScrollingInProgress = false;     // stays true after the finger was lifted
    bool m_reachEnd = false;                       // EventReachEndCallback was raised for this swipe
    int32_t m_hoveredCounter = 0;                  // counts the area and its items
    engine::Handle<engine::Rectangle> m_rectangle; // null: the visible part keeps the length that it was given
    engine::Handle<engine::Collider> m_collider;
    engine::Handle<engine::Collider2D> m_collider2D;
    engine::Handle<UIScrollAreaItem> m_currentItem; // the item on which the drag started
};

}

using BX::Core::Engine::UILegacy::UIScrollableArea;
