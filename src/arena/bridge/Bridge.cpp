/*
 * Installs the engine's functions in the static hooks that the battle logic calls, so that this
 * logic reaches the engine only through them. Init fills the hooks for clocks, bots, the scene
 * controller, raycasts and the controllers of the battle's objects, then registers one engine
 * bridge through which resources are read as bytes or text. DeInit empties the hooks that create
 * or destroy controllers but leaves the bridge registered, so Init can follow it again during a
 * restart.
 */
#include "arena/bridge/Bridge.h"

#include "arena/bots/BehaviourManager.h"
#include "arena/bridge/SceneController.h"
#include "base/Errors.h"
#include "engine/assets/TextAsset.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/Character.h"
#include "game/data/util/EngineServices.h"
#include "game/data/web/WWWBridge.h"

namespace Vevozu::Engine {

using BX::Core::SingletonManual;
using ZR_Core::Interactive::InteractiveObject;
using ZR_Core::Managers::MainManager;
using ZR_Core::World::Drakar;

namespace {
class EngineResourcesImplementation final : public ZR_Core::IEngineResources {
public:
    base::Bytes LoadBytes(const std::string& path) const override {
        const base::ByteView bytes = Load(path)->Bytes();
        return {bytes.begin(), bytes.end()};
    }
    std::string LoadText(const std::string& path) const override { return std::string(Load(path)->Text()); }

private:
    // Turns a missing asset into an exception that names the path, so LoadBytes and LoadText can
    // use the result without checking it.
    static base::Ref<engine::TextAsset> Load(const std::string& path) {
        const auto asset = engine::Resources::Load<engine::TextAsset>(path);
        if (!asset) throw base::FileNotFoundException("There is no resource '" + path + "'.");
        return asset;
    }
};

class EngineBridgeImplementation final : public ZR_Core::IEngineBridge {
public:
    const ZR_Core::IEngineResources& Resources() const override { return m_resources; }

private:
    const EngineResourcesImplementation m_resources;
};
}

void Bridge::Init() {
    DeInit(); // so that no function is installed twice
    // Plain assignment replaces the previous function, so the hooks that DeInit leaves alone still
    // hold just one function after another Init.
    TimeManager::FuncRealtimeSinceStartup = [] { return float(engine::Time::SinceStart()); };
    TimeManager::FuncFrameCount = &engine::Time::Frame;
    TimeManager::GetTimeScaleFunc = &engine::Time::Scale;
    TimeManager::SetTimeScaleFunc = &engine::Time::SetScale;
    IBots::Create = [] { return base::Ref<IBots>(base::Make<AI::BehaviourManager>()); };
    MainManager::CreateSceneController = [] { return base::Ref<ISceneController>(base::Make<SceneController>()); };

    using Characters = PhysicCharactersController;
    // The hooks filled with += collect functions. Without the DeInit above, a second Init would
    // make each of them run its function twice.
    Character::CreateControllerFunc += Method<&Characters::CreateController>();
    Character::DestroyControllerFunc += Method<&Characters::DestroyController>();
    Character::RaycastCharacterWalls = &Characters::RaycastCharacterWalls;
    Character::RaycastWeaponThrowing = &Characters::RaycastWeaponThrowing;
    Character::RaycastMeleeHitLineOfSight = &Characters::RaycastMeleeHitLineOfSight;
    BreakableBase::CreateControllerFunc += Method<&PhysicBreakablesController::CreateController>();
    BreakableBase::DestroyControllerFunc += Method<&PhysicBreakablesController::DestroyController>();
    InteractiveObject::CreateControllerFunc += Method<&PhysicInteractivObjectsController::CreateController>();
    InteractiveObject::DestroyControllerFunc += Method<&PhysicInteractivObjectsController::DestroyController>();
    Drakar::CreateControllerFunc += Method<&PhysicDrakarsController::CreateController>();
    Drakar::DestroyControllerFunc += Method<&PhysicDrakarsController::DestroyController>();

    // Static, so that it keeps one address for every Init and outlives the Bridge object that
    // registered it. The check below compares this address.
    static EngineBridgeImplementation bridge;
    // Stays registered during a restart, when other threads may use it.
    const bool isRegistered = SingletonManual<ZR_Core::IEngineBridge>::Instance() == &bridge;
    // Skipped on a repeated Init, because emplace would first destroy the existing registration
    // and leave a moment without any bridge.
    if (!isRegistered) m_registered.emplace(bridge);
}

/// Leaves the clocks and raycasts installed, since objects that are destroyed later still use them.
void Bridge::DeInit() {
    // Empties each hook completely, including functions that other code may have added to it.
    MainManager::CreateSceneController = nullptr;
    Character::CreateControllerFunc = {};
    Character::DestroyControllerFunc = {};
    BreakableBase::CreateControllerFunc = {};
    BreakableBase::DestroyControllerFunc = {};
    InteractiveObject::CreateControllerFunc = {};
    InteractiveObject::DestroyControllerFunc = {};
    Drakar::CreateControllerFunc = {};
    Drakar::DestroyControllerFunc = {};
}

}
