/*
 * Applies the triggers and the secondary stick to tabs, lists, a displayed character and sliders.
 * Triggers act once per OnTriggerMoved call, while the stick acts in Tick, so its effect adds up
 * frame by frame. GamepadTabContent follows its tab's toggle event and can hand the screen's
 * selection to its frame. SliderAdapter also passes its selection on to the canvas, and slider
 * changes to EventValueChanged.
 */
#include "ui/navigation/GamepadWidgets.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasEvents.h"
#include "engine/ui/Toggle.h"
#include "ui/screens/Subpanel.h"

namespace ZR_Client::UI::Common {

using engine::CanvasEvents;
using engine::Input;

DESCRIBE(GamepadTabGroup, Base<UITabGroupBehaviour>, m_isLeftTrigger)
DESCRIBE(GamepadToggleGroup, Base<UIToggleGroupBehaviour>, m_isLeftTrigger)
DESCRIBE(ToggleGroupTrigger, Base<InputableElement>, m_isLeftTrigger)
DESCRIBE(GamepadTabContent, Base<GamepadSubpanelBehaviour>, m_tab, m_tabGroup)
DESCRIBE(GamepadScrollList, Base<UIBehaviourBase>, m_scroll, m_sensitivity)
DESCRIBE(GamepadCharacterRotator, Base<InputableItem>, m_delta)
DESCRIBE(SliderAdapter, Base<SelectableBehaviour>, m_slider, m_gamepadSensitivity)

// ---- Tabs

void ToggleGroupTrigger::OnTriggerMoved(const std::string& triggerName, Vector3i direction) {
    if (triggerName != GamepadAxis::Triggers || direction.Z != (m_isLeftTrigger ? -1 : 1) || !IsCanReact()) return;
    // The checked tab stays in the list even if it isn't interactable, because the step starts
    // from its index.
    const auto tabs = GetObject().GetAllInChildren<engine::Toggle>().FindAll(
        [](const auto& tab) { return tab->IsChecked() || tab->IsInteractable(); });
    if (tabs.empty()) return;
    const auto* const current = tabs.Find([](const auto& tab) { return tab->IsChecked(); });
    // If A and C are interactable, B is not, and A is checked, the list is A, C: next is 1, so C
    // follows A. From C, 2 % 2 = 0 leads back to A. If none is checked, the first tab is taken.
    const int32_t next = current ? int32_t(current - tabs.data()) + 1 : 0;
    tabs[next % tabs.Count()]->SetChecked(true);
}

void GamepadTabContent::OnAppearStart() {
    GamepadSubpanelBehaviour::OnAppearStart();
    m_shownSubscriptions.Add(m_tab->EventToggle, Method<&GamepadTabContent::OnToggle>(this));
    m_isShown = m_tab->Toggled();
    m_selectable->SetIsActive(m_isShown);
}

/// The frame, m_selectable, can be selected only while it is active, and must be deselected before it is deactivated.
void GamepadTabContent::OnToggle(UIToggleBehaviour& tab) {
    const bool isOn = tab.Toggled();
    if (std::exchange(m_isShown, isOn) == isOn) return;
    if (isOn) m_selectable->SetIsActive(true);
    // IsToggledByTrigger is true only while SetNextTab runs, so it must be read inside the toggle
    // event and not later.
    if (m_tabGroup && m_tabGroup->IsToggledByTrigger()) SelectOnScreen(isOn ? Selectable(*m_selectable) : Selectable());
    if (!isOn) m_selectable->SetIsActive(false);
}

/// The selection belongs to the screen that contains this subpanel.
void GamepadTabContent::SelectOnScreen(const Selectable& item) const {
    const auto subpanel = engine::As<Subpanel>(Panel());
    if (!subpanel || !subpanel->Parent) return;
    for (const auto& widget : subpanel->Parent->Components())
        if (const auto screen = engine::As<GamepadPanelBehaviour>(widget)) return screen->SelectItem(item);
}

// ---- The secondary stick

void GamepadScrollList::Tick() {
    if (!IsCanReact()) return;
    const bool isVertical = m_scroll->ScrollAxes() == BX::Core::Engine::UILegacy::Axes::YAxis;
    const float distance = isVertical ? -Input::Current().Axis(GamepadAxis::SecondaryAxisY) // pushing up scrolls back
                                      : Input::Current().Axis(GamepadAxis::SecondaryAxisX);
    // An axis value of 0.5 and a sensitivity of 1 add 0.5 to the scroll value in each frame.
    if (distance != 0) m_scroll->SetValue(m_scroll->Value() + distance * m_sensitivity);
}

void GamepadCharacterRotator::OnInit() {
    const auto parent = GetObject().Parent();
    m_subpanel = parent ? parent->GetInParents<ICharacterRotate>(engine::Inactive::Included) : nullptr;
}

void GamepadCharacterRotator::OnJoystickMoved(const std::string& axisX, const std::string&, Vector3i direction) {
    // Tick keeps rotating with this value until a later call stores 0.
    if (axisX == GamepadAxis::SecondaryAxisX) m_direction = direction.X;
}

void GamepadCharacterRotator::Tick() {
    if (m_direction != 0 && m_subpanel) m_subpanel->RotateCharacter(m_delta * float(m_direction));
}

// ---- Sliders

void SliderAdapter::OnInit() {
    SelectableBehaviour::OnInit();
    SubscribeToPanel();
}

void SliderAdapter::OnAppearStart() {
    m_shownSubscriptions.Add(m_slider->EventChanged, Method<&SliderAdapter::OnValueChanged>(this));
}

// An interactable slider keeps left and right for its value; up and down still move the selection.
bool SliderAdapter::UsesDirection(const Selectable& item, Vector3i direction) {
    const auto* const slider = dynamic_cast<const SliderAdapter*>(item.Get());
    return slider && direction.X != 0 && slider->Slider()->IsInteractable();
}

void SliderAdapter::SetValue(float value) {
    m_slider->SetValue(value);
    ForceChangeValue();
}

void SliderAdapter::Tick() {
    if (!CursorController::Instance().IsGamepadPresent() || !IsCanMoveByGamepad()) return;
    const float distance = Input::Current().Axis(GamepadAxis::SecondaryAxisX);
    // Goes to the slider directly, since SliderAdapter::SetValue raises the event even without a
    // change. With the axis at 1 and the default sensitivity, moving from 0 to 1 takes 100 frames.
    if (distance != 0) m_slider->SetValue(Value() + distance * m_gamepadSensitivity);
}

// Pressed and Activated leave m_state as it is, but listeners are still notified, with the old
// state.
void SliderAdapter::SetSelectionState(SelectionState state) {
    CanvasEvents& events = CanvasEvents::Current();
    const auto control = Control();
    if (state == SelectionState::Selected) {
        m_state = state;
        if (control) control->HoverIn();
        if (control) control->FocusGain();
        events.Select(GetObject());
    } else if (state == SelectionState::Idle) {
        m_state = state;
        if (control) control->FocusLost();
        if (control) control->HoverOut();
        // Another object may already be the canvas's selection; clearing it unconditionally would
        // deselect that one.
        if (events.Selected() == engine::Handle(GetObject())) events.Select(nullptr);
    }
    EventSelectionStateChanged.SafeInvoke(*this, m_state);
}

}
