#pragma once

#include "engine/ui/Slider.h"
#include "ui/lists/UIScrollableArea.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/navigation/InputableButton.h"
#include "ui/toggles/UITabBehaviour.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

// Actions of the triggers and the secondary stick, besides moving the selection.

namespace ZR_Client::UI::Common {

/// One of the triggers selects the group's next toggle. Skips toggles that can't be pressed; the last toggle is
/// followed by the first.
template <class Group>
class TriggerSwitchedGroup : public Group, public IInputableGamepadItem, public IInputableGamepadTriggerListener {
public:
    /// True only while the trigger changes the toggle.
    bool IsToggledByTrigger() const noexcept { return m_isToggledByTrigger; }
    void SetNextTab() {
        const int32_t count = this->Toggles().Count();
        for (int32_t step = 1; step < count; ++step) {
            const int32_t next = (this->SelectedIndex() + step) % count;
            if (CanPress(*this->Toggles()[next])) return this->SetSelectedIndex(next);
        }
    }
    void OnTriggerMoved(const std::string& triggerName, Vector3i direction) override {
        if (triggerName != GamepadAxis::Triggers || direction.Z != (m_isLeftTrigger ? -1 : 1)) return;
        if (!this->IsActiveAndEnabled()) return; // other pages of the screen have their own tabs
        m_isToggledByTrigger = true;
        SetNextTab();
        m_isToggledByTrigger = false;
    }

protected:
    bool m_isLeftTrigger = false;

private:
    /// False for toggles that are hidden or locked, for example by the tutorial.
    static bool CanPress(const UIToggleBehaviour& toggle) {
        return toggle.GetObject().IsActive() && (!toggle.Control() || IsTouchable(toggle.Control()->GetObject()));
    }

    bool m_isToggledByTrigger = false;
};

class GamepadTabGroup final : public TriggerSwitchedGroup<UITabGroupBehaviour> {
    RECORD(GamepadTabGroup)
};
class GamepadToggleGroup final : public TriggerSwitchedGroup<UIToggleGroupBehaviour> {
    RECORD(GamepadToggleGroup)
};

/// Like TriggerSwitchedGroup, for the toggles of a canvas. It belongs on the object of their ToggleGroup.
class ToggleGroupTrigger final : public InputableElement, public IInputableGamepadTriggerListener {
public:
    void OnTriggerMoved(const std::string& triggerName, Vector3i direction) override;
    RECORD(ToggleGroupTrigger)

private:
    bool m_isLeftTrigger = false;
};

/// The content of a tab. Its frame (see GamepadSubpanelBehaviour) can be selected while the tab is on; if the tab was
/// turned on by a trigger, the frame is selected automatically. Not used by any template yet.
class GamepadTabContent final : public GamepadSubpanelBehaviour {
public:
    RECORD(GamepadTabContent)

protected:
    void OnAppearStart() override;

private:
    void OnToggle(UIToggleBehaviour& tab);
    void SelectOnScreen(const Selectable& item) const;

    engine::Handle<UITabBehaviour> m_tab;
    engine::Handle<GamepadTabGroup> m_tabGroup; // null: triggers don't change the selection
    bool m_isShown = false;
};

/// Scrolls the list with the secondary stick.
class GamepadScrollList final : public UIBehaviourBase,
                                public IInputableGamepadItem,
                                public IInputableGamepadReactionListener {
public:
    void Tick() override;
    void StartReaction(JoystickInputController&) override { m_isReact = true; }
    void StopReaction(JoystickInputController&) override { m_isReact = false; }
    RECORD(GamepadScrollList)

private:
    bool IsCanReact() const {
        return m_isReact && m_scroll->ContentLength() > m_scroll->VisibleAreaLength() &&
               (!m_scroll->Control() || IsTouchable(m_scroll->Control()->GetObject()));
    }

    engine::Handle<BX::Core::Engine::UILegacy::UIScrollableArea> m_scroll;
    float m_sensitivity = 1;
    bool m_isReact = false;
};

/// A part of a screen that shows a character.
struct ICharacterRotate {
    virtual ~ICharacterRotate() = default;
    virtual void RotateCharacter(float delta) = 0;
};

/// Rotates the displayed character with the secondary stick.
class GamepadCharacterRotator final : public InputableItem, public IInputableGamepadJoystickListener {
public:
    void OnInit() override;
    void Tick() override;
    void OnJoystickMoved(const std::string& axisX, const std::string& axisY, Vector3i direction) override;
    RECORD(GamepadCharacterRotator)

private:
    float m_delta = 0.1f; // per frame
    engine::Handle<ICharacterRotate> m_subpanel;
    int32_t m_direction = 0;
};

/// Makes a slider of a canvas selectable with gamepads. While it is selected, both sticks move it; engine::Slider
/// handles the primary one.
class SliderAdapter : public SelectableBehaviour {
public:
    ActionNative<float> EventValueChanged;

    void OnInit() override;
    void Tick() override;

    /// True if this movement of a stick changes the value of `item` instead of selecting another item.
    static bool UsesDirection(const Selectable& item, Vector3i direction);

    const engine::Handle<engine::Slider>& Slider() const noexcept { return m_slider; }
    float Value() const { return m_slider->Value(); }
    /// Raises the event even if the value hasn't changed.
    void SetValue(float value);
    void ForceChangeValue() { OnValueChanged(Value()); }

    /// Ignores presses, since a slider can't be pressed.
    void SetSelectionState(SelectionState state) override;
    RECORD(SliderAdapter)

protected:
    void OnAppearStart() override;
    virtual void OnValueChanged(float value) { EventValueChanged.SafeInvoke(value); }
    virtual bool IsCanMoveByGamepad() const {
        return m_state == SelectionState::Selected && m_slider->IsInteractable();
    }

private:
    engine::Handle<engine::Slider> m_slider;
    float m_gamepadSensitivity = 0.01f; // per frame
    SelectionState m_state = SelectionState::Idle;
};

}

using ZR_Client::UI::Common::SliderAdapter;
