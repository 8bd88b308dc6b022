#pragma once

#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/places/BezierCurve.h"
#include "ui/touch/Control.h"

#include <any>

namespace ZR_Client::UI::Village {

/// Something on a carousel, such as a chest. A class of its own shows what it stands for.
class BezierCurveItem : public UIBehaviourBase {
public:
    ActionNative<BezierCurveItem&> EventClick; ///< as soon as a finger is on it
    ActionNative<BezierCurveItem&> EventRelease, EventStopMoving;
    bool IsSelected = false; ///< it stands in the middle, or is on its way there
    bool IsMoving = false;

    void OnInit() override;

    /// What it shows from now on: a `const VidezevudChest*`, say.
    virtual void SetItem(const std::any& item) = 0;
    /// Called when it is the nearest to the middle, or no longer is.
    virtual void SetFocused(bool isFocused) { m_isFocused = isFocused; }
    bool IsFocused() const noexcept { return m_isFocused; }
    /// Glides there, as the curve says from 0 to 1, and so long.
    void MoveTo(Vector3f targetPosition, Quaternion targetRotation, float targetScale,
                const engine::Curve& movementRate, float timeModifier);
    RECORD(BezierCurveItem)

private:
    engine::Routine<> Glide(Vector3f position, Quaternion rotation, float scale, engine::Curve rate, float length);

    bool m_isFocused = false;
};

/// Keeps players from turning a carousel, or from choosing there.
struct IBezierCurveBlocker {
    virtual ~IBezierCurveBlocker() = default;
    virtual bool CanSelect() const = 0;
    virtual bool CanScroll() const = 0;
};

/// A carousel: items stand in slots along a curve, one of them in the middle. Fingers drag them from slot to slot, and
/// a tap brings one to the middle, or chooses it there. With H the half of their number, there are H spare slots on
/// each side, so that each item can come to the middle; item i stands in slot i + H + offset.
class BezierCurveController final : public UIBehaviourBase {
public:
    using Item = engine::Handle<BezierCurveItem>;
    using Blocker = engine::Handle<IBezierCurveBlocker>;
    using Finger = engine::Handle<BX::Core::Engine::UILegacy::Control>; ///< which knows where it is
    static constexpr float ClickTime = 0.2f;                            // seconds, after which a touch is no tap
    static constexpr float MaxMovementDelta = 4;                        // slots in a frame

    ActionNative<BezierCurveItem&> EventItemFocused;  ///< it is the nearest to the middle
    ActionNative<BezierCurveItem&> EventItemSelected; ///< it has come to the middle
    ActionNative<BezierCurveItem&> EventItemClicked;  ///< there

    void OnInit() override;
    void OnDeInit() override { m_interactionBlocker = nullptr; }
    void Tick() override;

    void InitializeSlots(const BXList<Item>& items, int32_t itemIndexInCenter, Blocker interactionBlocker = nullptr);
    /// With the same items, the middle one in the middle, and nobody who blocks it.
    void RecreateAndReposition();
    /// Each item shows the one at its place, so there must be as many.
    void UpdateItemsWith(std::span<const std::any> innerItems);
    void AddItem(BezierCurveItem& item);
    /// Forgets all items, which stay in the scene.
    void RemoveAllItems();
    /// Brings it there. One that is there is clicked.
    void CenteredItem(BezierCurveItem& item);

    const BXList<Item>& Elements() const noexcept { return _elements; }
    int32_t ElementsCount() const noexcept { return m_elementsCount; }
    const Item& FocusedItem() const noexcept { return m_focusedItem; }
    float CurrentOffset() const noexcept { return _currentOffset; }
    bool SlotInited() const noexcept { return m_slotInited; }
    bool CanSelect() const { return !m_interactionBlocker || m_interactionBlocker->CanSelect(); }
    bool CanScroll() const { return !m_interactionBlocker || m_interactionBlocker->CanScroll(); }
    /// From 0 to 1, with 0.5 in the middle.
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
    /// Keeps the offset so that no item leaves the slots.
    template <class N> N ClampOffset(N offset) const {
        return std::max(std::min(offset, N(Half())), N(m_elementsCount % 2 == 0 ? 1 - Half() : -Half()));
    }

    float TowardsSlot(float offset) const;
    void SetCurrentOffset(float offset);
    void Focus(int32_t offset);
    void PutIntoSlot(const BezierCurveItem& item, int32_t slot) const;
    void RepositionItems();
    void FollowTarget(int32_t from, int32_t to, float ratio);
    void ReturnToTarget();
    void Drag();

    void StartScrollingState(const Finger& control);
    void StopScrollingState();
    void ClampCurrentOffset();
    void OnAnyControlDown(Finger control);
    void OnItemClick(BezierCurveItem& item);
    void OnItemRelease(BezierCurveItem& item);
    void OnItemStopMoving(BezierCurveItem& item);

    // What designers set.
    float _clampThreshold = 0.75f; // the share of a slot from which on a drag leads to the next one
    engine::Handle<BezierCurve> _curvePoints;
    engine::Curve _movementRate;                  // how items glide; it ends with the last key
    engine::Curve _chestScaling;                  // how large they are, by their place from 0 to 1
    engine::Curve _relativeChestPositionsOnCurve; // where on the line each place is
    float _movingSpeedCoefficient = 0;            // slots for a pixel
    float _chestReturnSpeed = 5;                  // the share of the way to its slot that an item takes in a second
    Finger _scrollAreaControl;                    // behind the items. None: only they are dragged

    BXList<Item> _elements;
    BXList<PointInfo> _points; // of the slots
    int32_t m_elementsCount = 0;
    Item m_focusedItem;
    Blocker m_interactionBlocker;
    bool m_slotInited = false;
    Subscriptions m_itemSubscriptions;

    int32_t _indexOffset = 0, _focusedIndexOffset = -1;
    float _currentOffset = 0; // with the part of a slot that a finger has dragged them

    bool _isMoving = false; // by a finger
    float _clickTimeLeft = 0;
    Vector3f _slidingLastPos;
    Finger _currentControl; // that drags
};

}

using ZR_Client::UI::Village::BezierCurveController;
using ZR_Client::UI::Village::BezierCurveItem;
using ZR_Client::UI::Village::IBezierCurveBlocker;
