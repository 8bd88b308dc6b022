/*
 * Keeps one exterior for each building it shows and at most one interior. Buildings arrive through
 * the collection handlers; finished upgrades, village levels, tutorial screens and task rewards
 * lead to RespawnBuilding, which swaps the old exterior for a new one. Entering a building
 * switches the camera, closes the previous interior, builds the new one and tells the listeners;
 * leaving goes through HideActiveBuilding. m_enteredBuilding and m_interior change together, and
 * m_exteriors serves both halves as the lookup. Init must come first, and DeInit undoes it in
 * reverse.
 */
#include "client/presentation/village/VillageBuildingsRenderer.h"

#include "app/assets/AssetProvider.h"
#include "app/singletons/EndSafely.h"
#include "client/presentation/camera/village/BuildingBackgroundController.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/VillageBuildingExtentions.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Guards.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/GreatHall.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using BX::Core::ReferenceTypeGuard;
using Models = VillageBuildingExtentions;

void VillageBuildingsRenderer::Init() {
    m_controller = base::Ref(&Village());
    engine::SceneObject& holder = engine::Scene::Create("buildings_holder");
    holder.Add<BX::Core::Engine::UILegacy::PanelDummy>(); // only a mark, which nothing reads
    m_holder = holder;
    // The holder has to exist by now, because CreateExteriorRenderer makes it the parent of each
    // exterior.
    m_controller->VillageBuildingsController->StartBuildingCollection(
        ViewMethod<&VillageBuildingsRenderer::OnBuildingRegistered>(this),
        ViewMethod<&VillageBuildingsRenderer::OnBuildingDeregistered>(this));
    m_subscriptions.Add(PlayerTutorial().EventTutorialScreenPlay,
                        Method<&VillageBuildingsRenderer::OnTutorialScreenPlayed>(this));
    m_subscriptions.Add(PlayerTasks().EventTaskRewardTaken,
                        [this](const Tasks::Task& task, const auto&) { OnTaskRewardTaken(task.ID()); });
    m_greatHallLevel = Models::GetGreatHallLevel(m_controller->Level());
    m_subscriptions.Add(m_controller->EventLevelChanged, Method<&VillageBuildingsRenderer::OnLevelChanged>(this));
    // Registered last and withdrawn first in DeInit, so that users of the two interfaces don't
    // meet a renderer that is half set up.
    m_registered.emplace(*this);
}
void VillageBuildingsRenderer::DeInit() {
    m_registered.reset();
    m_subscriptions.Clear();
    if (m_controller)
        m_controller->VillageBuildingsController->StopBuildingCollection(
            ViewMethod<&VillageBuildingsRenderer::OnBuildingRegistered>(this),
            ViewMethod<&VillageBuildingsRenderer::OnBuildingDeregistered>(this));
    engine::Destroy(std::exchange(m_holder, nullptr));
}
void VillageBuildingsRenderer::Tick() {
    if (m_interior) m_interior->Tick();
}

// ---- Buildings are added, changed and removed

void VillageBuildingsRenderer::OnBuildingRegistered(VillageBuilding& building) {
    // A disabled type gets neither a subscription nor an exterior, which is why
    // OnBuildingDeregistered starts by looking for the exterior.
    if (Models::IsModelDisabled(building.BuildingType())) return;
    building.EventUpgradeFinished += ViewMethod<&VillageBuildingsRenderer::OnBuildingUpgradeFinished>(this);
    EventBuildingExteriorRegistered.SafeInvoke(CreateExteriorRenderer(building));
}
void VillageBuildingsRenderer::OnBuildingDeregistered(VillageBuilding& building) {
    if (!m_exteriors.ContainsKey(building.BuildingType())) return;
    building.EventUpgradeFinished -= ViewMethod<&VillageBuildingsRenderer::OnBuildingUpgradeFinished>(this);
    // The player has to leave first: HideActiveBuilding dereferences the exterior that the next
    // line destroys.
    if (IsEntered(building)) HideActiveBuilding(/*switchToMainCamera*/ true);
    DestroyExteriorRenderer(building.BuildingType());
}

// Loads the template for the building's current state, puts it at the village's point for that
// type and initialises it. It raises no event itself, so that RespawnBuilding can tell the
// interior about the new exterior before other subscribers hear of it.
VillageBuildingRenderer& VillageBuildingsRenderer::CreateExteriorRenderer(VillageBuilding& building) {
    const auto* point = m_village.VillageSettings().GetBuildingPoint(building.BuildingType());
    const engine::SceneObject& spawnPoint = *base::Ptr(point)->m_buildingPosition;
    const auto exterior = AssetProvider::Instance().LoadSceneObject<VillageBuildingRenderer>(
        Models::GetExteriorTemplatePath(building), LoadingParams::Default, {.Parent = m_holder});
    exterior->GetObject().SetPosition(spawnPoint.Position());
    exterior->GetObject().SetRotation(spawnPoint.Rotation());
    exterior->Init(m_village, *this, building);
    m_exteriors.Add(building.BuildingType(), exterior);
    return *exterior;
}
// EventBuildingExteriorWillBeDeregistered goes out while the exterior still has its building and
// its entry. Handlers of EventBuildingExteriorDeregistered get it after DeInit, when
// VillageBuilding() can't be used and GetBuildingExterior no longer finds it, but the object
// itself is destroyed only after them.
void VillageBuildingsRenderer::DestroyExteriorRenderer(VillageBuildingType type) {
    const auto exterior = m_exteriors[type];
    EventBuildingExteriorWillBeDeregistered.SafeInvoke(*exterior);
    exterior->DeInit();
    m_exteriors.Remove(type);
    EventBuildingExteriorDeregistered.SafeInvoke(*exterior);
    engine::Destroy(exterior->GetObject());
}

// While the player is inside, m_interior survives the swap and only the exterior changes. Between
// removal and creation ActiveExterior() is null, so handlers of EventBuildingExteriorDeregistered
// can't count on it.
void VillageBuildingsRenderer::RespawnBuilding(VillageBuilding& building) {
    DestroyExteriorRenderer(building.BuildingType());
    VillageBuildingRenderer& exterior = CreateExteriorRenderer(building);
    if (IsEntered(building)) m_interior->OnExteriorReplaced(exterior);
    EventBuildingExteriorRegistered.SafeInvoke(exterior);
    m_village.VillageSettings().BindingFinishUpgrade().TryPlay();
    CameraManagerVillage::RequestRedraw();
}

void VillageBuildingsRenderer::OnBuildingUpgradeFinished(VillageBuilding& building, bool isUpgraded) {
    if (isUpgraded) RespawnBuilding(building);
}
void VillageBuildingsRenderer::OnLevelChanged(int32_t villageLevel) {
    const int32_t level = Models::GetGreatHallLevel(villageLevel);
    // The exchange stores the new number even when there is no great hall to respawn. If a new
    // village level leaves the model's number at 2, nothing happens; if the number goes from 2 to
    // 3, the hall is respawned.
    if (std::exchange(m_greatHallLevel, level) != level && m_exteriors.ContainsKey(VillageBuildingType::GreatHall))
        RespawnBuilding(m_controller->GreatHall());
}
/// Shows a building as unlocked when its lesson begins.
void VillageBuildingsRenderer::OnTutorialScreenPlayed(int32_t packageID, int32_t screenID) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    // Loops over a copy, because RespawnBuilding removes and adds entries in m_exteriors.
    const auto exteriors = m_exteriors;
    for (const auto& [type, exterior] : exteriors)
        if (balance.GetTutorialPackageIdForOpen(type) == packageID &&
            balance.GetTutorialScreenIdForOpen(type) == screenID)
            RespawnBuilding(exterior->VillageBuilding());
}

/// Shows the building that the task has unlocked. If its lesson begins now, OnTutorialScreenPlayed has already done so.
void VillageBuildingsRenderer::OnTaskRewardTaken(int32_t taskID) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const auto exteriors = m_exteriors;
    for (const auto& [type, exterior] : exteriors) {
        const auto package = balance.GetTutorialPackageForOpen(type);
        if (package && package->RequiredTask == taskID && package->ID != PlayerTutorial().CurrentPackageID())
            RespawnBuilding(exterior->VillageBuilding());
    }
}

// Gives null for a type without an exterior, where m_exteriors[type] would throw. ActiveExterior()
// relies on this while m_enteredBuilding is Undefined.
engine::Handle<VillageBuildingRenderer> VillageBuildingsRenderer::GetBuildingExterior(VillageBuildingType type) const {
    const auto* exterior = m_exteriors.Find(type);
    return exterior ? *exterior : nullptr;
}

void VillageBuildingsRenderer::StartCollectionBuildingExteriorRenderer(
    const Handler<VillageBuildingRenderer&>& add, const Handler<VillageBuildingRenderer&>& willBeRemoved,
    const Handler<VillageBuildingRenderer&>& removed) {
    const auto exteriors = m_exteriors;
    for (const auto& [type, exterior] : exteriors) add.SafeInvoke(*exterior);
    EventBuildingExteriorRegistered += add;
    EventBuildingExteriorWillBeDeregistered += willBeRemoved;
    EventBuildingExteriorDeregistered += removed;
}
// Pass the same handlers as at the start, since -= takes off the ones it is given. Here the
// removed handler gets exteriors that are still initialised and listed, unlike on a real removal,
// so it mustn't depend on either state.
void VillageBuildingsRenderer::StopCollectionBuildingExteriorRenderer(
    const Handler<VillageBuildingRenderer&>& add, const Handler<VillageBuildingRenderer&>& willBeRemoved,
    const Handler<VillageBuildingRenderer&>& removed) {
    const auto exteriors = m_exteriors;
    for (const auto& [type, exterior] : exteriors) {
        willBeRemoved.SafeInvoke(*exterior);
        removed.SafeInvoke(*exterior);
    }
    EventBuildingExteriorRegistered -= add;
    EventBuildingExteriorWillBeDeregistered -= willBeRemoved;
    EventBuildingExteriorDeregistered -= removed;
}

// ---- Entering and leaving a building

static void NotifyScreens(VillageBuildingType building) {
    if (auto* screens = UIVillageFrontend::Current()) screens->Navigation.SelectedBuilding = building;
}

base::Ref<engine::Request> VillageBuildingsRenderer::LoadVillageBuilding(VillageBuildingType type) {
    return engine::Resources::FindAsync(Models::GetInteriorTemplatePath(type),
                                        engine::AssetClass::Of<engine::SceneObject>());
}

void VillageBuildingsRenderer::ShowVillageBuilding(VillageBuildingType type) {
    VillageBuilding& building = m_exteriors[type]->VillageBuilding();
    NotifyScreens(type);
    const auto camera = CameraManagerVillage::Instance().SetMainCamera("camera_village_building");
    // Closes the building the player may be coming from. The flag is false because the camera and
    // the selection for the new building are already set, and true would overwrite both.
    HideActiveBuilding(/*switchToMainCamera*/ false);
    try {
        ShowInterior(building);
        PlaceCamera(*camera);
    } catch (...) {
        // If ShowInterior failed before it set m_interior, this returns at once; after that point
        // it takes down the new interior.
        ZR_Client::EndSafely([this] { HideActiveBuilding(/*switchToMainCamera*/ false); });
        CameraManagerVillage::Instance().SetMainCamera("camera_village");
        throw;
    }
    EventBuildingShown.SafeInvoke(*ActiveExterior());
}

void VillageBuildingsRenderer::ShowInterior(VillageBuilding& building) {
    const VillageBuildingType type = building.BuildingType();
    const auto room = AssetProvider::Instance().LoadSceneObject(Models::GetInteriorTemplatePath(type),
                                                                LoadingParams::Default, {.Parent = m_holder});
    const auto interior = room->Get<VillageBuildingInteriorRenderer>();
    ReferenceTypeGuard::ShouldNotBeNull(interior.Get(), "interior");
    interior->Init(m_village, *this, building);
    // Set before Show: ActiveExterior() looks up m_enteredBuilding, and ForEachListener filters by
    // it.
    m_enteredBuilding = type;
    m_interior = interior;
    interior->Show(*ActiveExterior());
    ForEachListener([&](IInteriorListener& listener) { listener.OnInteriorShown(*interior); });
}

/// Places the camera in the interior, and plays the camera's clip for this building.
void VillageBuildingsRenderer::PlaceCamera(const engine::Camera& camera) const {
    // Needs ShowInterior to have run, since the background, the start point and the clip's name
    // come from the fields it sets.
    camera.GetObject().GetInParents<BuildingBackgroundController>()->UpdateBackground(m_enteredBuilding);
    // Moves the root rather than the camera's own object, which carries the Animation.
    engine::SceneObject& root = RootOf(camera.GetObject());
    root.SetPosition(m_interior->StartCameraPoint()->Position());
    root.SetRotation(m_interior->StartCameraPoint()->Rotation());
    const auto flight = camera.GetObject().Get<engine::Animation>();
    ReferenceTypeGuard::ShouldNotBeNull(flight.Get(), "anim");
    flight->Stop();
    flight->Play("camera_village_building_" + Models::ToTemplateName(m_enteredBuilding));
}

// The order matters. The exterior is looked up and the listeners are told while m_enteredBuilding
// still names the building. Both fields are then cleared before Hide and DeInit, so code they call
// sees the player outside, and a nested call returns at once. EventBuildingHided comes after the
// interior has been destroyed.
void VillageBuildingsRenderer::HideActiveBuilding(bool switchToMainCamera) {
    if (!m_interior) return;
    const auto exterior = ActiveExterior();
    ForEachListener([&](IInteriorListener& listener) { listener.OnInteriorHide(*m_interior); });
    const auto interior = std::exchange(m_interior, nullptr);
    m_enteredBuilding = VillageBuildingType::Undefined;
    interior->Hide(*exterior);
    interior->DeInit();
    engine::Destroy(interior->GetObject());
    if (switchToMainCamera) {
        CameraManagerVillage::Instance().SetMainCamera("camera_village");
        NotifyScreens(VillageBuildingType::Undefined);
    }
    EventBuildingHided.SafeInvoke(*exterior);
}

// ---- Interior listeners

template <class F> void VillageBuildingsRenderer::ForEachListener(F action) {
    for (int32_t i = 0; i < m_interiorListeners.Count(); i++)
        if (m_interiorListeners[i]->InteriorBuilding() == m_enteredBuilding) action(*m_interiorListeners[i]);
}
void VillageBuildingsRenderer::AddInteriorListener(IInteriorListener& listener) {
    // The list holds plain pointers, so a listener must be removed before it is destroyed.
    m_interiorListeners.Add(&listener);
    if (m_interior && listener.InteriorBuilding() == m_enteredBuilding) listener.OnInteriorShown(*m_interior);
}
void VillageBuildingsRenderer::RemoveInteriorListener(IInteriorListener& listener) {
    if (m_interior && listener.InteriorBuilding() == m_enteredBuilding) listener.OnInteriorHide(*m_interior);
    m_interiorListeners.Remove(&listener);
}
