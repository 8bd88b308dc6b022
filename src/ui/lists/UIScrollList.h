#pragma once

#include "engine/resources/Resources.h"
#include "ui/lists/UIScrollListItem.h"
#include "ui/lists/UIScrollableArea.h"

namespace BX::Core::Engine::UILegacy {

/// Which edge of the window an item is scrolled to. None: to the list's tag.
ENUM(ItemAnchor, int32_t, None, Left, Right, Top, Bottom)

/// A list to scroll, with items made from a template:
///
///     m_friends->AddItems<FriendItem>("templates/scripts/ui/Friend", count, [](FriendItem& item) { ... });
///
/// Only items near the window are switched on, so that a long list costs no more than what can be seen. Routines of an
/// item end when it is scrolled away; a Task goes on.
class UIScrollList : public UIScrollableArea, public UIBehaviourOwner {
public:
    static constexpr float MinDeltaForSmoothScrolling = 0.01f;

    ActionNative<> EventOnItemsCleared;
    ActionNative<> EventOnItemsCreated; ///< after each call that adds some

    void OnDeInit() override;
    void Tick() override;
    BXList<engine::Handle<UIBehaviourBase>> OwnBehaviours() const override;

    // ---- Items come. While the list is being cleared, they wait for its end.

    /// Several that are added at an index stand there in reverse order. -1 adds them at the end.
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

    // ---- and go

    void RemoveItem(UIScrollListItem& item);
    void Clear();
    bool IsEmpty() const noexcept { return m_items.empty(); }
    bool IsEmptyOrClearing() const noexcept { return IsEmpty() || m_markClear; }

    /// None, and a word in the log, when there is no such item.
    engine::Handle<UIScrollListItem> GetItem(int32_t index) const;
    int32_t GetItemIndex(const UIScrollListItem& item) const;

    // ---- Where they are

    /// Called after items have got another size.
    void UpdateItemsBounds();
    /// At once, for what has come while the list was hidden. Otherwise that waits for the end of the frame.
    void FinishMeasuring();
    virtual void UpdateItemsPositions();
    /// One behind the other, from the upper left corner on. The offset is the gap before each.
    static void StackItems(const BXList<engine::Handle<UIScrollAreaItem>>& items, bool includesInactive, Axes axes,
                           Vector3f corner, float offset);
    engine::Bounds GetContentBounds() const override;

    /// With `isBorderChecked` the list isn't pulled beyond its ends.
    void SetScrollItemToTag(int32_t index, bool isSmooth, bool isBorderChecked, ItemAnchor anchor = ItemAnchor::None);
    /// Scrolls as far as it takes to see all of the item.
    void ScrollIntoView(const UIScrollListItem& item);
    /// Where the content shall be in the world.
    void ScrollToPosition(Vector3f position, bool isImmediate);
    Vector3f GetCurrentPosition() const { return m_contentContainer->Position(); }
    RECORD(UIScrollList)

protected:
    void OnLate() override { FinishMeasuring(); }
    virtual void CreateObjects(const engine::SceneObject& source, int32_t count,
                               const Handler<engine::SceneObject&>& afterInit, int32_t index);
    virtual void DestroyItem(UIScrollListItem& item);
    /// Called after the items have got their places.
    void FinishLayout();

    /// Items that are switched off leave no gap.
    bool Counts(const UIScrollAreaItem& item) const { return m_includeIncativeItems || item.GetObject().IsActive(); }

    // What designers set.
    bool m_includeIncativeItems = false;
    float m_itemsOffset = 0;                       // the gap before each item, in the world
    engine::Handle<engine::SceneObject> m_itemTag; // where ItemAnchor::None scrolls to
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

    void StartGlide(float target);
    void MoveContainer(float to);
    void Glide();

    void SwitchItems();
    void SetFar(const engine::Handle<UIScrollAreaItem>& item, bool isFar);
    void BringAllBack();

    bool m_isSmoothScrollToPositionEnabled = false;
    float m_targetDestValue = 0;
    BXList<Handler<>> m_createObjectCallback; // what waits for the end of a clear
    bool m_markClear = false;
    bool m_needUpdateItemsBounds = false;

    engine::Handle<engine::SceneObject> m_farItems;  // is switched off, and keeps those far from the window
    BXList<engine::Handle<UIScrollAreaItem>> m_near; // all others
    BXList<float> m_ends;                            // how far each item reaches from the start of the content
    bool m_isLayoutNew = true;
    float m_windowStart = 0, m_windowEnd = 0; // when the items were last switched
};

}

using BX::Core::Engine::UILegacy::ItemAnchor;
using BX::Core::Engine::UILegacy::UIScrollList;
