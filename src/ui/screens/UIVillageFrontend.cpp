/*
 * Keeps the village scene in step with the panels. A request only records the building and the
 * scene change; ShowNextPanelAsync loads the building and applies the change just before the base
 * class shows the panel. Camera input is switched off when a switch starts and on again when it
 * ends. Separately, a counter pairs the requests to hide and show animated objects.
 */
#include "ui/screens/UIVillageFrontend.h"

#include "base/Describe.h"
#include "logging/AotLog.h"
#include "ui/manager/UIManager.h"

using namespace ZR_Client::UI;
using Aldermoor::Logging::AotLog;

DESCRIBE(UIVillageFrontend, Base<PanelContainer>, _navigation)

static const bool isRegistered = UIManager::UIVillageFrontend.RegisterClass<UIVillageFrontend>();

UIVillageFrontend* UIVillageFrontend::Current() { return UIManager::UIVillageFrontend.As<UIVillageFrontend>(); }

void UIVillageFrontend::DeInit() {
    if (_navigation) _navigation->CancelAll();
    ZRPanelContainer::DeInit();
}

// ---- Entering and leaving buildings

bool UIVillageFrontend::ShowBuildingPanel(PanelType type, VillageBuildingType building) {
    // m_building must not change during a switch, because ShowNextPanelAsync reads it both before
    // and after loading.
    if (IsNextPanelLoading()) {
        AotLog::Information("The building {0} is already opening! Try open {1}", m_building, building);
        return false;
    }
    m_building = building;
    m_nextSceneChange = SceneChange::EnterBuilding;
    FirstError errors;
    // Otherwise the next switch, whatever its panel, would enter this building.
    if (!errors.Try([&] { ShowPanel(type); })) m_nextSceneChange = SceneChange::None;
    errors.Throw();
    return true;
}

void UIVillageFrontend::BackToFirstPanel(OnShown callback) {
    const auto* panel = VillagePanel(); // may be null or outdated during a switch
    // Replaces a pending EnterBuilding too, so going back while a building is still loading leads
    // to the village.
    if (IsNextPanelLoading() || (panel && panel->IsBuildingPanel())) m_nextSceneChange = SceneChange::LeaveBuilding;
    ZRPanelContainer::BackToFirstPanel(std::move(callback));
}

void UIVillageFrontend::BackToPanel(int32_t count, OnShown callback) {
    // An empty stack means that there is nothing to return to, so the base class isn't asked to
    // switch.
    if (!IsNextPanelLoading() && PanelGettersStack().empty()) return callback.SafeInvoke(CurrentPanel());
    ZRPanelContainer::BackToPanel(count, std::move(callback));
}

engine::Routine<> UIVillageFrontend::ShowNextPanelAsync() {
    FirstError errors;
    const auto loading = m_nextSceneChange == SceneChange::EnterBuilding
                             ? CallIfRegistered(&IVillageBuildings::LoadVillageBuilding, m_building)
                             : nullptr;
    if (loading) co_await loading;
    // Looks at the requested change again, since it can have been replaced during the wait above.
    // A failure here doesn't keep the panel from being shown.
    errors.Try([&] { ChangeScene(); });
    co_await errors.TryAll(ZRPanelContainer::ShowNextPanelAsync());
    errors.Throw();
}

void UIVillageFrontend::ChangeScene() {
    // Resets the request before acting on it, so that it is applied at most once even if the call
    // fails.
    switch (std::exchange(m_nextSceneChange, SceneChange::None)) {
    case SceneChange::EnterBuilding: return CallIfRegistered(&IVillageBuildings::ShowVillageBuilding, m_building);
    case SceneChange::LeaveBuilding:
        return CallIfRegistered(&IVillageBuildings::HideActiveBuilding, /*switchToMainCamera*/ true);
    case SceneChange::None: return;
    }
}

void UIVillageFrontend::OnStartShowPanelAsync() {
    ZRPanelContainer::OnStartShowPanelAsync();
    SetCameraInput(false);
}

/// If the switch was aborted before it could leave a building, the next switch leaves it. Any other scene change that
/// wasn't made is dropped.
void UIVillageFrontend::OnFinishShowPanelAsync(bool isAborted) {
    if (!isAborted || m_nextSceneChange == SceneChange::EnterBuilding) m_nextSceneChange = SceneChange::None;
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    // The current panel may differ from the one whose input was disabled at the start, so the new
    // one decides whether the camera is enabled.
    SetCameraInput(true);
    EventPanelShown.SafeInvoke(CurrentPanel());
}

void UIVillageFrontend::SetCameraInput(bool isEnabled) {
    const auto* panel = VillagePanel();
    if (panel && panel->IsCameraActive()) CallIfRegistered(&IVillageCamera::SetInputEnabled, isEnabled);
}

// ---- Animated objects

void UIVillageFrontend::HideAllAnimatedObjects() {
    ++m_animatedObjectsHideCounter;
    auto* panel = VillagePanel();
    // The counter has to be positive: after one surplus ShowAllAnimatedObjects it is -1, and the
    // next hide only brings it to 0 and hides nothing.
    if (panel && m_animatedObjectsHideCounter > 0 && panel->IsAnimShow()) panel->HideAllAnimatedObjects();
}

/// Lowers the counter even if no panel is shown, as during a switch. Otherwise, the objects would stay hidden later.
void UIVillageFrontend::ShowAllAnimatedObjects() {
    --m_animatedObjectsHideCounter;
    auto* panel = VillagePanel();
    // After two hides, the first show lowers the counter from 2 to 1 and changes nothing; the
    // second reaches 0 and goes on.
    if (m_animatedObjectsHideCounter != 0 || !panel || !UIManager::VillageHeader) return;
    const auto* header =
        dynamic_cast<const IVillageHeaderPanel*>(UIManager::VillageHeader.Instance()->CurrentPanel().Get());
    if (!header || !header->IsChangingInProgress()) panel->ShowAllAnimatedObjects();
}
