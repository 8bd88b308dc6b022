/*
 * Drives the engine side of a battle by passing Init, Tick, LateTick and DeInit on to the physics
 * controllers, the scenario and the bots. The controllers also sit in one array, whose order is
 * the order in which they are initialised and ticked. Bots are optional: they exist only if
 * IBots::Create was set before the constructor ran, so each use of them is checked.
 */
#include "arena/bridge/SceneController.h"

#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "engine/scene/Scene.h"

namespace Vevozu::Engine {

DESCRIBE(SceneVersion, Base<engine::Asset>, Version)
DESCRIBE(SceneVersionHandler, Base<engine::Component>, SceneVersion)

SceneController::SceneController()
    : m_characters(base::Make<Vevozu::Engine::PhysicCharactersController>()),
      m_breakables(base::Make<Vevozu::Engine::PhysicBreakablesController>()),
      m_objects(base::Make<Vevozu::Engine::PhysicInteractivObjectsController>()),
      m_drakars(base::Make<Vevozu::Engine::PhysicDrakarsController>()),
      m_buildings(base::Make<Vevozu::Engine::PhysicRobBuildingsController>()), m_controllers{m_characters, m_breakables,
                                                                                             m_objects, m_drakars,
                                                                                             m_buildings},
      m_scenario(base::Make<Vevozu::Engine::ScenarioManager>()), m_bots(IBots::Create ? IBots::Create() : nullptr) {}
SceneController::~SceneController() = default;

// Defined here because the conversion to the interface needs the complete ScenarioManager, which
// the header only forward-declares.
base::Ptr<ZR_Core::Interfaces::IScenarioManager> SceneController::ScenarioManager() { return m_scenario.Get(); }

void SceneController::Init(::BattleController& battleController) {
    const auto handler = engine::Scene::FindFirst<SceneVersionHandler>();
    // Checked before anything is initialised.
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(handler.Get(), "sceneVersionHandler");
    m_version = handler->SceneVersion->Version;
    for (const auto& controller : m_controllers) controller->Init(battleController);
    if (m_bots) m_bots->Init(battleController);
    // The scenario starts last, when the controllers and bots are already initialised.
    m_scenario->Init();
}

void SceneController::Tick() {
    for (const auto& controller : m_controllers) controller->Tick();
    // Runs before the bots, so they can react to the scenario's changes within the same tick.
    m_scenario->Tick();
    if (m_bots) m_bots->Tick();
}

void SceneController::LateTick() {
    for (const auto& controller : m_controllers) controller->LateTick();
}

void SceneController::DeInit() {
    m_resourceLoader.Dispose();
    m_scenario->DeInit();
    if (m_bots) m_bots->DeInit();
    // Goes backwards through the array, so the buildings are shut down first and the characters
    // last.
    for (auto controller = m_controllers.rbegin(); controller != m_controllers.rend(); ++controller)
        (*controller)->DeInit();
}

}
