#pragma once

#include "base/Enum.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/Rectangle.h"
#include "ui/lists/UIScrollAreaItem.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

ENUM(Axes, int32_t, XAxis, YAxis)

/// Shows a part of a long content, which fingers and the mouse wheel move along one axis. It runs on for a while after
/// a swipe, and springs back from beyond its ends.
///
/// The collider of its control is the window. Its value goes from 0, where the content starts, to 1.
class UIScrollableArea : public UIBehaviourBase {
public:
    ActionNative<> EventValueChanged;
    ActionNative<> EventReachEndCallback; ///< once for a swipe, when it goes beyond the end after the finger has left

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    // ---- Where it is

    float Value() const { return Mathf::Clamp(m_percent, m_leftOverscrollMaxPercent, m_rightOverscrollMaxPercent); }
    /// Ends a swipe when this is another value.
    void SetValue(float value);
    void SetScrollPercentWithoutEvent(float percent);
    /// The value, also beyond its limits while the content is pulled there.
    float Percent() const noexcept { return m_percent; }
    float Inertia() const noexcept { return m_inertia; }
    Axes ScrollAxes() const noexcept { return m_scrollAxes; }

    /// Changes of the lengths keep the way that was scrolled.
    float ContentLength() const noexcept { return m_contentLength; }
    void SetContentLength(float length);
    float VisibleAreaLength() const noexcept { return m_visibleAreaLength; }
    void SetVisibleAreaLength(float length);
    void UpdateContentLength();
    void ContentLengthVisibleAreaLengthChange(float prevContent, float newContent, float prevVisible, float newVisible);

    const engine::Handle<engine::SceneObject>& ContentContainer() const noexcept { return m_contentContainer; }
    /// Grows as the content moves left or up.
    Vector3f ContentContainerOffset() const;
    void SetContentContainerOffset(Vector3f offset);
    /// Puts the content where the value says.
    void SetContentPosition();

    // Both in the world.
    virtual engine::Bounds GetContentBounds() const;
    engine::Bounds GetVisibleAreaBounds() const;

    // ---- Items

    const BXList<engine::Handle<UIScrollAreaItem>>& Items() const noexcept { return m_items; }
    int32_t ItemsCount() const noexcept { return m_items.Count(); }
    void AddItem(UIScrollAreaItem& item);
    /// Ends an item, which stays in the list.
    void RemoveItem(UIScrollAreaItem& item);

    // ---- Fingers

    bool IsHovered() const noexcept { return m_hoveredCounter > 0; }
    bool IsColliderEnabled() const;
    /// Called after the control has got another collider.
    void UpdateCollider();
    /// A point of the screen on the plane of the content.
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
    /// One frame of a spring without swinging. True when it has arrived.
    bool SpringTo(float target, float& position, float seconds);
    /// From now on the area knows when the mouse is over the item.
    void FollowHover(UIScrollAreaItem& item);
    void UnfollowHover(UIScrollAreaItem& item);

    // What designers set.
    float m_additionalContentLength = 0;
    engine::Handle<engine::SceneObject> m_contentContainer;
    Axes m_scrollAxes = Axes::YAxis;
    bool m_allowSwipeScrolling = true;
    bool m_allowToSwipeWhenContentLenthLowThanVisibleArea = false;
    bool m_allowOverscroll = true;
    bool m_returnBackOverscroll = true; // without it, the content stays where the finger leaves it
    float m_overscrollSnapBackTime = 0.05f;
    float m_inertia = 100;
    float m_firstScrollDeltaSensivity = 0.01f;      // the way to the start of a swipe
    float m_visibleAreaLength = 1;                  // 0: always as long as its rectangle
    engine::Handle<engine::SceneObject> m_tagPlane; // where fingers are measured; the area itself when there is none
    float m_leftOverscrollMaxPercent = 0;
    float m_rightOverscrollMaxPercent = 1;
    float m_scrollWheelSensitivity = 0.1f;
    bool m_scrollWheelOnlyHovered = true;
    bool m_dontInitItemsAtStart = false;
    float _directionTreshold = 0; // how much more a finger moves along the axis than across it

    float m_contentLength = 1;
    float m_percent = 0;
    float m_swipeCurrVelocity = 0;
    float m_snapBackVelocity = 0;
    engine::Handle<UILegacy::Control> m_currControl; // whose finger drags
    BXList<engine::Handle<UIScrollAreaItem>> m_items;

private:
    void FitTo(Vector2f rectangle);
    /// Where the content ends. It can be shorter than the window.
    float LastOffset() const { return std::max(ScrollRange(), 0.f); }
    void OnScrollListControlDown() { OnDown(Control()); }
    void OnScrollListControlRelease() { OnRelease(Control()); }
    void StopSwipe();
    void ScrollByWheel();
    void RunOn();
    void MoveContent(float percent);

    Vector3f m_swipeScrollingTouchDownStartLocalPos, m_swipePrevScrollingContentTouchLocalPos;
    Vector3f m_swipeScrollingContentStartLocalPos, m_swipeScrollingContentDestLocalPos; // offsets
    bool m_isSwipeScrollingInProgress = false; // also after the finger has left
    bool m_reachEnd = false;
    int32_t m_hoveredCounter = 0;                  // of the area and its items
    engine::Handle<engine::Rectangle> m_rectangle; // none: the window keeps the length that it was given
    engine::Handle<engine::Collider> m_collider;
    engine::Handle<engine::Collider2D> m_collider2D;
    engine::Handle<UIScrollAreaItem> m_currentItem; // on which the drag began
};

}

using BX::Core::Engine::UILegacy::UIScrollableArea;
