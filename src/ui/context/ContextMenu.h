#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangle.h"
#include "ui/context/ContextButton.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::ContextMenu {

class ContextMenuOpener;
class ContextMenuOpenerBase;

/// The root of a context menu. Gamepads use the menu like a screen, so it also has a Panel, which is shown and hidden
/// with it.
class ContextMenuBase : public engine::Component {
public:
    /// Takes the camera, layer and sorting order from the opener. Call this when the menu is complete.
    void SetOpener(ContextMenuOpenerBase& opener);
    void OnOpened();
    void OnClosed();
    void OnButtonClick(const ContextButtonSettings& option) const;
    /// Called by controls in the template.
    void Close() const;
    /// Pressing this control doesn't close the menu.
    const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const noexcept { return m_control; }
    RECORD(ContextMenuBase)

protected:
    engine::Handle<engine::Canvas> m_canvas;

private:
    void OnFrame() override;

    engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
    bool m_setCameraToCanvas = true;
    engine::Handle<ContextMenuOpenerBase> _opener;
    engine::Handle<Panel> m_panel; // set while the menu is open, if gamepads can use it
};

/// Gives the menu the gamepad input, and selects its first option.
class ContextMenuGamepad final : public Common::GamepadPanelBehaviour {
public:
    Selectable GetStartSelectableItem() override { return GetObject().GetInChildren<ISelectableItem>(); }
    PanelRank Rank() const override {
        const auto board = GetObject().GetInParents<Common::MessageBoardGamepad>(engine::Inactive::Included);
        return board ? PanelRank::BoardMenu : PanelRank::Screen;
    }
    RECORD(ContextMenuGamepad)
};

/// A menu with options. It is moved if part of it would be off the screen.
class ContextMenu : public ContextMenuBase {
public:
    void Init(ContextMenuOpener& opener, const BXList<ContextButtonSettings>& options);
    RECORD(ContextMenu)

private:
    void Add(engine::SceneObject& part) const;
    void PositionAt(const ContextMenuOpenerBase& opener) const;
    void KeepOnScreen() const;

    engine::Handle<engine::Rectangle> m_buttonsHolder;
    bool m_dontChangeHolderPosition = false;
};

}
