/*
 * Routes buttons, sticks and triggers to the items of active panels and tracks which item is
 * selected. A shown panel joins the stack or the shared panels; changes of the top panel or the
 * device then reach PanelInputItems::SetActive, which subscribes to the selectable items and fills
 * m_activeInputItems. Input goes to those listeners first and then to the selected item. Callbacks
 * can change panels and selection, so the stack and the selection are updated before the affected
 * items are notified.
 */
#include "ui/navigation/UIBaseInputProcessor.h"

#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/touch/Control.h"

// ---- Lifecycle

void UIBaseInputProcessor::Init(JoystickInputController& input, base::Ref<INextItemSelector> selector) {
    m_inputController = input;
    m_selector = std::move(selector);
    m_lastNeedAppearElements = IsNeedAppearElements();
    m_subscriptions.Add(input.EventButtonDown, Method<&UIBaseInputProcessor::OnButtonDown>(this));
    m_subscriptions.Add(input.EventButtonUp, Method<&UIBaseInputProcessor::OnButtonUp>(this));
    m_subscriptions.Add(input.EventJoystickMoved, Method<&UIBaseInputProcessor::OnJoystickMoved>(this));
    m_subscriptions.Add(input.EventTriggerMoved, Method<&UIBaseInputProcessor::OnTriggerMoved>(this));
    CursorController::Instance().AddListener(*this);
}

void UIBaseInputProcessor::DeInit() {
    m_panelStack.clear(); // otherwise each removal would activate the next panel, whose items may be destroyed
    m_sharedPanels.clear();
    while (!m_panelItems.empty()) DeregisterOwner(m_panelItems.Keys()[0]);
    // The destructor also calls DeInit, at a time when the cursor controller may no longer exist.
    if (CursorController::Inited()) CursorController::Instance().RemoveListener(*this);
    m_subscriptions.Clear();
    m_inputController = nullptr;
    m_selector = nullptr;
}

bool UIBaseInputProcessor::IsNeedAppearElements() const {
    // The comparison makes the two kinds of processor complementary: while IsNavigating is true,
    // the one constructed with true is needed and the one constructed with false isn't, and the
    // other way round.
    return CursorController::Instance().IsNavigating() == m_isForNavigation;
}

void UIBaseInputProcessor::OnLastInputChanged(CursorController::InputType) {
    const bool isNeeded = IsNeedAppearElements();
    if (std::exchange(m_lastNeedAppearElements, isNeeded) == isNeeded) return;
    // DeactivatePanel remembers the selected item, so that it can be selected again when the
    // player returns to this device.
    if (const NavigablePanel top = Top()) isNeeded ? ActivatePanel(top) : DeactivatePanel(top);
    UpdateSharedPanels();
}

// ---- Panels

void UIBaseInputProcessor::RegisterOwner(const NavigablePanel& owner) {
    m_panelItems.Add(owner, base::Make<PanelInputItems>(*this, owner));
    owner->EventShow += Method<&UIBaseInputProcessor::OnPanelShow>(this);
    owner->EventHide += Method<&UIBaseInputProcessor::OnPanelHide>(this);
}

void UIBaseInputProcessor::DeregisterOwner(const NavigablePanel& panel) {
    const NavigablePanel owner = panel; // a copy, since `panel` can refer to a key of the dictionary
    if (!m_panelItems.ContainsKey(owner)) return;
    if (owner) {
        owner->EventShow -= Method<&UIBaseInputProcessor::OnPanelShow>(this);
        owner->EventHide -= Method<&UIBaseInputProcessor::OnPanelHide>(this);
    }
    const bool wasTop = Top() == owner;
    m_panelStack.RemoveAll([&](const NavigablePanel& other) { return other == owner; });
    m_sharedPanels.Remove(owner);
    DeactivatePanel(owner);
    // DeactivatePanel needs the dictionary entry, so it runs before the removal. This reference
    // then keeps the collection alive until the owner has deregistered its items. The collection
    // is inactive by now, so that no longer reaches the processor.
    const auto items = m_panelItems[owner];
    m_panelItems.Remove(owner);
    if (owner) owner->HandleInputCollection(*items, /*isAdded*/ false);
    if (wasTop) ActivateTop();
    UpdateSharedPanels();
}

NavigablePanel UIBaseInputProcessor::Top() const { return m_panelStack.empty() ? nullptr : m_panelStack.Last(); }

void UIBaseInputProcessor::OnPanelShow(const NavigablePanel& panel) {
    if (panel->Rank() == PanelRank::Shared)
        m_sharedPanels.Add(panel);
    else
        Push(panel);
    UpdateSharedPanels();
}

static bool IsDestructive(const Selectable& item) { return item->IsDestructive(); }

/// The panel is added to the stack first, since selecting an item can hide the panel immediately.
void UIBaseInputProcessor::Push(const NavigablePanel& panel) {
    const NavigablePanel top = Top();
    if (const auto items = m_panelItems[panel]; items->SelectableItems.Exists(IsDestructive))
        items->LastSelectedElement = nullptr; // the panel must always start with the same item, see IsDestructive
    const PanelRank minRankAbove = std::max(panel->Rank(), PanelRank::Exclusive);
    // Finds the lowest panel that must stay above. Example: A ranks below Exclusive and B is
    // Exclusive. A new panel C that ranks below Exclusive finds B at index 1 and is inserted
    // there, which gives A, C, B. If nothing is found, the panel goes on top.
    const auto* const above = m_panelStack.Find(
        [minRankAbove](const NavigablePanel& other) { return other && other->Rank() >= minRankAbove; });
    m_panelStack.Insert(above ? above - m_panelStack.data() : m_panelStack.size(), panel);
    // After the insertion, `above` is good only for a null test, as the elements may have moved. A
    // panel that isn't activated here waits for ActivateTop or OnLastInputChanged.
    if (above || !m_lastNeedAppearElements) return;
    if (top) DeactivatePanel(top);
    ActivatePanel(panel);
}

void UIBaseInputProcessor::OnPanelHide(const NavigablePanel& panel) {
    if (m_sharedPanels.Remove(panel))
        DeactivatePanel(panel);
    else
        Pop(panel);
    UpdateSharedPanels();
}

void UIBaseInputProcessor::Pop(const NavigablePanel& panel) {
    int32_t index = m_panelStack.Count() - 1;
    while (index >= 0 && m_panelStack[index] != panel) --index;
    if (index < 0) return;
    // If the stack becomes empty, this is true, so the last condition doesn't evaluate
    // Top()->Rank() on null.
    const bool wasTop = index == m_panelStack.Count() - 1;
    m_panelStack.RemoveAt(index);
    if (!m_lastNeedAppearElements) return;
    if (wasTop) DeactivatePanel(panel);
    // If the panel on top hasn't changed, this only selects an item in case none is selected.
    if (wasTop || Top()->Rank() < PanelRank::Exclusive) ActivateTop();
}

void UIBaseInputProcessor::UpdateSharedPanels() {
    const NavigablePanel top = Top();
    const bool isActive = m_lastNeedAppearElements && !(top && top->Rank() >= PanelRank::Exclusive);
    // A copy, because SetActive notifies items, which can hide a shared panel and so change the
    // list.
    for (const NavigablePanel& panel : BXList(m_sharedPanels)) m_panelItems[panel]->SetActive(isActive);
}

void UIBaseInputProcessor::ActivateTop() {
    if (const NavigablePanel top = Top(); top && m_lastNeedAppearElements) ActivatePanel(top);
}

void UIBaseInputProcessor::ActivatePanel(const NavigablePanel& panel) {
    const auto items = m_panelItems[panel];
    // The panel on top hasn't changed, so the selection is kept.
    if (items->IsActive && m_currentItem && items->SelectableItems.Contains(m_currentItem)) return;
    items->SetActive(true);
    if (!IsNeedSelectElements()) return;
    // Removed first, so that activating the panel again doesn't leave two subscriptions that
    // handle the same event twice.
    panel->EventItemSelected -= Method<&UIBaseInputProcessor::OnItemSelected>(this);
    panel->EventItemSelected += Method<&UIBaseInputProcessor::OnItemSelected>(this);
    m_inputController->StopRepeating(); // a held stick must not move the selection of the new panel
    SetCurrent(items->GetStartItem());
    // An unavailable start item stays current without being shown as selected.
    // OnAvailableForSelectChanged selects it once it becomes available.
    if (m_currentItem && m_currentItem->IsAvailableForSelect())
        m_currentItem->SetSelectionState(SelectionState::Selected);
}

void UIBaseInputProcessor::DeactivatePanel(const NavigablePanel& panel) {
    const auto items = m_panelItems[panel];
    if (panel) panel->EventItemSelected -= Method<&UIBaseInputProcessor::OnItemSelected>(this);
    // The item must be remembered before SetActive, because OnSelectableDeactivated clears
    // m_currentItem.
    if (m_currentItem && items->SelectableItems.Contains(m_currentItem)) {
        items->LastSelectedElement = m_currentItem;
        SetCurrent(nullptr);
    }
    items->SetActive(false);
}

// ---- Selection

/// The previous item becomes idle, and releasing the button no longer activates it.
void UIBaseInputProcessor::SetCurrent(const Selectable& item) {
    m_pressedItem = nullptr;
    // The new item is stored before the old one is notified, so code that reacts to the old item's
    // change already finds the new selection.
    if (const Selectable old = std::exchange(m_currentItem, item)) old->SetSelectionState(SelectionState::Idle);
}

void UIBaseInputProcessor::Select(const Selectable& item) {
    SetCurrent(item);
    item->SetSelectionState(SelectionState::Selected);
}

/// Keeps the current item if there is no other.
void UIBaseInputProcessor::SelectNearest() {
    const Selectable nearest = NearestTo(m_currentItem, TopItems());
    if (nearest != m_currentItem) Select(nearest);
}

bool IsInVillageHeader(const Selectable& item) {
    const auto header = UIManager::VillageHeader.Instance();
    const auto* const widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
    return header && widget && widget->Panel() == header->CurrentPanel();
}

/// The player didn't request this move, so an item of the current screen is preferred to one of the header.
Selectable UIBaseInputProcessor::NearestTo(const Selectable& item, const BXList<Selectable>& items) const {
    // Items whose action can't be undone are left out of both searches, so the selection doesn't
    // move to one unless the player asks for it.
    const auto others = items.FindAll([](const Selectable& candidate) { return !candidate->IsDestructive(); });
    // GetNearest returns `item` itself if it finds no candidate, which is the signal to search
    // again with the header included.
    const Selectable nearestInPanel = m_selector->GetNearest(
        item, others.FindAll([](const Selectable& candidate) { return !IsInVillageHeader(candidate); }));
    return nearestInPanel == item ? m_selector->GetNearest(item, others) : nearestInPanel;
}

void UIBaseInputProcessor::OnItemSelected(const NavigablePanel& panel, const Selectable& item) {
    if (!item) return SetCurrent(nullptr);
    Select(item->IsAvailableForSelect() ? item : NearestTo(item, m_panelItems[panel]->SelectableItems));
}

void UIBaseInputProcessor::OnAvailableForSelectChanged(const Selectable& item) {
    if (item != m_currentItem) return;
    // An item stays current if it becomes unavailable and SelectNearest finds no other. When it is
    // available again, it is selected here.
    if (item->IsAvailableForSelect())
        item->SetSelectionState(SelectionState::Selected);
    else if (!m_panelStack.empty())
        SelectNearest();
}

void UIBaseInputProcessor::OnSelectableActivated(const Selectable& item) {
    item->EventAvailableForSelectChanged += Method<&UIBaseInputProcessor::OnAvailableForSelectChanged>(this);
}

void UIBaseInputProcessor::OnSelectableDeactivated(const Selectable& item) {
    // Cleared directly instead of with SetCurrent, because the item is set to idle below. No other
    // item takes its place here.
    if (item == m_currentItem) m_currentItem = m_pressedItem = nullptr;
    if (!item) return;
    item->EventAvailableForSelectChanged -= Method<&UIBaseInputProcessor::OnAvailableForSelectChanged>(this);
    item->SetSelectionState(SelectionState::Idle);
}

// ---- Buttons and sticks

void UIBaseInputProcessor::OnInputableActivated(const Inputable& item) {
    // An item can belong to two active panels. It is entered once, so its reaction starts once and
    // Notify doesn't call it twice.
    if (m_activeInputItems.Contains(item)) return;
    m_activeInputItems.Add(item);
    if (auto* listener = dynamic_cast<IInputableGamepadReactionListener*>(item.Get()))
        listener->StartReaction(*m_inputController);
}

/// The item stays active if another active panel contains it too.
void UIBaseInputProcessor::OnInputableDeactivated(const Inputable& item) {
    // Callers must first clear IsActive or remove the item from InputableItems, as SetActive and
    // OnInputableDeregistered do. Otherwise the item's own panel would be found here and keep it
    // active.
    for (const auto& [panel, items] : m_panelItems)
        if (items->IsActive && items->InputableItems.Contains(item)) return;
    if (!m_activeInputItems.Remove(item)) return;
    if (auto* listener = dynamic_cast<IInputableGamepadReactionListener*>(item.Get()); listener && m_inputController)
        listener->StopReaction(*m_inputController);
}

/// Items that are added or removed in the meantime aren't notified.
template <class Listener, class... A>
void UIBaseInputProcessor::Notify(void (Listener::*operation)(A...), std::type_identity_t<A>... arguments) {
    for (const Inputable& item : BXList(m_activeInputItems))
        if (auto* listener = dynamic_cast<Listener*>(item.Get()); listener && m_activeInputItems.Contains(item))
            (listener->*operation)(arguments...);
}

/// Like ActivateButton, the Return key presses the selected item. If nothing is selected, it triggers the screen's
/// golden button.
bool UIBaseInputProcessor::PressesItem(const std::string& name) const {
    return m_currentItem && (name == ActivateButton || name == GamepadAxis::KeyboardConfirm);
}

void UIBaseInputProcessor::OnButtonDown(const std::string& name) {
    // While an item is selected, the listeners don't get the Return key, or one key press would
    // both press the item and trigger the golden button.
    if (!m_currentItem || name != GamepadAxis::KeyboardConfirm)
        Notify(&IInputableGamepadButtonDownListener::OnButtonDown, name);
    // Checked after Notify, since a listener can change or clear the selection.
    if (!PressesItem(name)) return;
    // Stored before the item is notified: if the press changes the selection, SetCurrent clears
    // this field, and a later assignment would bring the old press back.
    m_pressedItem = m_currentItem;
    m_currentItem->SetSelectionState(SelectionState::Pressed);
}

void UIBaseInputProcessor::OnButtonUp(const std::string& name) {
    Notify(&IInputableGamepadButtonUpListener::OnButtonUp, name);
    // Example: the button goes down on A, the stick moves to B, the button goes up. SetCurrent has
    // cleared m_pressedItem, so null is compared with B and nothing is activated. For other
    // buttons, PressesItem fails first and m_pressedItem is kept.
    if (!PressesItem(name) || std::exchange(m_pressedItem, nullptr) != m_currentItem) return;
    m_currentItem->SetSelectionState(SelectionState::Activated);
}

void UIBaseInputProcessor::OnJoystickMoved(const std::string& axisX, const std::string& axisY,
                                           const Vector3i& direction) {
    Notify(&IInputableGamepadJoystickListener::OnJoystickMoved, axisX, axisY, direction);
    if (!m_currentItem || m_panelStack.empty() || axisX != AxisX || axisY != AxisY) return;
    // The order sets the priority: first the item's subpanel may handle the move, then a slider
    // that uses this direction, and otherwise the selection moves.
    if (const auto part = GamepadSubpanelBehaviour::FindByFrame(m_currentItem); part && part->MoveSelection(direction))
        return;
    if (ZR_Client::UI::Common::SliderAdapter::UsesDirection(m_currentItem, direction)) return;
    const Selectable next = m_selector->GetNext(m_currentItem, TopItems(), direction);
    // SimpleDirectionSelector returns the current item if nothing lies in the direction or the
    // direction is zero.
    if (next == m_currentItem) return;
    Select(next);
    EventItemChanged.SafeInvoke(next);
}

void UIBaseInputProcessor::OnTriggerMoved(const std::string& name, const Vector3i& direction) {
    Notify(&IInputableGamepadTriggerListener::OnTriggerMoved, name, direction);
}

// ---- Items of a panel

UIBaseInputProcessor::PanelInputItems::PanelInputItems(UIBaseInputProcessor& processor, const NavigablePanel& owner)
    : Owner(owner), m_processor(processor) {
    // IsActive is still false, so items registered during this call are collected without
    // notifying the processor.
    owner->HandleInputCollection(*this, /*isAdded*/ true);
}

void UIBaseInputProcessor::PanelInputItems::SetActive(bool isActive) {
    // IsActive changes before the items are notified, which OnInputableDeactivated relies on.
    // Repeated calls end here, so events aren't subscribed to twice.
    if (std::exchange(IsActive, isActive) == isActive) return;
    for (const Selectable& item : BXList(SelectableItems))
        isActive ? m_processor.OnSelectableActivated(item) : m_processor.OnSelectableDeactivated(item);
    for (const Inputable& item : BXList(InputableItems))
        isActive ? m_processor.OnInputableActivated(item) : m_processor.OnInputableDeactivated(item);
}

// A widget's control must also be on. For an item without a control, being available is enough.
static bool CanBePressed(const Selectable& item) {
    const auto* const widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
    return item->IsAvailableForSelect() && !(widget && widget->Control() && !widget->Control()->IsOn());
}

Selectable UIBaseInputProcessor::PanelInputItems::GetStartItem() const {
    const Selectable& last = LastSelectedElement;
    // LastSelectedElement isn't cleared when its item is deregistered, so Contains rejects an item
    // that has left the panel.
    const bool isKept = last && Owner->NeedSaveLastElement() && SelectableItems.Contains(last);
    if (isKept && last->IsAvailableForSelect() && !last->IsDestructive()) return last;
    // A null start item is returned as it is, and ActivatePanel then selects nothing.
    const Selectable start = Owner->GetStartSelectableItem();
    // If the start item can't be pressed, the nearest one that can is selected instead.
    if (start && !CanBePressed(start)) return m_processor.NearestTo(start, SelectableItems.FindAll(CanBePressed));
    if (!start || SelectableItems.Contains(start)) return start;
    // The start item isn't registered if it was hidden when the panel was initialised.
    const auto* other = SelectableItems.Find(
        [&](const Selectable& item) { return item->IsAvailableForSelect() && !item->IsDestructive(); });
    return other ? *other : start;
}

void UIBaseInputProcessor::PanelInputItems::OnSelectableRegistered(const NavigablePanel&, const Selectable& item) {
    SelectableItems.Add(item);
    if (IsActive) m_processor.OnSelectableActivated(item);
}

void UIBaseInputProcessor::PanelInputItems::OnSelectableDeregistered(const NavigablePanel&, const Selectable& item) {
    // The item leaves the list before the processor is told. One that isn't in the list is
    // ignored.
    if (SelectableItems.Remove(item) && IsActive) m_processor.OnSelectableDeactivated(item);
}

void UIBaseInputProcessor::PanelInputItems::OnInputableRegistered(const NavigablePanel&, const Inputable& item) {
    InputableItems.Add(item);
    if (IsActive) m_processor.OnInputableActivated(item);
}

void UIBaseInputProcessor::PanelInputItems::OnInputableDeregistered(const NavigablePanel&, const Inputable& item) {
    if (InputableItems.Remove(item) && IsActive) m_processor.OnInputableDeactivated(item);
}
