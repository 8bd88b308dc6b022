#pragma once

#include "ui/context/ContextMenu.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::ContextMenu {

ENUM(HorisintalAnchorSide, int32_t, Left, Middle, Right)
ENUM(VerticalAnchorSide, int32_t, Bottom, Middle, Top, Auto)

/// Opens a context menu next to its widget. Only one menu can be open at a time in the whole game. It closes when the
/// player presses anything else, and together with its screen.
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
    /// Returns false if another menu is open.
    virtual bool CreateContextMenu() {
        return Create([this](ContextMenuBase& menu) { menu.SetOpener(*this); });
    }
    /// Closes the menu first, and then runs the option's callback.
    void OnButtonClick(const ContextButtonSettings& option);

    // Settings from the template.
    HorisintalAnchorSide HorisintalAnchor() const noexcept { return m_horisontalAnchorSide; }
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
    /// `fill` gets the empty menu. If it throws, the menu is closed again.
    bool Create(const std::function<void(ContextMenuBase&)>& fill);

private:
    void OnHideStart() override { Hide(); }
    void OnClick() { IsMenuOpened() ? Hide() : Show(); }
    void OnAnyControlDown(const engine::Handle<BX::Core::Engine::UILegacy::Control>& control);

    std::string m_menuPath;                       // the path of the template
    engine::Handle<engine::SceneObject> m_holder; // the parent of the menu, which also defines its position
    HorisintalAnchorSide m_horisontalAnchorSide = HorisintalAnchorSide::Left;
    VerticalAnchorSide m_verticalAnchorSide = VerticalAnchorSide::Middle;
    // Used in Auto mode; fractions of the screen's height.
    float m_verticalHeightThresholdToForceBottom = 0.6f; // above this height, the menu opens downwards
    float m_verticalHeightThresholdToForceTop = 0.4f;    // below this height, it opens upwards
    std::string m_layerName = "UI";                      // must be visible to the UI cameras
    std::string m_cameraName;                            // a camera of UIManager
    std::string m_sortingLayer = "Default";
    int32_t m_orderInLayer = 0;
    bool m_useControlForShow = true;    // a click on the widget opens the menu
    bool m_useAnyControlForHide = true; // any press outside the menu closes it

    engine::Handle<ContextMenuBase> m_currentContextMenu;
    [[clang::no_destroy]] static inline engine::Handle<ContextMenuBase> s_openMenu; // of any opener
};

/// Opens a list of options, which the screen provides.
class ContextMenuOpener final : public ContextMenuOpenerBase {
public:
    using Options = BXList<ContextButtonSettings>;
    std::function<Options()> Provider; ///< called whenever the menu opens

    void SetButtonSettingsesProvider(std::function<Options()> provider) { Provider = std::move(provider); }
    bool CreateContextMenu() override;
    /// Opens the menu with these options instead of those from the provider.
    bool CreateContextMenu(const Options& options);

    const std::string& ButtonPath() const noexcept { return m_buttonPath; }
    const std::string& SeparatorPath() const noexcept { return m_separatorPath; }
    RECORD(ContextMenuOpener)

private:
    std::string m_buttonPath;    // the path of the template for buttons
    std::string m_separatorPath; // the path of the template that is added after each button; optional
};

}

using ZR_Client::UI::ContextMenu::ContextMenuOpener;
