#pragma once

#include "engine/resources/Resources.h"
#include "ui/lists/UIScrollListItem.h"
#include "ui/lists/UIScrollableArea.h"

namespace BX::Core::Engine::UILegacy {

/// The edge of the window to which an item is scrolled. None: to the list's m_itemTag.
ENUM(ItemAnchor, int32_t, None, Left, Right, Top, Bottom)

/// A scrollable list whose items are created from a template:
///
///     m_friends->AddItems<FriendItem>("templates/scripts/ui/Friend", count, [](FriendItem& item) { ... });
///
/// Only items near the window are active, so a long list costs no more than its visible part. Routines of an item end
/// when it is scrolled out of range; a Task continues.
class UIScrollList : public UIScrollableArea, public UIBehaviourOwner {
public:
    static constexpr float MinDeltaForSmoothScrolling = 0.01f;

    ActionNative<> EventOnItemsCleared;
    ActionNative<> EventOnItemsCreated; ///< raised after each call that adds items

    void OnDeInit() override;
    void Tick() override;
    BXList<engine::Handle<UIBehaviourBase>> OwnBehaviours() const override;

    // ---- Adding items. While the list is being cleared, new items are postponed until that has finished.

    /// Items that are added at an index end up there in reverse order. -1 adds them at the end.
    template <class T>
    void AddItems(engine::SceneObject& source, int32_t count, const Handler<T&>& afterInit, int32_t index = -1) {
        AddItems(
            base::Ref(&source), count, [afterInit](engine::SceneObject& item) { afterInit.SafeInvoke(*item.Get<T>()); },
            index);
    }
    template <class T>
    void AddItems(std::string_view path, int32_t count, const Handler<T&>& afterInit, int32_t index = -1) {
        if (const auto source = engine::Resources::Load<engine::SceneObject>(path))
            AddItems<T>(*source, count, afterInit, index);
        else
            ReportMissing(path);
    }
    template <class T> void AddItemAtStart(engine::SceneObject& source, const Handler<T&>& afterInit) {
        AddItems<T>(source, 1, afterInit, 0);
    }
    virtual void AddItem(UIScrollListItem& item, int32_t index);

    // ---- Removing items

    void RemoveItem(UIScrollListItem& item);
    void Clear();
    bool IsEmpty() const noexcept { return m_items.empty(); }
    bool IsEmptyOrClearing() const noexcept { return IsEmpty() || m_markClear; }

    /// Returns null and logs a message if there is no such item.
    engine::Handle<UIScrollListItem> GetItem(int32_t index) const;
    int32_t GetItemIndex(const UIScrollListItem& item) const;

    // ---- Layout

    /// Must be called after the size of items has changed.
    void UpdateItemsBounds();
    /// Immediately measures items that were added while the list was hidden. Otherwise this happens at the end of the
    /// frame.
    void FinishMeasuring();
    virtual void UpdateItemsPositions();
    /// Positions the items one after another. `corner` is the upper left corner of a horizontal list, but the middle of
    /// the upper edge of a vertical one. The offset is the gap before each item.
    static void StackItems(const BXList<engine::Handle<UIScrollAreaItem>>& items, bool includesInactive, Axes axes,
                           Vector3f corner, float offset);
    engine::Bounds GetContentBounds() const override;

    /// With `isBorderChecked`, the list isn't scrolled beyond its ends.
    void SetScrollItemToTag(int32_t index, bool isSmooth, bool isBorderChecked, ItemAnchor anchor = ItemAnchor::None);
    /// Scrolls just far enough to show the whole item.
    void ScrollIntoView(const UIScrollListItem& item);
    /// `position` is that of the content, in world space.
    void ScrollToPosition(Vector3f position, bool isImmediate);
    Vector3f GetCurrentPosition() const { return m_contentContainer->Position(); }
    RECORD(UIScrollList)

protected:
    void OnLate() override { FinishMeasuring(); }
    virtual void CreateObjects(const engine::SceneObject& source, int32_t count,
                               const Handler<engine::SceneObject&>& afterInit, int32_t index);
    virtual void DestroyItem(UIScrollListItem& item);
    /// Must be called after the items have been positioned.
    void FinishLayout();

    /// Inactive items take up no space unless they are included.
    bool IsIncluded(const UIScrollAreaItem& item) const {
        return m_includeIncativeItems || item.GetObject().IsActive();
    }

    // Set by designers.
    bool m_includeIncativeItems = false;
    float m_itemsOffset = 0;                       // the gap before each item, in world units
    engine::Handle<engine::SceneObject> m_itemTag; // the target position for ItemAnchor::None
    float m_smoothScrollToPositionTime = 0.1f;     // seconds

private:
    static UIScrollListItem& ItemOf(const engine::Handle<UIScrollAreaItem>& item) {
        return static_cast<UIScrollListItem&>(*item);
    }
    static void ReportMissing(std::string_view path);
    void AddItems(const base::Ref<engine::SceneObject>& source, int32_t count,
                  const Handler<engine::SceneObject&>& afterInit, int32_t index);
    void OnScrollListItemDeInited(UIBehaviourBase& item);
    void FinishClear();

    void StartSmoothScroll(float target);
    void MoveContainer(float target);
    void UpdateSmoothScroll();

    void UpdateActiveItems();
    void SetFar(const engine::Handle<UIScrollAreaItem>& item, bool isFar);
    void ReattachItems();

    bool m_isSmoothScrollToPositionEnabled = false;
    float m_targetDestValue = 0;
    BXList<Handler<>> m_createObjectCallback; // additions that were postponed while clearing
    bool m_markClear = false;
    bool m_needUpdateItemsBounds = false;

    engine::Handle<engine::SceneObject> m_farItems; // inactive; the parent of the items that are far from the window
    BXList<engine::Handle<UIScrollAreaItem>> m_nearItems; // all other items
    BXList<float> m_itemEnds; // the distance from the start of the content to each item's end
    bool m_isLayoutNew = true;
    float m_windowStart = 0, m_windowEnd = 0; // the part of the content where items are active
};

}

using BX::Core::Engine::UILegacy::ItemAnchor;
using BX::Core::Engine::UILegacy::UIScrollList;
