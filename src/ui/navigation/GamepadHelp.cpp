/*
 * Shows hints for the gamepad's buttons that match the selected widget. The bar creates a hidden
 * copy of each hint template once and afterwards only switches these copies on and off by name.
 * When a widget becomes selected, its settings merge their own items with those of active settings
 * below them and pass the list to the bar through UIManager. Whether the bar as a whole is visible
 * is decided separately, from the input device and a counter.
 */
#include "ui/navigation/GamepadHelp.h"

#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GamepadHelpPrimitive, Base<engine::Component>, m_priority)
DESCRIBE(GamepadHelpSetting, m_item)
DESCRIBE(GamepadHelp, Base<UIBehaviour>, m_canvas, m_parent)
DESCRIBE(GamepadHelpSettings, Base<engine::Component>, m_selectableItem, m_items)
DESCRIBE(UIControlHelpIconsBehaviour, Base<UIBehaviourBase>, m_spriteGamepad, m_spriteKeyboard)

// ---- The bar

void GamepadHelp::OnInit() {
    if (CursorController::Inited())
        m_subscriptions.Add(CursorController::Instance().EventLastInputChanged,
                            Method<&GamepadHelp::OnLastInputChanged>(this));
    UpdateEnabled();
    auto hints = engine::Resources::LoadAll<GamepadHelpPrimitive>(s_helpPrimitivesPath);
    // Copies are created in sorted order, so priorities 20, 0 and 10 become children in the order
    // 0, 10, 20. Hints of equal priority have no fixed order.
    std::ranges::sort(hints, {}, [](const auto& hint) { return hint->Priority(); });
    for (const auto& hint : hints) {
        GamepadHelpPrimitive& copy = engine::Instantiate(*hint, {.Parent = m_parent});
        copy.GetObject().SetActive(false);
        // The key is the template's name, not the copy's, because settings refer to templates.
        m_allHelpObjects.Add(hint->Name(), copy);
    }
}

void GamepadHelp::OnDeInit() {
    for (const auto& [name, hint] : std::exchange(m_allHelpObjects, {}))
        if (hint) engine::Destroy(hint->GetObject());
}

void GamepadHelp::ShowHelp(const BXList<GamepadHelpSetting>& settings) {
    // Every hint is set, so those of the previous widget disappear. Names without a template are
    // ignored, and the order of the settings has no influence.
    for (const auto& [name, hint] : m_allHelpObjects)
        hint->GetObject().SetActive(
            settings.Exists([&name = name](const GamepadHelpSetting& setting) { return setting.Item() == name; }));
}

void GamepadHelp::CountDisabled(int32_t change) {
    m_disableCounter += change;
    UpdateEnabled();
}

void GamepadHelp::UpdateEnabled() {
    m_canvas->SetActive(m_disableCounter == 0 && CursorController::Inited() &&
                        CursorController::Instance().IsGamepadPresent());
}

// ---- Hints

/// Null if there is no bar.
static engine::Handle<GamepadHelp> HelpBar() {
    return UIManager::Inited() ? UIManager::Instance().GamepadHelp() : nullptr;
}

// The list is built once, so settings created below this object later aren't included. Inactive
// ones are, because enabling them must refresh the hints.
void GamepadHelpSettings::OnCreated() {
    // This includes the object's own settings.
    m_innerSettings = GetObject().GetAllInChildren<GamepadHelpSettings>(engine::Inactive::Included);
    for (const auto& inner : m_innerSettings) {
        m_subscriptions.Add(inner->EventSettingsEnabled, Method<&GamepadHelpSettings::OnInnerChanged>(this));
        m_subscriptions.Add(inner->EventSettingsDisabled, Method<&GamepadHelpSettings::OnInnerChanged>(this));
    }
    if (m_selectableItem)
        m_subscriptions.Add(m_selectableItem->EventSelectionStateChanged,
                            Method<&GamepadHelpSettings::OnSelectionStateChanged>(this));
}

void GamepadHelpSettings::OnSelectionStateChanged(const Selectable&, SelectionState state) {
    // Stored for every change, since OnInnerChanged relies on it. The old widget must become idle
    // before the next one is selected, or its HideHelp would clear the new hints.
    const SelectionState previousState = std::exchange(m_lastState, state);
    if (previousState == SelectionState::Idle && state == SelectionState::Selected)
        RegisterSettings();
    else if (previousState == SelectionState::Selected && state == SelectionState::Idle)
        if (const auto help = HelpBar()) help->HideHelp();
}

void GamepadHelpSettings::OnInnerChanged(GamepadHelpSettings&) {
    if (m_lastState == SelectionState::Selected) RegisterSettings();
}

void GamepadHelpSettings::RegisterSettings() {
    BXList<GamepadHelpSetting> items;
    // An entry is null if its object has been destroyed since OnCreated.
    for (const auto& inner : m_innerSettings)
        if (inner && inner->GetObject().IsActiveInHierarchy()) items.AddRange(inner->Items());
    if (const auto help = HelpBar()) help->ShowHelp(items);
}

// ---- UIControlHelpIconsBehaviour

void UIControlHelpIconsBehaviour::OnInit() {
    m_subscriptions.Add(CursorController::Instance().EventLastInputChanged,
                        Method<&UIControlHelpIconsBehaviour::OnLastInputChanged>(this));
    // The event only reports later changes, so the current device is applied here.
    OnLastInputChanged(CursorController::Instance().LastInputType());
}

void UIControlHelpIconsBehaviour::OnLastInputChanged(CursorController::InputType type) {
    if (m_spriteGamepad) m_spriteGamepad->SetActive(type == CursorController::InputType::Gamepad);
    if (m_spriteKeyboard) m_spriteKeyboard->SetActive(type == CursorController::InputType::MouseKeyboard);
}

}
