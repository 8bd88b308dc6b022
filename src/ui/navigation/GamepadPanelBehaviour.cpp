/*
 * Connects the widgets of a panel with the input processors. GamepadBase receives widgets from the
 * panel's behaviour collection, sorts them into selectable and inputable items and reports each
 * change to its input containers. GamepadPanelBehaviour feeds the widgets of the village header
 * into the same lists and raises EventShow and EventHide as the screen comes and goes. If the
 * selected item is removed, Tick chooses a replacement in a later frame.
 */
#include "ui/navigation/GamepadPanelBehaviour.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/navigation/UIBaseInputProcessor.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GamepadBase, Base<UIBehaviourBase>, m_useOnlyChildren, m_processorGetter)
DESCRIBE(GamepadPanelBehaviour, Base<GamepadBase>, m_useBattleButtonAsStart, m_useHeaderItems, m_useShowFinish,
         m_startItem)
DESCRIBE(DrakarPanelGamepad, Base<GamepadPanelBehaviour>)
DESCRIBE(MessageBoardGamepad, Base<GamepadPanelBehaviour>)
DESCRIBE(GamepadPopUp, Base<GamepadBase>, m_startItem)
DESCRIBE(GamepadSharedPanel, Base<GamepadPanelBehaviour>)

// ---- GamepadBase

/// Registers itself with the input processors before the panel appears.
void GamepadBase::OnInit() {
    Panel()->StartBehaviourCollection(Method<&GamepadBase::OnAdded>(this), Method<&GamepadBase::OnRemoved>(this));
    if (m_processorGetter) m_processorGetter->RegisterOwner(*this);
    SubscribeToPanel();
}

void GamepadBase::OnDeInit() {
    // Done while the lists are still filled, so that a container detached by this call can still
    // be told about each item it loses.
    if (m_processorGetter) m_processorGetter->DeregisterOwner(*this);
    Panel()->StopBehaviourCollection(Method<&GamepadBase::OnAdded>(this), Method<&GamepadBase::OnRemoved>(this));
    m_inputContainers.Clear();
    m_selectableItems.Clear();
    m_inputableItems.Clear();
}

void GamepadBase::OnAppearStart() {
    // Iterates over a copy, so the loop stays valid if a change of state adds or removes items.
    for (const Selectable& item : BXList(m_selectableItems)) item->SetSelectionState(SelectionState::Idle);
}

void GamepadBase::SelectIn(const engine::SceneObject& part) {
    // Without the test, a part that has no items would clear the current selection, since
    // SelectItem accepts null.
    if (const auto item = part.GetInChildren<SelectableItem>()) SelectItem(item);
}

void GamepadBase::HandleInputCollection(IInputContainer& container, bool isAdded) {
    if (isAdded) {
        // A container can arrive after the widgets, so the existing items are replayed to it: 3
        // selectable and 2 inputable items cause 5 calls. Removal undoes this in reverse order.
        m_inputContainers.Add(&container);
        for (const Selectable& item : m_selectableItems) container.OnSelectableRegistered(*this, item);
        for (const Inputable& item : m_inputableItems) container.OnInputableRegistered(*this, item);
    } else {
        for (const Inputable& item : m_inputableItems) container.OnInputableDeregistered(*this, item);
        for (const Selectable& item : m_selectableItems) container.OnSelectableDeregistered(*this, item);
        m_inputContainers.Remove(&container);
    }
}

// ---- Items

void GamepadBase::OnAdded(::Panel&, UIBehaviourBase& widget) {
    // CustomValidate isn't asked if only children are used. Widgets from ExternalAddComponent go
    // straight to Add and pass neither test.
    if (m_useOnlyChildren ? IsChildWidget(widget) : CustomValidate(widget)) Add(widget);
}

// Needs no filter, because Remove ignores widgets that aren't in the lists.
void GamepadBase::OnRemoved(::Panel&, UIBehaviourBase& widget) { Remove(widget); }

bool GamepadBase::IsChildWidget(const UIBehaviourBase& widget) const {
    // Excludes widgets on this very object, such as the SelectableItem that GamepadFrames uses as
    // the panel's frame in the surrounding screen.
    return &widget.GetObject() != &GetObject() && widget.GetObject().IsPartOf(GetObject());
}

void GamepadBase::Add(UIBehaviourBase& widget) {
    const engine::Handle handle(widget);
    // A widget that implements both interfaces is entered in both lists.
    if (const auto selectable = engine::As<ISelectableItem>(handle)) AddSelectable(selectable);
    if (const auto inputable = engine::As<IInputableGamepadItem>(handle)) AddInputable(inputable);
}

void GamepadBase::Remove(UIBehaviourBase& widget) {
    const engine::Handle handle(widget);
    if (const auto item = engine::As<ISelectableItem>(handle); m_selectableItems.Contains(item)) RemoveSelectable(item);
    if (const auto item = engine::As<IInputableGamepadItem>(handle); m_inputableItems.Contains(item))
        RemoveInputable(item);
}

void GamepadBase::AddSelectable(const Selectable& item) {
    m_selectableItems.Add(item);
    // Reset before the containers are told, so that a selection made in response to the
    // registration isn't overwritten.
    item->SetSelectionState(SelectionState::Idle);
    for (const auto& container : m_inputContainers) container->OnSelectableRegistered(*this, item);
}

void GamepadBase::AddInputable(const Inputable& item) {
    m_inputableItems.Add(item);
    for (const auto& container : m_inputContainers) container->OnInputableRegistered(*this, item);
}

static bool IsSelected(const Selectable& item) {
    // Other implementations of ISelectableItem count as not selected, so their removal never
    // triggers a replacement.
    const auto* const widget = dynamic_cast<const SelectableItem*>(item.Get());
    return widget && widget->State() == SelectionState::Selected;
}

void GamepadBase::RemoveSelectable(const Selectable& item) {
    // Recorded first, because the containers may change the item's state when they deregister it.
    if (IsSelected(item)) m_lostSelection = {item->GetPosition(), engine::Time::Frame()};
    for (const auto& container : m_inputContainers) container->OnSelectableDeregistered(*this, item);
    m_selectableItems.Remove(item);
}

void GamepadBase::RemoveInputable(const Inputable& item) {
    for (const auto& container : m_inputContainers) container->OnInputableDeregistered(*this, item);
    m_inputableItems.Remove(item);
}

/// If the selected item was removed, selects the nearest one, because players can't navigate without a selection. Waits
/// for the next frame, since other items may still be removed or added in this one.
void GamepadBase::Tick() {
    // An item lost in frame 100 is replaced in frame 101 at the earliest.
    if (!m_lostSelection || m_lostSelection->Frame == engine::Time::Frame()) return;
    // Cleared before the search, so there is one attempt per loss, even if it finds nothing.
    const Vector3f position = std::exchange(m_lostSelection, {})->Position;
    // Another item has been selected in the meantime and is kept.
    if (m_selectableItems.Exists(IsSelected)) return;
    const auto items = m_selectableItems.FindAll([](const Selectable& item) {
        return item->IsAvailableForSelect() && !item->IsDestructive() && !IsInVillageHeader(item);
    });
    // Squared distances give the same order as real ones: from (0, 0), an item at (3, 4) with 25
    // beats one at (0, 6) with 36. On a tie, the first in the list wins.
    const auto nearest = std::ranges::min_element(
        items, {}, [=](const Selectable& item) { return (item->GetPosition() - position).sqrMagnitude(); });
    // Without candidates, the start item is used. If that is null too, the selection is cleared.
    SelectItem(nearest != items.end() ? *nearest : GetStartSelectableItem());
}

// ---- GamepadPanelBehaviour

void GamepadPanelBehaviour::OnInit() {
    GamepadBase::OnInit();
    if (m_useShowFinish)
        m_subscriptions.Add(Panel()->EventAppearFinish, Method<&GamepadPanelBehaviour::OnAppearFinish>(this));
    if (!m_useHeaderItems) return;
    m_subscriptions.Add(UIManager::VillageHeader.EventInited, Method<&GamepadPanelBehaviour::OnHeaderInited>(this));
    m_subscriptions.Add(UIManager::VillageHeader.EventDeInited, Method<&GamepadPanelBehaviour::OnHeaderDeInited>(this));
    // The header may have been initialised before this screen, in which case EventInited has
    // already been raised.
    if (UIManager::VillageHeader) OnHeaderInited(*UIManager::VillageHeader.Instance());
}

void GamepadPanelBehaviour::OnDeInit() {
    UnsubscribeFromHeader();
    GamepadBase::OnDeInit();
}

void GamepadPanelBehaviour::OnHeaderInited(PanelContainer& header) {
    // Remembered because the collection must be stopped on the same panel, even if the header
    // shows another one by then.
    m_header = header.CurrentPanel();
    if (m_header)
        m_header->StartBehaviourCollection(Method<&GamepadPanelBehaviour::ExternalAddComponent>(this),
                                           Method<&GamepadPanelBehaviour::ExternalRemoveComponent>(this));
}

void GamepadPanelBehaviour::UnsubscribeFromHeader() {
    // Taking the handle out makes a second call harmless, for example when the header closes
    // before this screen does.
    if (const auto header = std::exchange(m_header, nullptr))
        header->StopBehaviourCollection(Method<&GamepadPanelBehaviour::ExternalAddComponent>(this),
                                        Method<&GamepadPanelBehaviour::ExternalRemoveComponent>(this));
}

void GamepadPanelBehaviour::OnAppearStart() {
    // Items are reset to idle before EventShow, so a selection made by its listeners survives.
    GamepadBase::OnAppearStart();
    if (!m_useShowFinish) OnAppearFinish();
}

void GamepadPanelBehaviour::OnAppearFinish() {
    // The object may have been deactivated while the screen was still appearing.
    if (GetObject().IsActive()) EventShow.SafeInvoke(*this);
}

void GamepadPanelBehaviour::OnHideStart() { EventHide.SafeInvoke(*this); }

Selectable GamepadPanelBehaviour::GetMenuButton() {
    const auto header = UIManager::VillageHeader.Instance();
    const auto panel = header ? engine::As<IVillageHeaderPanel>(header->CurrentPanel()) : nullptr;
    return panel ? panel->GetMenuButton() : nullptr;
}

Selectable GamepadPanelBehaviour::GetStartSelectableItem() {
    const Selectable menuButton = m_useBattleButtonAsStart ? GetMenuButton() : nullptr; // despite the setting's name
    return menuButton ? menuButton : m_startItem;
}

Selectable DrakarPanelGamepad::GetStartSelectableItem() {
    // Unlike the base class, this also rejects a start item that exists but can't be selected at
    // the moment. The result is still null if there is no menu button.
    const Selectable start = GamepadPanelBehaviour::GetStartSelectableItem();
    return start && start->IsAvailableForSelect() ? start : GetMenuButton();
}

}
