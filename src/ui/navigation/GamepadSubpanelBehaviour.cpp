/*
 * Gives a region of a screen its own selection, nested behind one frame item. OnFrameState turns
 * the frame's state changes into EventShow and EventHide and sets the flag that Tick reads. While
 * the flag is set, Tick selects a start item when the joystick processor has no available current
 * item. MoveSelection moves on from that processor's item, so it works only between OnInit and
 * OnDeInit, while m_processors exists.
 */
#include "ui/navigation/GamepadSubpanelBehaviour.h"

#include "base/Describe.h"
#include "ui/navigation/GamepadWidgets.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GamepadSubpanelBehaviour, Base<GamepadBase>, m_selectable, m_scrollList, m_selection, m_startItem,
         m_startItems)
DESCRIBE(GamepadBattleCharacterSelectedSubpanel, Base<GamepadSubpanelBehaviour>)

static bool CanBeChosen(const Selectable& item) { return item && item->IsAvailableForSelect(); }

void GamepadSubpanelBehaviour::OnInit() {
    // RegisterOwner and DeregisterOwner use m_processors without a null check, so the pair is
    // created before the base class initialises and destroyed after it has deinitialised.
    m_processors = std::make_unique<ProcessorPair>(JoystickInputController::Instance());
    GamepadBase::OnInit();
    m_subscriptions.Add(m_selectable->EventSelectionStateChanged,
                        Method<&GamepadSubpanelBehaviour::OnFrameState>(this));
    if (m_selection) m_selection->SetActive(false);
}

void GamepadSubpanelBehaviour::OnDeInit() {
    GamepadBase::OnDeInit();
    m_processors.reset();
    m_isFrameSelected = false;
}

engine::Handle<GamepadSubpanelBehaviour> GamepadSubpanelBehaviour::FindByFrame(const Selectable& frame) {
    const auto* const widget = dynamic_cast<const SelectableItem*>(frame.Get());
    if (!widget || !widget->Panel()) return {};
    for (const auto& other : widget->Panel()->Components())
        if (const auto part = engine::As<GamepadSubpanelBehaviour>(other); part && part->m_selectable.Get() == widget)
            return part;
    return {};
}

bool GamepadSubpanelBehaviour::MoveSelection(Vector3i direction) {
    const Selectable current = m_processors->Joystick->CurrentItem();
    if (!current) return false;
    // A nested part gets the direction first; this part moves its own selection only when that one
    // returns false.
    if (const auto part = FindByFrame(current); part && part->MoveSelection(direction)) return true;
    if (SliderAdapter::UsesDirection(current, direction)) return true;
    const Selectable next = SimpleDirectionSelector().GetNext(current, SelectableItems(), direction);
    if (next == current) return false;
    SelectItem(next);
    return true;
}

/// While the frame around this part of the screen is selected, an item inside must be selected, too. Items can appear
/// later, and disappear again.
void GamepadSubpanelBehaviour::Tick() {
    GamepadBase::Tick();
    if (!m_isFrameSelected || HasLostSelection() || CanBeChosen(m_processors->Joystick->CurrentItem())) return;
    if (const Selectable start = GetStartSelectableItem(); CanBeChosen(start)) SelectItem(start);
}

// Tries the preferred items, then m_startItem, then an entry of the list, then any available item.
// If all fail, the result is m_startItem, which can be null or unavailable, so Tick checks it
// again.
Selectable GamepadSubpanelBehaviour::GetStartSelectableItem() {
    if (const auto* preferred = m_startItems.Find(CanBeChosen)) m_startItem = *preferred;
    if (CanBeChosen(m_startItem)) return m_startItem;
    const Selectable* found = SelectableItems().Find([this](const Selectable& item) { return IsEntry(item); });
    if (!found) found = SelectableItems().Find(CanBeChosen);
    return found ? *found : Selectable(m_startItem);
}

bool GamepadSubpanelBehaviour::IsEntry(const Selectable& item) const {
    const auto* const widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
    const auto entry = widget ? widget->GetObject().GetInParents<UIScrollListItem>() : nullptr;
    return entry && CanBeChosen(item) && (!m_scrollList || entry->Owner().Get() == m_scrollList.Get());
}

// Every state except Idle counts as selected. The sequence Idle, Selected, Pressed, Idle therefore
// raises EventShow once and EventHide once.
void GamepadSubpanelBehaviour::OnFrameState(const Selectable&, SelectionState state) {
    const bool isSelected = state != SelectionState::Idle;
    if (std::exchange(m_isFrameSelected, isSelected) == isSelected) return;
    if (m_selection) m_selection->SetActive(isSelected);
    (isSelected ? EventShow : EventHide).SafeInvoke(*this);
}

}
