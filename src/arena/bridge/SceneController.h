#pragma once

#include "arena/bridge/CharacterResourceLoader.h"
#include "arena/bridge/PhysicCharactersController.h"
#include "arena/bridge/PhysicRegistries.h"

namespace Vevozu::Engine {

class ScenarioManager;

/// The bots of a battle.
struct IBots : base::Object, IBehaviourManager {
    /// Creates the bots. Empty until Bridge::Init sets it.
    static inline std::function<base::Ref<IBots>()> Create;
    virtual void Init(::BattleController& battleController) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;
};

/// The version of an arena's scene. Made by designers.
struct SceneVersion final : engine::Asset {
    int64_t Version = 0;
    RECORD(SceneVersion)
};

/// Refers to the version of the scene. Each battle scene has one such component.
struct SceneVersionHandler final : engine::Component {
    base::Ref<Vevozu::Engine::SceneVersion> SceneVersion;
    RECORD(SceneVersionHandler)
};

/// The engine's part of a battle.
class SceneController final : public ZR_Core::Interfaces::ISceneController {
public:
    SceneController();
    ~SceneController() override;

    /// Throws if the scene has no SceneVersionHandler.
    void Init(::BattleController& battleController) override;
    void DeInit() override;
    void Tick() override;
    void LateTick() override;

    base::Ptr<ZR_Core::Interfaces::ICharacterResourceLoader> ResourceLoader() override { return &m_resourceLoader; }
    base::Ptr<ZR_Core::Interfaces::IControllerBase> PhysicCharactersController() override { return m_characters; }
    base::Ptr<ZR_Core::Interfaces::IControllerBase> PhysicBreakablesController() override { return m_breakables; }
    base::Ptr<ZR_Core::Interfaces::IControllerBase> PhysicInteractivObjectsController() override { return m_objects; }
    base::Ptr<ZR_Core::Interfaces::IControllerBase> PhysicDrakarsController() override { return m_drakars; }
    base::Ptr<ZR_Core::Interfaces::IControllerBase> PhysicRobBuildingsController() override { return m_buildings; }
    base::Ptr<IBehaviourManager> BehaviourManager() override { return m_bots.Get(); }
    base::Ptr<ZR_Core::Interfaces::IScenarioManager> ScenarioManager() override;
    int64_t Version() const override { return m_version; }

    // The objects above with their concrete types.
    CharacterResourceLoader& Resources() noexcept { return m_resourceLoader; }
    Vevozu::Engine::PhysicCharactersController& Characters() const { return *m_characters; }
    Vevozu::Engine::PhysicBreakablesController& Breakables() const { return *m_breakables; }
    Vevozu::Engine::PhysicRobBuildingsController& Buildings() const { return *m_buildings; }
    Vevozu::Engine::ScenarioManager& Scenario() const { return *m_scenario; }

private:
    const base::Ref<Vevozu::Engine::PhysicCharactersController> m_characters;
    const base::Ref<Vevozu::Engine::PhysicBreakablesController> m_breakables;
    const base::Ref<Vevozu::Engine::PhysicInteractivObjectsController> m_objects;
    const base::Ref<Vevozu::Engine::PhysicDrakarsController> m_drakars;
    const base::Ref<Vevozu::Engine::PhysicRobBuildingsController> m_buildings;
    const std::array<base::Ptr<ZR_Core::Interfaces::IControllerBase>, 5> m_controllers; // all of the above
    CharacterResourceLoader m_resourceLoader;
    const base::Ref<Vevozu::Engine::ScenarioManager> m_scenario;
    const base::Ref<IBots> m_bots;
    int64_t m_version = 0;
};

}
