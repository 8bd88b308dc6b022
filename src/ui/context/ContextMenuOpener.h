#pragma once

#include "ui/context/ContextMenu.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::ContextMenu {

ENUM(HorisintalAnchorSide, int32_t, Left, Middle, Right)
ENUM(VerticalAnchorSide, int32_t, Bottom, Middle, Top, Auto)

/// Opens a menu beside its widget, made from a template. There is one menu at a time in the whole game; it closes when
/// the player touches anything else, and with its screen.
class ContextMenuOpenerBase : public UIBehaviourBase {
public:
    ActionNative<> EventShow, EventHide;

    void OnInit() override;
    void OnDeInit() override;

    void Show();
    void Hide();
    bool IsMenuOpened() const noexcept { return bool(m_currentContextMenu); }
    const engine::Handle<ContextMenuBase>& CurrentContextMenu() const noexcept { return m_currentContextMenu; }
    bool CanCreateMenu() const noexcept { return m_holder && !s_openMenu; }
    /// False while another one is open.
    virtual bool CreateContextMenu() {
        return Create([this](ContextMenuBase& menu) { menu.SetOpener(*this); });
    }
    /// The menu is gone by the time the option does its work.
    void OnButtonClick(const ContextButtonSettings& option);

    // What designers set.
    HorisintalAnchorSide HorisontalAnchor() const noexcept { return m_horisontalAnchorSide; }
    VerticalAnchorSide VerticalAnchor() const noexcept { return m_verticalAnchorSide; }
    float VerticalHeightThresholdToForceBottom() const noexcept { return m_verticalHeightThresholdToForceBottom; }
    float VerticalHeightThresholdToForceTop() const noexcept { return m_verticalHeightThresholdToForceTop; }
    const std::string& LayerName() const noexcept { return m_layerName; }
    const std::string& CameraName() const noexcept { return m_cameraName; }
    const std::string& SortingLayer() const noexcept { return m_sortingLayer; }
    int32_t OrderInLayer() const noexcept { return m_orderInLayer; }
    const engine::Handle<engine::SceneObject>& Holder() const noexcept { return m_holder; }
    RECORD(ContextMenuOpenerBase)

protected:
    /// The new menu is still empty. One that can't be filled doesn't stay.
    bool Create(const std::function<void(ContextMenuBase&)>& fill);

private:
    void OnHideStart() override { Hide(); }
    void OnClick() { IsMenuOpened() ? Hide() : Show(); }
    void OnAnyControlDown(const engine::Handle<BX::Core::Engine::UILegacy::Control>& control);

    std::string m_menuPath;                       // of its template
    engine::Handle<engine::SceneObject> m_holder; // the menu lies below it, and beside its place
    HorisintalAnchorSide m_horisontalAnchorSide = HorisintalAnchorSide::Left;
    VerticalAnchorSide m_verticalAnchorSide = VerticalAnchorSide::Middle;
    // Auto: above the first share of the screen the menu hangs down, below the second it stands up.
    float m_verticalHeightThresholdToForceBottom = 0.6f, m_verticalHeightThresholdToForceTop = 0.4f;
    std::string m_layerName = "UI"; // which the cameras of screens see
    std::string m_cameraName;       // of the UIManager's
    std::string m_sortingLayer = "Default";
    int32_t m_orderInLayer = 0;
    bool m_useControlForShow = true;    // a click on the widget opens and closes it
    bool m_useAnyControlForHide = true; // a press on any other closes it

    engine::Handle<ContextMenuBase> m_currentContextMenu;
    [[clang::no_destroy]] static inline engine::Handle<ContextMenuBase> s_openMenu; // whoever has opened it
};

/// Opens a list of options, which its screen provides.
class ContextMenuOpener final : public ContextMenuOpenerBase {
public:
    using Options = BXList<ContextButtonSettings>;
    std::function<Options()> Provider; ///< asked each time

    void SetButtonSettingsesProvider(std::function<Options()> provider) { Provider = std::move(provider); }
    bool CreateContextMenu() override;
    /// Opens the menu with these in place of the provider's.
    bool CreateContextMenu(const Options& options);

    const std::string& ButtonPath() const noexcept { return m_buttonPath; }
    const std::string& SeparatorPath() const noexcept { return m_separatorPath; }
    RECORD(ContextMenuOpener)

private:
    std::string m_buttonPath;    // of the template of a button
    std::string m_separatorPath; // of what comes after each; may be empty
};

}

using ZR_Client::UI::ContextMenu::ContextMenuOpener;
