#include "ui/navigation/GamepadSubpanelBehaviour.h"

#include "base/Describe.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GamepadSubpanelBehaviour, Base<GamepadBase>, m_selectable, m_scrollList, m_selection, m_startItem,
         m_startItems)
DESCRIBE(GamepadBattleCharacterSelectedSubpanel, Base<GamepadSubpanelBehaviour>)

void GamepadSubpanelBehaviour::OnInit() {
    m_processors = std::make_unique<ProcessorPair>(JoystickInputController::Instance());
    GamepadBase::OnInit();
    m_subscriptions.Add(m_selectable->EventSelectionStateChanged,
                        Method<&GamepadSubpanelBehaviour::OnFrameState>(this));
    if (m_scrollList)
        m_subscriptions.Add(m_scrollList->EventItemAdded, Method<&GamepadSubpanelBehaviour::OnItemAdded>(this));
    if (m_selection) m_selection->SetActive(false);
}

void GamepadSubpanelBehaviour::OnDeInit() {
    GamepadBase::OnDeInit();
    m_processors.reset();
    m_isShown = m_isNeedSelectDynamicItem = false;
}

void GamepadSubpanelBehaviour::Tick() {
    if (std::exchange(m_isNeedSelectDynamicItem, false)) SelectItem(m_dynamicStartItem);
}

void GamepadSubpanelBehaviour::RemoveSelectable(const Selectable& item) {
    GamepadBase::RemoveSelectable(item);
    if (item == m_dynamicStartItem) m_dynamicStartItem = nullptr;
}

Selectable GamepadSubpanelBehaviour::GetStartSelectableItem() {
    const auto* available = m_startItems.Find([](const auto& item) { return item && item->IsAvailableForSelect(); });
    if (available) m_startItem = *available;
    return m_startItem ? m_startItem : m_dynamicStartItem;
}

void GamepadSubpanelBehaviour::OnFrameState(const Selectable&, SelectionState state) {
    const bool isEntered = state != SelectionState::Idle;
    if (std::exchange(m_isShown, isEntered) == isEntered) return;
    if (m_selection) m_selection->SetActive(isEntered);
    (isEntered ? EventShow : EventHide).SafeInvoke(*this);
    if (!isEntered) m_dynamicStartItem = nullptr;
}

/// The list may still be filling, so the choice waits for the next frame.
void GamepadSubpanelBehaviour::OnItemAdded(ZRScrollList&, UIScrollListItem& item) {
    if (m_dynamicStartItem) return;
    m_dynamicStartItem = item.GetObject().Get<ISelectableItem>();
    if (m_dynamicStartItem && m_isShown) m_isNeedSelectDynamicItem = true;
}

}
