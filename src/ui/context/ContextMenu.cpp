#include "ui/context/ContextMenu.h"

#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/manager/UIManager.h"
#include "ui/measures/RectUtils.h"
#include "ui/measures/Screen.h"

namespace ZR_Client::UI::ContextMenu {

using engine::Resources;

DESCRIBE(ContextMenuBase, Base<engine::Component>, m_control, m_canvas, m_setCameraToCanvas, OPERATION(Close))
DESCRIBE(ContextMenuGamepad, Base<Common::GamepadPanelBehaviour>)
DESCRIBE(ContextMenu, Base<ContextMenuBase>, m_buttonsHolder, m_dontChangeHolderPosition)

void ContextMenuBase::SetOpener(ContextMenuOpenerBase& opener) {
    _opener = opener;
    if (!opener.LayerName().empty()) GetObject().SetLayerWithChildren(engine::Layers::Number(opener.LayerName()));
    if (m_setCameraToCanvas && !opener.CameraName().empty())
        UIManager::Instance().SetCameraToCanvas(*m_canvas, opener.CameraName());
    m_canvas->SetSortingLayer(opener.SortingLayer());
    m_canvas->SortingOrder = opener.OrderInLayer();
    m_canvas->SortsItself = true;
    m_canvas->SetOn(true);
    engine::Canvas::UpdateAll();
}

void ContextMenuBase::OnOpened() {
    m_panel = GetObject().Get<Panel>();
    if (!m_panel) return;
    m_panel->Init(m_canvas->ViewCamera());
    m_panel->Show();
}

void ContextMenuBase::OnClosed() {
    const auto panel = std::exchange(m_panel, nullptr);
    if (!panel) return;
    panel->Hide();
    panel->DeInit();
}

void ContextMenuBase::OnFrame() {
    if (m_panel) m_panel->Tick();
}

void ContextMenuBase::OnButtonClick(const ContextButtonSettings& option) const { _opener->OnButtonClick(option); }
void ContextMenuBase::Close() const { _opener->Hide(); }

// ---- ContextMenu

void ContextMenu::Init(ContextMenuOpener& opener, const BXList<ContextButtonSettings>& options) {
    const auto button = Resources::Load<ContextButton>(opener.ButtonPath());
    const auto separator = Resources::Load<engine::SceneObject>(opener.SeparatorPath());
    for (const ContextButtonSettings& option : options) {
        ContextButton& added = engine::Instantiate(*button);
        Add(added.GetObject());
        added.Init(*this, option, &option == &options.Last());
        if (separator) Add(engine::Instantiate(*separator));
    }
    SetOpener(opener);
    PositionAt(opener);
    KeepOnScreen();
}

void ContextMenu::Add(engine::SceneObject& part) const {
    part.SetParent(m_buttonsHolder->GetObject(), engine::Keep::LocalTransform);
    part.SetLocalScale({1, 1, 1});
}

/// The menu opens towards the anchor's side, so its pivot is at the opposite edge.
static float HorizontalPivot(HorisintalAnchorSide side) {
    return side == HorisintalAnchorSide::Left ? 1 : side == HorisintalAnchorSide::Right ? 0 : 0.5f;
}

/// In Auto mode, the menu opens downwards near the top of the screen, and upwards near the bottom.
static float VerticalPivot(const ContextMenuOpenerBase& opener) {
    switch (opener.VerticalAnchor()) {
    case VerticalAnchorSide::Bottom: return 1;
    case VerticalAnchorSide::Top: return 0;
    case VerticalAnchorSide::Auto: break;
    default: return 0.5f;
    }
    const float height = UIManager::Instance().UICamera()->WorldToScreen(opener.Holder()->Position()).Y /
                         float(BX::Core::Engine::UILegacy::Screen::Height());
    return height > opener.VerticalHeightThresholdToForceBottom() ? 1
           : height < opener.VerticalHeightThresholdToForceTop()  ? 0
                                                                  : 0.5f;
}

void ContextMenu::PositionAt(const ContextMenuOpenerBase& opener) const {
    m_buttonsHolder->SetPivot({HorizontalPivot(opener.HorisintalAnchor()), VerticalPivot(opener)});
    if (m_dontChangeHolderPosition) return;
    engine::SceneObject& buttons = m_buttonsHolder->GetObject();
    buttons.SetPosition(opener.Holder()->Position());
    const Vector3f position = buttons.LocalPosition();
    buttons.SetLocalPosition({position.X, position.Y, 0});
}

void ContextMenu::KeepOnScreen() const { RectUtils::KeepOnCanvas(m_buttonsHolder); }

}
