#include "screens/shared/VillagePanel.h"

#include "base/Describe.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

DESCRIBE(VillagePanel, Base<ZRPanel>, m_isCameraActive)
DESCRIBE(ZROverlayPanel, Base<VillagePanel>)

void VillagePanel::AddBehaviour(UIBehaviourBase& behaviour) {
    const bool isNew = !IsBehaviourRegistred(behaviour);
    ZRPanel::AddBehaviour(behaviour);
    if (isNew && dynamic_cast<IAnimatedObject*>(&behaviour)) m_animatedObjects.Add(behaviour);
}

void VillagePanel::RemoveBehaviour(UIBehaviourBase& behaviour) {
    RemoveAnimated(behaviour);
    ZRPanel::RemoveBehaviour(behaviour);
}

void VillagePanel::RemoveBehaviourImmediate(UIBehaviourBase& behaviour) {
    RemoveAnimated(behaviour);
    ZRPanel::RemoveBehaviourImmediate(behaviour);
}

void VillagePanel::RemoveAnimated(const UIBehaviourBase& behaviour) {
    m_animatedObjects.RemoveAll([&](const auto& object) { return !object || object.Get() == &behaviour; });
}

void VillagePanel::ShowFinish() {
    ZRPanel::ShowFinish();
    m_isAnimShow = true;
}

void VillagePanel::ShowAllAnimatedObjects() {
    m_isAnimShow = true;
    for (const auto& object : BXList(m_animatedObjects))
        if (object) dynamic_cast<IAnimatedObject&>(*object).PlayShow();
}

void VillagePanel::HideAllAnimatedObjects() {
    m_isAnimShow = false;
    for (const auto& object : BXList(m_animatedObjects))
        if (object) dynamic_cast<IAnimatedObject&>(*object).PlayHide();
}

bool VillagePanel::IsAnimationInProgress() const {
    return m_animatedObjects.Exists([](const auto& object) { return object && object->InProggres(); });
}

// ---- Overlays

void ZROverlayPanel::Prepare(engine::Handle<engine::Camera>) {
    VillagePanel::Prepare(ZR_Client::UI::UIMessageBoard::Camera);
}

void ZROverlayPanel::Show() {
    SetCameraNeeded(true);
    VillagePanel::Show();
}

void ZROverlayPanel::HideFinish() {
    VillagePanel::HideFinish();
    SetCameraNeeded(false);
}

void ZROverlayPanel::ForceState(bool isShown) {
    VillagePanel::ForceState(isShown);
    SetCameraNeeded(isShown);
}

/// The panel may be destroyed before it is hidden.
void ZROverlayPanel::CleanUp() {
    VillagePanel::CleanUp();
    SetCameraNeeded(false);
}

void ZROverlayPanel::SetCameraNeeded(bool isNeeded) {
    if (std::exchange(m_needsCamera, isNeeded) == isNeeded) return;
    auto& screens = UIManager::Instance();
    isNeeded ? screens.EnableMessageBoardCamera() : screens.DisableMessageBoardCamera();
}
