/*
 * Turns tutorial arrows to the camera of the place they are in, decides whether a widget is
 * visible enough to point at, and adds a clicker for objects in a battle to the control input. The
 * arrow classes differ only in the camera they supply; UpdateCamera does the turning.
 */
#include "tutorial/steps/Arrows.h"

#include "arena/bridge/IBattleView.h"
#include "base/Describe.h"
#include "engine/ui/CanvasGroup.h"
#include "tutorial/steps/Tutorial3dClikerBehaviour.h"
#include "ui/manager/UIManager.h"

DESCRIBE(TutorialArrow, Base<engine::Component>)
DESCRIBE(Tutorial3dClikerBehaviour, Base<engine::Component>, m_clickerDesc)

bool CanPointAt(const engine::SceneObject& widget) {
    // Checks each group on its own, from the widget up to the root, and doesn't multiply the
    // opacities. One group at 0.4 rules the widget out, but two nested groups at 0.6 pass,
    // although together they give 0.36.
    for (auto object = engine::Handle(widget); object; object = object->Parent())
        if (const auto group = object->Get<engine::CanvasGroup>(); group && group->Opacity < 0.5f) return false;
    return widget.IsActiveInHierarchy();
}

void TutorialArrow::UpdateCamera() {
    // Uses the camera's direction, not its position, so arrows at the edge of the view aren't
    // tilted. Without a camera, the arrow keeps its direction.
    if (const auto camera = GetMainCamera()) GetObject().LookAlong(-camera->GetObject().Forward());
}

/// An arrow on a screen.
class UITutorialArrow final : public TutorialArrow {
    engine::Handle<engine::Camera> GetMainCamera() const override { return UIManager::Instance().UICamera(); }
    RECORD(UITutorialArrow)
};
DESCRIBE(UITutorialArrow, Base<TutorialArrow>)

/// An arrow in the village or on one of its screens.
class VillageTutorialArrow final : public TutorialArrow {
    engine::Handle<engine::Camera> GetMainCamera() const override {
        return m_useUICamera ? UIManager::Instance().UICamera()
                             : CallIfRegistered(&ZR_Client::UI::IVillageCamera::GetMainCamera);
    }
    RECORD(VillageTutorialArrow)

private:
    bool m_useUICamera = false;
};
DESCRIBE(VillageTutorialArrow, Base<TutorialArrow>, m_useUICamera)

// ---- Clicks on objects in a battle

void Tutorial3dClikerBehaviour::Init() {
    // The battle camera is looked up once, here, so the battle view should be registered before
    // Init.
    m_clicker = base::Make<BX::Core::Engine::UILegacy::Raycast3DClicker>(m_clickerDesc,
                                                                         CallIfRegistered(&IBattleView::MainCamera));
    UIManager::Instance().ControlInput().AddClicker(m_clicker);
}

void Tutorial3dClikerBehaviour::DeInit() {
    // Emptying m_clicker makes a repeated DeInit, or one without Init, harmless.
    if (const auto clicker = std::exchange(m_clicker, nullptr))
        UIManager::Instance().ControlInput().RemoveClicker(clicker);
}
