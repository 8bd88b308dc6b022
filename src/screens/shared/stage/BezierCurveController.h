#pragma once

#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/places/BezierCurve.h"
#include "ui/touch/Control.h"

#include <any>

namespace ZR_Client::UI::Village {

/// An item on a carousel, such as a chest. Derived classes show the content.
class BezierCurveItem : public UIBehaviourBase {
public:
    ActionNative<BezierCurveItem&> EventClick; ///< invoked as soon as the item is touched
    ActionNative<BezierCurveItem&> EventRelease, EventStopMoving;
    bool IsSelected = false; ///< in the middle, or moving there
    bool IsMoving = false;

    void OnInit() override;

    /// Sets the content, whose type depends on the derived class.
    virtual void SetItem(const std::any& item) = 0;
    /// Called when the item becomes the one closest to the middle, and when it no longer is.
    virtual void SetFocused(bool isFocused) { m_isFocused = isFocused; }
    bool IsFocused() const noexcept { return m_isFocused; }
    /// Moves the item smoothly. The curve defines the duration, and the progress of turning and scaling.
    void MoveTo(Vector3f targetPosition, Quaternion targetRotation, float targetScale,
                const engine::Curve& movementRate, float timeModifier);
    RECORD(BezierCurveItem)

private:
    engine::Routine<> Glide(Vector3f position, Quaternion rotation, float scale, engine::Curve rate, float duration);

    bool m_isFocused = false;
};

/// Can prevent players from rotating a carousel (CanScroll), or clicking the item in the middle (CanSelect).
struct IBezierCurveBlocker {
    virtual ~IBezierCurveBlocker() = default;
    virtual bool CanSelect() const = 0;
    virtual bool CanScroll() const = 0;
};

/// A carousel with items in slots along a curve. Players drag the items from slot to slot. A tap moves an item to the
/// middle, or clicks the one that is already there. With H = half the number of items, there are H extra slots on each
/// side, so that each item can reach the middle. Item i is in slot i + H + offset.
class BezierCurveController final : public UIBehaviourBase {
public:
    using Item = engine::Handle<BezierCurveItem>;
    using Blocker = engine::Handle<IBezierCurveBlocker>;
    using ControlHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    static constexpr float ClickTime = 0.2f;     // the maximum duration of a tap, in seconds
    static constexpr float MaxMovementDelta = 4; // in slots per frame

    ActionNative<BezierCurveItem&> EventItemFocused;  ///< the item is now the closest to the middle
    ActionNative<BezierCurveItem&> EventItemSelected; ///< the item has reached the middle
    ActionNative<BezierCurveItem&> EventItemClicked;  ///< the item in the middle was clicked

    void OnInit() override;
    void OnDeInit() override { m_interactionBlocker = nullptr; }
    void Tick() override;

    void InitializeSlots(const BXList<Item>& items, int32_t itemIndexInCenter, Blocker interactionBlocker = nullptr);
    /// Keeps the items, centres the middle one and removes the interaction blocker.
    void RecreateAndReposition();
    /// Sets the content of all items. The number of entries must match.
    void UpdateItemsWith(std::span<const std::any> innerItems);
    void AddItem(BezierCurveItem& item);
    /// Removes all items from the carousel, but not from the scene.
    void RemoveAllItems();
    /// Moves the item to the middle, or clicks it if it is already there.
    void CenteredItem(BezierCurveItem& item);

    const BXList<Item>& Elements() const noexcept { return _elements; }
    int32_t ElementsCount() const noexcept { return m_elementsCount; }
    const Item& FocusedItem() const noexcept { return m_focusedItem; }
    float CurrentOffset() const noexcept { return _currentOffset; }
    bool SlotInited() const noexcept { return m_slotInited; }
    bool CanSelect() const { return !m_interactionBlocker || m_interactionBlocker->CanSelect(); }
    bool CanScroll() const { return !m_interactionBlocker || m_interactionBlocker->CanScroll(); }
    /// From 0 to 1; the middle is 0.5.
    float NormalizedSlotPosition(int32_t slotIndex) const;

    void OnScrollAreaClick();
    void OnScrollAreaRelease();
    RECORD(BezierCurveController)

private:
    struct PointInfo {
        Vector3f Position;
        Quaternion Rotation;
    };

    int32_t Half() const noexcept { return m_elementsCount / 2; }
    int32_t SlotsCount() const noexcept { return m_elementsCount + 2 * Half(); }
    int32_t CenteredSlotIndex() const noexcept { return SlotsCount() / 2; }
    float ScaleAt(int32_t slot) const { return _chestScaling.At(NormalizedSlotPosition(slot)); }
    /// Limits the offset so that all items stay within the slots.
    template <class N> N ClampOffset(N offset) const {
        return std::max(std::min(offset, N(Half())), N(m_elementsCount % 2 == 0 ? 1 - Half() : -Half()));
    }

    float ApplyDragThreshold(float offset) const;
    void SetCurrentOffset(float offset);
    void Focus(int32_t offset);
    void PutIntoSlot(const BezierCurveItem& item, int32_t slot) const;
    void RepositionItems();
    void FollowTarget(int32_t from, int32_t to, float ratio);
    void ReturnToTarget();
    void Drag();

    void StartScrollingState(const ControlHandle& control);
    void StopScrollingState();
    void ClampCurrentOffset();
    void OnAnyControlDown(ControlHandle control);
    void OnItemClick(BezierCurveItem& item);
    void OnItemRelease(BezierCurveItem& item);
    void OnItemStopMoving(BezierCurveItem& item);

    // Set by designers.
    float _clampThreshold = 0.75f; // the fraction of a slot after which a drag moves to the next one
    engine::Handle<BezierCurve> _curvePoints;
    engine::Curve _movementRate;                  // for MoveTo; the last key ends the movement
    engine::Curve _chestScaling;                  // the scale of an item, by NormalizedSlotPosition
    engine::Curve _relativeChestPositionsOnCurve; // maps the same position to a point on the curve
    float _movingSpeedCoefficient = 0;            // slots per pixel
    // How fast items move to their slots: a multiple of the remaining distance, per second.
    float _chestReturnSpeed = 5;
    ControlHandle _scrollAreaControl; // behind the items; if null, only the items can be dragged

    BXList<Item> _elements;
    BXList<PointInfo> _points; // one for each slot
    int32_t m_elementsCount = 0;
    Item m_focusedItem;
    Blocker m_interactionBlocker;
    bool m_slotInited = false;
    Subscriptions m_itemSubscriptions;

    int32_t _indexOffset = 0, _focusedIndexOffset = -1;
    float _currentOffset = 0; // includes the fraction of a slot that the player has dragged the items

    bool _isMoving = false; // the player is dragging the items
    float _clickTimeLeft = 0;
    Vector3f _slidingLastPos;
    ControlHandle _currentControl; // the touched control
};

}

using ZR_Client::UI::Village::BezierCurveController;
using ZR_Client::UI::Village::BezierCurveItem;
using ZR_Client::UI::Village::IBezierCurveBlocker;
