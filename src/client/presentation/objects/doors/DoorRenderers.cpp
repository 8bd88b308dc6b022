/*
 * Starts a renderer for the door of each building that has one, and ticks these renderers for the
 * local player. Init and the reset event feed Register, which fills a list for ticking and
 * searching and a dictionary keyed by building; Deregister shuts the renderers down and empties
 * both. The reset handler and the doors' Init need m_battleController, so it is set first and
 * cleared last.
 */
#include "client/presentation/objects/doors/DoorRenderers.h"

#include "arena/scenario/ScenePoints.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

void DoorRenderers::Init(::BattleController& battleController) {
    m_battleController = &battleController;
    auto& houses = *battleController.RobBuildingController;
    Register(houses.RobBuildings());
    Register(houses.RobbedBuildings());
    m_subscriptions.Add(houses.EventAllBuildingsReset, Method<&DoorRenderers::OnAllBuildingsReset>(this));
}
void DoorRenderers::DeInit() {
    // Unsubscribes first, so that a reset can't register doors again once the controller pointer
    // is null.
    m_subscriptions.Clear();
    Deregister();
    m_battleController = nullptr;
}
void DoorRenderers::OnAllBuildingsReset() {
    Deregister();
    Register(m_battleController->RobBuildingController->RobBuildings());
}

void DoorRenderers::Register(const BXList<base::Ref<RobBuilding>>& buildings) {
    for (const auto& building : buildings) {
        const auto* const point = dynamic_cast<const Vevozu::Engine::RobBuildingPoint*>(building->Desc.Get());
        if (!point) continue; // some tests have houses without doors
        const auto door = point->Settings->Door().Get<DoorRenderer>();
        door->Init(*building, *m_battleController);
        Renderers.Add(door);
        RenderersByBuildings.Add(building.Get(), door);
    }
}

void DoorRenderers::Deregister() {
    for (const auto& renderer : Renderers) renderer->DeInit();
    Renderers.Clear();
    RenderersByBuildings.Clear();
}

void DoorRenderers::Tick() {
    const IMainManager& main = GameProgram();
    if (main.IsHost() || main.IsReplay() || !main.Session()->IsGameBegin) return;
    if (!main.Session()->GetLocalPlayerSessionInfo().CharacterValid()) return;
    // The player is dereferenced below, so the check that the character is valid has to come
    // first.
    const auto player = main.Session()->GetLocalPlayer();
    for (const auto& renderer : Renderers)
        base::Unhandled::RunVisual([&] { renderer->Tick(*player, player->Position()); });
}

engine::Handle<DoorRenderer> DoorRenderers::Find(const ISceneObject& object) const {
    const auto* const target = dynamic_cast<const RobDoorTarget*>(&object);
    if (!target) return nullptr;
    // The match is by the ID of the building's Desc, so the dictionary, which is keyed by
    // building, can't answer this.
    const auto* const found = Renderers.Find(
        [&](const auto& renderer) { return uint32_t(renderer->Building().Desc->ID()) == target->UID(); });
    return found ? *found : nullptr;
}
