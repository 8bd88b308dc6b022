#pragma once

#include "core/collections/BXDictionary.h"
#include "ui/devices/CursorController.h"
#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A hint in the bar: a button of the gamepad, and what it does. Each is a template of its own.
class GamepadHelpPrimitive final : public engine::Component {
public:
    int32_t Priority() const noexcept { return m_priority; }
    RECORD(GamepadHelpPrimitive)

private:
    int32_t m_priority = 0; // the lowest stands first
};

/// A hint by the name of its template.
struct GamepadHelpSetting {
    const std::string& Item() const noexcept { return m_item; }
    void SetItem(std::string item) { m_item = std::move(item); }
    RECORD(GamepadHelpSetting)

private:
    std::string m_item;
};

/// The bar that tells what the buttons of the gamepad do with the chosen widget.
class GamepadHelp final : public UIBehaviour {
public:
    static constexpr const char* s_helpPrimitivesPath = "templates/ui/gamepad_help";

    void OnInit() override;
    void OnDeInit() override;
    /// These hints and no others.
    void ShowHelp(const BXList<GamepadHelpSetting>& settings);
    void HideHelp() { ShowHelp({}); }
    // They count: the bar is back when each has enabled it who had disabled it.
    void DisableHelp() { CountDisabled(1); }
    void EnableHelp() { CountDisabled(-1); }
    RECORD(GamepadHelp)

private:
    void UpdateEnabled();
    void OnLastInputChanged(CursorController::InputType) { UpdateEnabled(); }
    void CountDisabled(int32_t change);

    engine::Handle<engine::SceneObject> m_canvas; // the whole bar
    engine::Handle<engine::SceneObject> m_parent; // of the hints
    BXDictionary<std::string, engine::Handle<GamepadHelpPrimitive>> m_allHelpObjects;
    int32_t m_disableCounter = 0;
};

/// What the bar tells while a widget is chosen. Parts of it may have more, which count as long as they are switched on.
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

    Selectable m_selectableItem; // none: some other settings are above it
    BXList<GamepadHelpSetting> m_items;

    SelectionState m_lastState = SelectionState::Idle;
    BXList<engine::Handle<GamepadHelpSettings>> m_innerSettings; // itself, and all below
    Subscriptions m_subscriptions;
};

/// Shows the button that the player has in his hands: that of a gamepad, or a key.
class UIControlHelpIconsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIControlHelpIconsBehaviour)

private:
    void OnLastInputChanged(CursorController::InputType type);

    engine::Handle<engine::SceneObject> m_spriteGamepad, m_spriteKeyboard; // none: it isn't shown
};

}

using ZR_Client::UI::Common::GamepadHelp;
