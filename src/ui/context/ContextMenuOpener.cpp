#include "ui/context/ContextMenuOpener.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/FirstError.h"

namespace ZR_Client::UI::ContextMenu {

DESCRIBE(ContextMenuOpenerBase, Base<UIBehaviourBase>, m_menuPath, m_holder, m_horisontalAnchorSide,
         m_verticalAnchorSide, m_verticalHeightThresholdToForceBottom, m_verticalHeightThresholdToForceTop, m_layerName,
         m_cameraName, m_sortingLayer, m_orderInLayer, m_useControlForShow, m_useAnyControlForHide)
DESCRIBE(ContextMenuOpener, Base<ContextMenuOpenerBase>, m_buttonPath, m_separatorPath)

void ContextMenuOpenerBase::OnInit() {
    if (m_useControlForShow && Control())
        m_subscriptions.Add(Control()->EventClick, Method<&ContextMenuOpenerBase::OnClick>(this));
    if (m_useAnyControlForHide)
        m_subscriptions.Add(UIManager::Instance().ControlInput().EventControlDown,
                            Method<&ContextMenuOpenerBase::OnAnyControlDown>(this));
    // Some menus would cover the board.
    if (const auto boards = BX::Core::SingletonManual<IMessageBoardEvents>::Instance())
        m_subscriptions.Add(boards->EventShowMessage, Method<&ContextMenuOpenerBase::Hide>(this));
    SubscribeToPanel();
}

void ContextMenuOpenerBase::OnDeInit() { Hide(); }

void ContextMenuOpenerBase::Show() {
    if (CreateContextMenu()) EventShow.SafeInvoke();
}

void ContextMenuOpenerBase::Hide() {
    const auto menu = std::exchange(m_currentContextMenu, nullptr);
    if (!menu) return;
    s_openMenu = nullptr;
    FirstError errors;
    errors.Try([&] { menu->OnClosed(); });
    errors.Try([&] { EventHide.SafeInvoke(); });
    if (menu) engine::Destroy(menu->GetObject()); // unless a callback has already destroyed it
    errors.Throw();
}

bool ContextMenuOpenerBase::Create(const std::function<void(ContextMenuBase&)>& fill) {
    if (!CanCreateMenu()) return false;
    m_currentContextMenu = s_openMenu = AssetProvider::Instance().LoadSceneObject<ContextMenuBase>(
        m_menuPath, LoadingParams::Default, {.Parent = m_holder, .WorldPositionStays = false});
    FirstError errors;
    const bool isFilled = errors.Try([&] {
        fill(*m_currentContextMenu);
        m_currentContextMenu->OnOpened();
    });
    if (!isFilled) errors.Try([this] { Hide(); });
    errors.Throw();
    return true;
}

void ContextMenuOpenerBase::OnAnyControlDown(const engine::Handle<BX::Core::Engine::UILegacy::Control>& control) {
    if (!IsMenuOpened() || (control && control == m_currentContextMenu->Control())) return;
    Hide();
    if (control && control == Control()) control->Release(); // otherwise, the click would open the menu again
}

void ContextMenuOpenerBase::OnButtonClick(const ContextButtonSettings& option) {
    const Handler<> callback = option.Callback;
    Hide();
    callback.SafeInvoke();
}

// ---- ContextMenuOpener

bool ContextMenuOpener::CreateContextMenu() {
    BX::Core::BooleanGuard::ShouldBeTrue(bool(Provider), "Provider");
    return CreateContextMenu(Provider());
}

bool ContextMenuOpener::CreateContextMenu(const Options& options) {
    return Create([&](ContextMenuBase& menu) { dynamic_cast<ContextMenu&>(menu).Init(*this, options); });
}

}
