#pragma once

#include "core/collections/BXDictionary.h"
#include "ui/devices/CursorController.h"
#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A hint in the GamepadHelp bar: a button of the gamepad and its action. Each hint has its own template.
class GamepadHelpPrimitive final : public engine::Component {
public:
    int32_t Priority() const noexcept { return m_priority; }
    RECORD(GamepadHelpPrimitive)

private:
    int32_t m_priority = 0; // the hint with the lowest value comes first
};

/// Refers to a hint by the name of its template.
struct GamepadHelpSetting {
    const std::string& Item() const noexcept { return m_item; }
    void SetItem(std::string item) { m_item = std::move(item); }
    RECORD(GamepadHelpSetting)

private:
    std::string m_item;
};

/// The bar that explains what the buttons of the gamepad do for the selected widget. Only shown while the player uses
/// the gamepad.
class GamepadHelp final : public UIBehaviour {
public:
    static constexpr const char* s_helpPrimitivesPath = "templates/ui/gamepad_help";

    void OnInit() override;
    void OnDeInit() override;
    /// Replaces the current hints.
    void ShowHelp(const BXList<GamepadHelpSetting>& settings);
    void HideHelp() { ShowHelp({}); }
    // Calls are counted: the bar stays hidden until EnableHelp has been called as often as DisableHelp.
    void DisableHelp() { CountDisabled(1); }
    void EnableHelp() { CountDisabled(-1); }
    RECORD(GamepadHelp)

private:
    void UpdateEnabled();
    void OnLastInputChanged(CursorController::InputType) { UpdateEnabled(); }
    void CountDisabled(int32_t change);

    engine::Handle<engine::SceneObject> m_canvas; // the whole bar
    engine::Handle<engine::SceneObject> m_parent; // the parent of the hints
    BXDictionary<std::string, engine::Handle<GamepadHelpPrimitive>> m_allHelpObjects;
    int32_t m_disableCounter = 0;
};

/// The hints that are shown while a widget is selected. They include the hints of all active GamepadHelpSettings below
/// this object.
class GamepadHelpSettings final : public engine::Component {
public:
    ActionNative<GamepadHelpSettings&> EventSettingsEnabled, EventSettingsDisabled;

    const Selectable& SelectableItem() const noexcept { return m_selectableItem; }
    const BXList<GamepadHelpSetting>& Items() const noexcept { return m_items; }
    RECORD(GamepadHelpSettings)

private:
    void OnCreated() override;
    void OnEnabled() override { EventSettingsEnabled.SafeInvoke(*this); }
    void OnDisabled() override { EventSettingsDisabled.SafeInvoke(*this); }
    void OnSelectionStateChanged(const Selectable& item, SelectionState state);
    void OnInnerChanged(GamepadHelpSettings& inner);
    void RegisterSettings();

    Selectable m_selectableItem; // the widget; null: only the settings of a parent show these hints
    BXList<GamepadHelpSetting> m_items;

    SelectionState m_lastState = SelectionState::Idle;
    BXList<engine::Handle<GamepadHelpSettings>> m_innerSettings; // these settings and all below them
    Subscriptions m_subscriptions;
};

/// Shows the button of the device that the player is using: a gamepad or the keyboard.
class UIControlHelpIconsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIControlHelpIconsBehaviour)

private:
    void OnLastInputChanged(CursorController::InputType type);

    engine::Handle<engine::SceneObject> m_spriteGamepad, m_spriteKeyboard; // null: nothing is shown for this device
};

}

using ZR_Client::UI::Common::GamepadHelp;
