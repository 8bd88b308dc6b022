/*
 * Creates, removes and stacks list items, scrolls to them, and keeps only those near the window
 * active. Positioning ends in FinishLayout, which marks the layout as new; the next Tick then
 * recalculates where the items end and moves distant ones under an inactive object. Clearing
 * advances through the items' deinit events, while additions made meanwhile wait in a queue that
 * FinishClear runs. During a smooth scroll, a spring moves the content instead of the base class's
 * Tick.
 */
#include "ui/lists/UIScrollList.h"

#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "ui/panels/Panel.h"

#include <ranges>

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIScrollList, Base<UIScrollableArea>, m_includeIncativeItems, m_itemsOffset, m_itemTag,
         m_smoothScrollToPositionTime)

void UIScrollList::OnDeInit() {
    ReattachItems();
    UIScrollableArea::OnDeInit();
}

void UIScrollList::Tick() {
    // The active items are chosen after either kind of movement, so they match this frame's
    // position.
    if (m_isSmoothScrollToPositionEnabled)
        UpdateSmoothScroll();
    else
        UIScrollableArea::Tick();
    UpdateActiveItems();
}

void UIScrollList::FinishMeasuring() {
    // The flag is reset before measuring, so a call from ScrollIntoView spares OnLate the same
    // work.
    if (std::exchange(m_needUpdateItemsBounds, false)) UpdateItemsBounds();
}

BXList<engine::Handle<UIBehaviourBase>> UIScrollList::OwnBehaviours() const {
    BXList<engine::Handle<UIBehaviourBase>> items;
    items.AddRange(m_items);
    return items;
}

// ---- Adding items

void UIScrollList::ReportMissing(std::string_view path) {
    Assert::Throw("There is no template for list items at " + std::string(path));
}

void UIScrollList::AddItems(const base::Ref<engine::SceneObject>& source, int32_t count,
                            const Handler<engine::SceneObject&>& afterInit, int32_t index) {
    // The postponed call keeps copies of its arguments, since it runs after this method has
    // returned.
    if (m_markClear)
        m_createObjectCallback.Add([=, this] { CreateObjects(*source, count, afterInit, index); });
    else
        CreateObjects(*source, count, afterInit, index);
    if (!GetObject().IsActiveInHierarchy()) m_needUpdateItemsBounds = true;
}

void UIScrollList::CreateObjects(const engine::SceneObject& source, int32_t count,
                                 const Handler<engine::SceneObject&>& afterInit, int32_t index) {
    BXList<engine::Handle<UIScrollListItem>> created;
    for (int32_t i = 0; i < count; ++i) {
        engine::SceneObject& object = engine::Instantiate(source, {.Parent = m_contentContainer});
        created.Add(object.Get<UIScrollListItem>());
        // The behaviours are initialised before the callback fills the item. Measuring comes later
        // still, so that texts set by the callback count towards its size.
        AddItem(*created.Last(), index);
        afterInit.SafeInvoke(object);
    }
    for (const auto& item : created) // not in the first loop: each time, the whole canvas would be laid out again
        if (item) item->UpdateBounds();
    UpdateItemsPositions();
    EventOnItemsCreated.SafeInvoke();
}

void UIScrollList::AddItem(UIScrollListItem& item, int32_t index) {
    // The parent must be right before the behaviours are initialised, because an item's OnInit
    // looks for its area among its parents.
    if (item.GetObject().Parent() != m_contentContainer)
        item.GetObject().SetParent(m_contentContainer, engine::Keep::LocalTransform);
    item.Index = m_items.Count(); // even if the item is inserted before others
    m_items.Insert(index < 0 ? m_items.size() : index, item);
    item.InitAllBehaviours(*Panel());
    SubscribeToHover(item);
}

// ---- Removing items

void UIScrollList::RemoveItem(UIScrollListItem& item) {
    // A second removal of the same item does nothing. The subscription must precede the deinit,
    // whose event destroys the item.
    if (std::exchange(item.IsMarkedForRemove, true)) return;
    item.EventDeInited += Method<&UIScrollList::OnScrollListItemDeInited>(this);
    item.DeInitAllBehaviours();
}

void UIScrollList::OnScrollListItemDeInited(UIBehaviourBase& item) {
    item.EventDeInited -= Method<&UIScrollList::OnScrollListItemDeInited>(this);
    DestroyItem(static_cast<UIScrollListItem&>(item));
    // Skipping the layout here means that clearing 100 items causes one layout instead of 100.
    if (m_markClear && !IsEmpty()) return; // the last item finishes the clearing
    if (m_markClear) FinishClear();
    UpdateItemsPositions();
}

void UIScrollList::FinishClear() {
    // Reset first, so that a Clear from one of the callbacks below starts a new clearing instead
    // of just emptying the queue.
    m_markClear = false;
    if (const auto farItems = std::exchange(m_farItems, nullptr)) engine::DestroyNow(*farItems);
    // The queue is swapped out before it runs, so callbacks can't change the list being iterated.
    // Listeners to the event below may already find the postponed items in the list.
    for (const auto& create : std::exchange(m_createObjectCallback, {})) create();
    EventOnItemsCleared.SafeInvoke();
}

void UIScrollList::DestroyItem(UIScrollListItem& item) {
    UnsubscribeFromHover(item);
    if (!m_items.empty() && m_items.Last() == engine::Handle<UIScrollAreaItem>(item))
        m_items.RemoveAt(m_items.size() - 1); // the usual case while clearing
    else
        m_items.Remove(item);
    // While clearing, objects under m_farItems are left for FinishClear, which destroys them all
    // together with their parent.
    const bool isDestroyedWithFarItems = m_markClear && item.GetObject().Parent() == m_farItems;
    if (!isDestroyedWithFarItems) engine::DestroyNow(item.GetObject());
}

void UIScrollList::Clear() {
    // The items are already on their way out, so a repeated call only drops the additions
    // postponed so far.
    if (m_markClear) return m_createObjectCallback.Clear();
    if (IsEmpty())
        EventOnItemsCleared.SafeInvoke();
    else {
        m_markClear = true;
        // A copy, because RemoveItem can shrink m_items during the loop. Going backwards lets
        // DestroyItem take items off the end without a search.
        const BXList items = m_items;
        for (int32_t i = items.Count(); i-- > 0;)
            if (items[i]) RemoveItem(ItemOf(items[i]));
    }
    SetValue(0);
}

engine::Handle<UIScrollListItem> UIScrollList::GetItem(int32_t index) const {
    if (index >= 0 && index < ItemsCount()) return ItemOf(m_items[index]);
    Assert::Throw("Wrong index! Index " + std::to_string(index) + ", count " + std::to_string(ItemsCount()));
    return nullptr;
}

int32_t UIScrollList::GetItemIndex(const UIScrollListItem& item) const {
    return m_items.IndexOf(const_cast<UIScrollListItem&>(item));
}

// ---- Layout

void UIScrollList::UpdateItemsBounds() {
    // Far items are also inactive in the hierarchy and could measure as empty. The next Tick moves
    // them away again, since the layout is then new.
    for (const auto& item : m_items) SetFar(item, false); // their size can depend on that of the content
    for (const auto& item : m_items) ItemOf(item).UpdateBounds();
    UpdateItemsPositions();
}

void UIScrollList::UpdateItemsPositions() {
    StackItems(m_items, m_includeIncativeItems, m_scrollAxes, m_contentContainer->Position(), m_itemsOffset);
    FinishLayout();
}

void UIScrollList::StackItems(const BXList<engine::Handle<UIScrollAreaItem>>& items, bool includesInactive, Axes axes,
                              Vector3f corner, float offset) {
    Vector3f cursor = corner;
    // In a vertical list with corner Y 0, offset 1 and half heights 2 and 3, the first centre is
    // at -3 and the cursor moves to -5; the second centre is at -9 and the cursor ends at -12.
    for (const auto& each : items) {
        if (!includesInactive && !each->GetObject().IsActive()) continue;
        UIScrollListItem& item = ItemOf(each);
        const Vector3f extents = item.Bounds().Extents;
        if (axes == Axes::XAxis) {
            cursor.X += extents.X + offset;
            // Horizontal items hang from the corner's Y, whatever their heights; vertical ones are
            // centred on its X.
            item.SetPositionInContent({cursor.X, corner.Y - extents.Y, corner.Z});
            cursor.X += extents.X;
        } else {
            cursor.Y -= extents.Y + offset;
            item.SetPositionInContent(cursor);
            cursor.Y -= extents.Y;
        }
    }
}

void UIScrollList::FinishLayout() {
    // Forces UpdateActiveItems to recalculate even if the window hasn't moved.
    m_isLayoutNew = true;
    UpdateContentLength();
}

/// Includes the gap before the first item.
engine::Bounds UIScrollList::GetContentBounds() const {
    engine::Bounds bounds{m_contentContainer->Position(), {}};
    for (const auto& item : m_items)
        if (IsIncluded(*item)) bounds.Enclose(ItemOf(item).Bounds());
    return bounds;
}

// ---- Scrolling to an item

void UIScrollList::SetScrollItemToTag(int32_t index, bool isSmooth, bool isBorderChecked, ItemAnchor anchor) {
    if (index < 0 || index >= ItemsCount()) return Assert::Throw("Child index is out of bounds.");
    const engine::Bounds item = ItemOf(m_items[index]).Bounds(), window = GetVisibleAreaBounds();
    const Vector3f area = Control() ? Control()->GetObject().Position() : GetObject().Position();
    // The goal is where the item's centre should end up. The content must move by the same
    // distance as the item.
    Vector3f goal = item.Center;
    switch (anchor) {
    case ItemAnchor::None:
        if (m_itemTag) goal = m_itemTag->Position();
        break;
    case ItemAnchor::Left: goal.X = area.X + item.Extents.X; break;
    case ItemAnchor::Right: goal.X = area.X + m_visibleAreaLength - item.Extents.X; break;
    case ItemAnchor::Top: goal.Y = window.Max().Y - item.Extents.Y; break;
    case ItemAnchor::Bottom: goal.Y = window.Min().Y + item.Extents.Y; break;
    }
    // For Top, with the window's upper edge at 0 and an item centred at -30 with half height 5,
    // the goal is -5 and the content moves up by 25.
    const float shift = Along(goal - item.Center);
    float target = Along(GetCurrentPosition()) + shift;
    if (isBorderChecked) {
        const float first = Along(ItemOf(m_items[0]).Bounds().Center) + shift;
        const float last = Along(ItemOf(m_items.Last()).Bounds().Center) + shift;
        // The scale converts the length to world units, like the positions it is combined with.
        const float length = m_contentLength * Along(GetObject().Scale());
        // If the first item's centre would come inside the window's upper edge, the content starts
        // at that edge. If the last one's would stay above the lower edge, the content ends there:
        // with a lower edge of -10 and a length of 30, the target is 20.
        if (m_scrollAxes == Axes::YAxis) {
            if (first < window.Max().Y)
                target = window.Max().Y;
            else if (last > window.Min().Y)
                target = window.Min().Y + length;
        } else {
            if (first > window.Min().X)
                target = window.Min().X;
            else if (last < window.Max().X)
                target = window.Max().X - length;
        }
    }
    if (isSmooth && std::abs(shift) >= MinDeltaForSmoothScrolling)
        StartSmoothScroll(target);
    else
        MoveContainer(target);
}

void UIScrollList::ScrollIntoView(const UIScrollListItem& chosen) {
    const int32_t index = GetItemIndex(chosen);
    if (index < 0) return;
    // Items added while the list was hidden may not have usable bounds yet.
    FinishMeasuring();
    const engine::Bounds visible = GetVisibleAreaBounds(), item = ItemOf(m_items[index]).Bounds();
    // The item is fully visible if enclosing it doesn't lengthen the window. If it sticks out by 2
    // from a window of half length 5, the combined half length is 6 and the list scrolls.
    engine::Bounds combined = visible;
    combined.Enclose(item);
    constexpr float Rounding = 0.005f; // positions are imprecise, since screens are far from the world's origin
    if (Along(combined.Extents) <= Along(visible.Extents) + Rounding) return;
    const bool isLeftOrBelow = Along(item.Center) < Along(visible.Center);
    const ItemAnchor anchor = m_scrollAxes == Axes::XAxis ? (isLeftOrBelow ? ItemAnchor::Left : ItemAnchor::Right)
                                                          : (isLeftOrBelow ? ItemAnchor::Bottom : ItemAnchor::Top);
    SetScrollItemToTag(index, /*isSmooth*/ true, /*isBorderChecked*/ false, anchor);
}

void UIScrollList::ScrollToPosition(Vector3f position, bool isImmediate) {
    StartSmoothScroll(Along(position));
    // The smooth scroll still runs from here, so the next Tick updates m_percent through
    // MoveContainer.
    if (isImmediate) m_contentContainer->SetPosition(position);
}

void UIScrollList::StartSmoothScroll(float target) {
    m_targetDestValue = target;
    // Ends a drag in progress, which would otherwise compete with the spring. Swiping stays off
    // until the target is reached.
    OnRelease(m_currControl);
    m_allowSwipeScrolling = false;
    m_isSmoothScrollToPositionEnabled = true;
}

void UIScrollList::MoveContainer(float target) {
    Vector3f position = GetCurrentPosition();
    Along(position) = target;
    m_contentContainer->SetPosition(position);
    m_percent = PercentAt(Along(ContentContainerOffset())); // otherwise the list would jump back when an item is added
}

void UIScrollList::UpdateSmoothScroll() {
    float position = Along(GetCurrentPosition());
    // SpringTo advances the position in place. The final step is still applied below, after the
    // scroll has been switched off.
    if (SpringTo(m_targetDestValue, position, m_smoothScrollToPositionTime)) {
        m_isSmoothScrollToPositionEnabled = false;
        m_allowSwipeScrolling = true;
    }
    MoveContainer(position);
    // No speed from an earlier swipe may carry the list past the target.
    m_swipeCurrVelocity = 0;
}

// ---- Only items near the window are active: up to one window length before and after it

void UIScrollList::UpdateActiveItems() {
    const engine::Bounds window = GetVisibleAreaBounds();
    // Distances are measured from the start of the content and grow towards its end. The sign is
    // needed because vertical lists run downwards.
    const float sign = m_scrollAxes == Axes::XAxis ? 1 : -1, content = Along(GetCurrentPosition());
    const float center = sign * (Along(window.Center) - content), halfLength = Along(window.Extents);
    if (halfLength <= 0) return;
    // With the content at Y 20 and a window centred at -5 with half length 5, the centre is 25.
    // The window covers 20 to 30, and items are active from 10 to 40.
    const float start = center - 3 * halfLength, end = center + 3 * halfLength;
    if (!m_isLayoutNew && start == m_windowStart && end == m_windowEnd) return;
    m_windowStart = start;
    m_windowEnd = end;
    if (std::exchange(m_isLayoutNew, false)) {
        // Treats all items as near, so that the loop at the end checks each of them, including new
        // ones.
        m_nearItems = m_items;
        m_itemEnds.Clear();
        // The running maximum keeps the ends sorted for the binary searches. An item that isn't
        // included repeats the value before it: ends of 4 and 9 around it are stored as 4, 4, 9.
        float farthestEnd = std::numeric_limits<float>::lowest(); // items that aren't included can be anywhere
        for (const auto& item : m_items) {
            const engine::Bounds& bounds = ItemOf(item).Bounds();
            if (IsIncluded(*item))
                farthestEnd = std::max(farthestEnd, sign * (Along(bounds.Center) - content) + Along(bounds.Extents));
            m_itemEnds.Add(farthestEnd);
        }
    }
    // With ends 10, 20, 30, 40, 50 and a range from 15 to 35, the searches find the items ending
    // at 20 and 40. Both are kept, since the latter can begin inside the range. If no item reaches
    // the end of the range, the loop stops at the item count.
    const auto first = std::lower_bound(m_itemEnds.begin(), m_itemEnds.end(), start);
    const auto last = std::lower_bound(first, m_itemEnds.end(), end);
    BXList<engine::Handle<UIScrollAreaItem>> nearItems;
    for (auto i = first - m_itemEnds.begin(), stop = last - m_itemEnds.begin(); i <= stop && i < m_items.Count(); ++i)
        nearItems.Add(m_items[i]);
    for (const auto& item : nearItems) SetFar(item, false);
    // In reverse order, because SetParent finds the last children fastest.
    for (const auto& item : std::exchange(m_nearItems, nearItems) | std::views::reverse) {
        if (!item || nearItems.Contains(item)) continue;
        // By staying in m_nearItems, the item is considered again at the next update that gets
        // this far.
        if (item->Control() && item->Control() == m_currControl)
            m_nearItems.Add(item); // a finger is dragging the list by this item
        else
            SetFar(item, true);
    }
}

void UIScrollList::SetFar(const engine::Handle<UIScrollAreaItem>& item, bool isFar) {
    // Created on first need, as a child of the content, so that far items scroll along with it.
    if (isFar && !m_farItems) {
        m_farItems = engine::Scene::Create("far items", m_contentContainer);
        m_farItems->SetActive(false);
    }
    const auto& parent = isFar ? m_farItems : m_contentContainer;
    // Items already in place cost only this comparison, so callers needn't check first.
    if (item->GetObject().Parent() != parent) item->GetObject().SetParent(parent, engine::Keep::LocalTransform);
}

/// Moves all items back into the content in their order, since the next Init collects them from there.
void UIScrollList::ReattachItems() {
    if (!m_farItems) return;
    for (const auto& item : m_items) {
        if (!item) continue;
        SetFar(item, false);
        // Moving each item to the end in turn leaves the children in the order of m_items,
        // whatever order they were in before.
        item->GetObject().SetSiblingIndex(m_contentContainer->ChildCount() - 1);
    }
    // Must come after the loop, or the items still parented there would be destroyed with it.
    engine::DestroyNow(std::exchange(m_farItems, nullptr));
    m_nearItems.Clear();
    m_isLayoutNew = true;
}

}
