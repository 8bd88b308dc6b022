#pragma once

#include "engine/ui/Slider.h"
#include "ui/lists/UIScrollableArea.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/navigation/InputableButton.h"
#include "ui/toggles/UITabBehaviour.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

// What triggers and the secondary stick do on a screen beside moving the selection.

namespace ZR_Client::UI::Common {

/// One of the triggers turns on the next toggle of the group, and after the last one the first.
template <class Group>
class SteppedByTrigger : public Group, public IInputableGamepadItem, public IInputableGamepadTriggerListener {
public:
    /// Only while the trigger does it.
    bool IsToggledByTrigger() const noexcept { return m_isToggledByTrigger; }
    void SetNextTab() {
        const int32_t count = this->Toggles().Count();
        if (count < 2) return;
        const int32_t next = (this->SelectedIndex() + 1) % count;
        if (const auto& control = this->Toggles()[next]->Control(); !control || IsTouchable(control->GetObject()))
            this->SetSelectedIndex(next);
    }
    void OnTriggerMoved(const std::string& triggerName, Vector3i direction) override {
        if (triggerName != GamepadAxis::Triggers || direction.Z != (m_isLeftTrigger ? -1 : 1)) return;
        if (!this->IsActiveAndEnabled()) return; // other pages of the same screen have their own tabs
        m_isToggledByTrigger = true;
        SetNextTab();
        m_isToggledByTrigger = false;
    }

protected:
    bool m_isLeftTrigger = false;

private:
    bool m_isToggledByTrigger = false;
};

class GamepadTabGroup final : public SteppedByTrigger<UITabGroupBehaviour> {
    RECORD(GamepadTabGroup)
};
class GamepadToggleGroup final : public SteppedByTrigger<UIToggleGroupBehaviour> {
    RECORD(GamepadToggleGroup)
};

/// The content of a tab. Its frame can be chosen while the tab is on; a trigger that turns it on also chooses it. No
/// template has one yet.
class GamepadTabContent final : public GamepadSubpanelBehaviour {
public:
    RECORD(GamepadTabContent)

protected:
    void OnAppearStart() override;

private:
    void OnToggle(UIToggleBehaviour& tab);
    void SelectOnScreen(const Selectable& item) const;

    engine::Handle<UITabBehaviour> m_tab;
    engine::Handle<GamepadTabGroup> m_tabGroup; // none: nothing is chosen by triggers
    bool m_shown = false;
};

/// The secondary stick scrolls the list.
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

/// The secondary stick turns the character that is shown around it.
class GamepadCharacterRotator final : public InputableItem, public IInputableGamepadJoystickListener {
public:
    void OnInit() override;
    void Tick() override;
    void OnJoystickMoved(const std::string& axisX, const std::string& axisY, Vector3i direction) override;
    RECORD(GamepadCharacterRotator)

private:
    float m_delta = 0.1f; // for each frame
    engine::Handle<ICharacterRotate> m_subpanel;
    int32_t m_direction = 0;
};

/// Makes a slider of a canvas one that gamepads choose. The secondary stick moves it then.
class SliderAdapter : public SelectableBehaviour {
public:
    ActionNative<float> EventValueChanged;

    void OnInit() override;
    void Tick() override;

    const engine::Handle<engine::Slider>& Slider() const noexcept { return m_slider; }
    float Value() const { return m_slider->Value(); }
    /// Tells of it also when nothing has changed.
    void SetValue(float value);
    void ForceChangeValue() { OnValueChanged(Value()); }

    /// It can't be pressed: it stays as it is.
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
    float m_gamepadSensitivity = 0.01f; // for each frame
    SelectionState m_state = SelectionState::Idle;
};

}

using ZR_Client::UI::Common::SliderAdapter;
