/*
 * Creates and removes the scene objects of breakables, interactive objects, ships and robbable
 * buildings, and maps each logic object to its collider or component. For the first three,
 * CreateController places a copy of a template, stores its component in the logic object and
 * initializes it. Registration then moves it under the holder and adds it to the map, so it relies
 * on creation having come first. Buildings have no separate creation step: their registry listens
 * to registration events and creates or destroys the object in the handlers.
 */
#include "arena/bridge/PhysicRegistries.h"

#include "app/assets/AssetProvider.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"

namespace Vevozu::Engine {

namespace {
/// Creates a copy of a template at a point of the scene. Throws if there is no such template.
engine::SceneObject& CreateFromTemplate(const std::string& path, Vector3f position, Quaternion rotation) {
    engine::SceneObject& object =
        *BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(path, {.FailActionType = ::FailActionType::Crash});
    // Placed before the callers run Init, because a breakable copies its position there.
    object.SetPosition(position);
    object.SetRotation(rotation);
    return object;
}

// The result isn't checked, so the template must carry a component of type T.
template <class T> T& ComponentOf(engine::SceneObject& object) { return *object.Get<T>(); }

/// Takes the controller's object out of its holder now, and destroys it at the end of the frame.
void Discard(engine::Component& controller) {
    controller.GetObject().SetParent(nullptr);
    engine::Destroy(controller.GetObject());
}
}

// ---- Breakables

void PhysicBreakablesController::CreateController(BreakableBase& breakable, IBreakablePoint& point) {
    auto& controller = ComponentOf<PhysicBreakableController>(CreateFromTemplate(
        "entity/controllers/breakable/" + point.Name() + "_controller", point.Position(), point.Rotation()));
    breakable.Controller = &controller;
    controller.Init();
}
void PhysicBreakablesController::DestroyController(BreakableBase& breakable) {
    // The logic holds the controller as an interface. Casting a reference throws if the object is
    // of another kind, instead of giving null.
    auto& controller = dynamic_cast<PhysicBreakableController&>(*breakable.Controller);
    controller.DeInit();
    Discard(controller);
}

void PhysicBreakablesController::OnRuntimeRegistered(BreakableBase& breakable) {
    // Breaking is watched only while the object is registered; OnRuntimeDeregister removes the
    // handler.
    breakable.EventBreak += Method<&PhysicBreakablesController::OnBreak>(this);
    // PhysicBreakableController::Controller is a collider.
    const auto collider = dynamic_cast<PhysicBreakableController&>(*breakable.Controller).Controller;
    collider->GetObject().SetParent(Holder);
    Pairs.Add(&breakable, collider);
}
void PhysicBreakablesController::OnRuntimeDeregister(BreakableBase& breakable) {
    // After a break, OnBreak has already removed this handler, so removing an absent one has to be
    // harmless.
    breakable.EventBreak -= Method<&PhysicBreakablesController::OnBreak>(this);
    Pairs.Remove(&breakable);
}
// Reacts once, then hides the object but leaves it in the map. Lookups can therefore return a
// destroyed breakable, and the ray casts check for that themselves.
void PhysicBreakablesController::OnBreak(BreakableBase& breakable, const PunchInfo&) {
    breakable.EventBreak -= Method<&PhysicBreakablesController::OnBreak>(this);
    Pairs[&breakable]->GetObject().SetActive(false);
}

// A linear search by address. The wall, throw and melee checks call it for single hits, so its
// cost grows with both hits and breakables.
base::Ptr<BreakableBase> PhysicBreakablesController::GetItemByController(const engine::Collider& collider) const {
    for (const auto& [breakable, breakableCollider] : Pairs)
        if (breakableCollider.Get() == &collider) return breakable;
    return {};
}

// ---- Interactive objects and ships

void PhysicInteractivObjectsController::CreateController(InteractiveObject& object,
                                                         ZR_Core::Interactive::InteractiveObjectRespawnData& point) {
    // Looked up by interface, so plain interactive objects and key gates are created the same way.
    auto& controller = ComponentOf<ZR_Core::Interactive::IPhysicInteractiv>(CreateFromTemplate(
        "entity/controllers/interactive/" + point.Name + "_controller", point.Position, point.Rotation));
    object.Controller = &controller;
    controller.Init();
}
void PhysicInteractivObjectsController::DestroyController(InteractiveObject& object) {
    object.Controller->DeInit();
    // The interface gives no access to the scene object, so it is cast across to the component
    // that implements it.
    Discard(dynamic_cast<engine::Component&>(*object.Controller));
}
void PhysicInteractivObjectsController::OnRuntimeRegistered(InteractiveObject& object) {
    engine::SceneObject& sceneObject = dynamic_cast<engine::Component&>(*object.Controller).GetObject();
    sceneObject.SetParent(Holder);
    Pairs.Add(&object, sceneObject.Get<engine::Collider>());
}

void PhysicDrakarsController::CreateController(Drakar& drakar, ZR_Core::SyncData::DrakarRespawnData& point) {
    // All ships share one template, whereas the other kinds choose theirs by name.
    auto& controller = ComponentOf<PhysicDrakarController>(
        CreateFromTemplate("entity/controllers/drakkars/drakar_controller", point.Position, point.Rotation));
    drakar.Controller = &controller;
    controller.Init();
}
void PhysicDrakarsController::DestroyController(Drakar& drakar) {
    auto& controller = dynamic_cast<PhysicDrakarController&>(*drakar.Controller);
    controller.DeInit();
    Discard(controller);
}
void PhysicDrakarsController::OnRuntimeRegistered(Drakar& drakar) {
    // PhysicDrakarController::Init fills in this collider, so it is unset before CreateController
    // has run.
    const auto collider = dynamic_cast<PhysicDrakarController&>(*drakar.Controller).Controller;
    collider->GetObject().SetParent(Holder);
    Pairs.Add(&drakar, collider);
}

// ---- Buildings

void PhysicRobBuildingsController::Init(::BattleController& battleController) {
    m_battleController = &battleController;
    m_holder = engine::Scene::Find("/RobControllers");
    if (!m_holder) m_holder = engine::Scene::Create("RobControllers");
    // Only buildings whose registration is announced after this point get a controller.
    battleController.RobBuildingController->EventRobBuildingRegistered +=
        Method<&PhysicRobBuildingsController::OnRegisterRobBuilding>(this);
    battleController.RobBuildingController->EventRobBuildingDeregistered +=
        Method<&PhysicRobBuildingsController::OnDeregisterRobBuilding>(this);
}

void PhysicRobBuildingsController::DeInit() {
    m_battleController->RobBuildingController->EventRobBuildingRegistered -=
        Method<&PhysicRobBuildingsController::OnRegisterRobBuilding>(this);
    m_battleController->RobBuildingController->EventRobBuildingDeregistered -=
        Method<&PhysicRobBuildingsController::OnDeregisterRobBuilding>(this);
    // Both handlers are already removed here, so no event can change the map during the loop.
    for (const auto& [building, controller] : m_robControllers) controller->DeInit();
    m_robControllers.Clear();
    m_battleController = nullptr;
}

void PhysicRobBuildingsController::OnRegisterRobBuilding(RobBuilding& building) {
    const std::string path = "entity/controllers/buildings/" + building.Desc->Name() + "_controller";
    const auto source = engine::Resources::Load<engine::SceneObject>(path);
    // A building without a template is allowed and simply gets no controller, unlike the other
    // kinds, whose templates are required.
    if (!source) return;
    engine::SceneObject& object = engine::Instantiate(
        *source, {.Parent = m_holder, .Position = building.Desc->Position(), .Rotation = building.Desc->Rotation()});
    const auto controller = object.Get<PhysicRobBuildingController>();
    controller->Init(building);
    m_robControllers.Add(&building, controller);
}

/// Also called when the scenario resets the buildings, before it registers all of them again.
void PhysicRobBuildingsController::OnDeregisterRobBuilding(RobBuilding& building) {
    // Covers buildings that were skipped at registration for lack of a template.
    if (!m_robControllers.ContainsKey(&building)) return;
    // Copied out first, because it is still needed after its entry is removed. DeInit comes before
    // Destroy, so the building's events no longer reach a component that is about to go.
    const auto controller = m_robControllers[&building];
    m_robControllers.Remove(&building);
    controller->DeInit();
    engine::Destroy(controller->GetObject());
}

}
