/*
 * Carries a service from template to destruction: MakeInstance copies the template, Adopt
 * publishes and initialises the component, and Free undoes this in reverse. The slot's Instance
 * decides which object counts as the service.
 */
#include "app/singletons/SingletonSceneObject.h"

#include "app/singletons/TickableManager.h"
#include "app/utils/InitUtils.h"
#include "engine/app/Application.h"
#include "engine/template/Instantiate.h"
#include "logging/Debug.h"
#include "logging/Logger.h"

namespace BX::Core::Engine {

void SceneSingleton::Init() { InitUtils::ValidateInit(*this); }
void SceneSingleton::DeInit() { InitUtils::ValidateDeInit(*this); }

void SceneSingleton::Log(std::string_view message) const { Logger::Log("Singleton." + OwnSlot().ClassName, message); }

void SceneSingleton::MakeInstance(SceneSlot& slot) {
    engine::SceneObject& object = engine::Instantiate(*slot.LoadTemplate());
    Adopt(slot, static_cast<SceneSingleton&>(slot.ServiceIn(object)));
}

void SceneSingleton::Adopt(SceneSlot& slot, SceneSingleton& instance) {
    // The instance is set before Init runs, so code called from Init can use Instance() without
    // creating a second object.
    slot.Adopt(instance);
    TickableManager::Register(instance);
    instance.Init();
}

void SceneSingleton::Free(SceneSlot& slot) {
    if (!slot.Instance) return;
    auto& instance = static_cast<SceneSingleton&>(*slot.Instance);
    TickableManager::Deregister(instance);
    instance.DeInit();
    // Cleared before the object is destroyed, so that OnDestroyed no longer sees it as the
    // instance and doesn't call Free again.
    slot.Instance = nullptr;
    engine::Destroy(instance.GetObject());
}

bool SceneSingleton::IsInstance() const { return OwnSlot().Instance == this; }

void SceneSingleton::OnStarted() {
    if (IsInstance()) return;
    Debug::LogError("You must remove the object '" + Name() + "' from the scene. This object automatic loaded from '" +
                        OwnSlot().TemplatePath + "'!",
                    this);
}

void SceneSingleton::OnDestroyed() {
    // Surplus objects from a scene end here and leave the real service alone.
    if (!IsInstance()) return;
    if (engine::Application::IsQuitting())
        InitUtils::ValidateDeInit(*this); // only marks it as deinitialised: services aren't freed at exit
    else
        Free(OwnSlot());
}

}
