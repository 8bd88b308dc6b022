#include "app/singletons/SingletonSceneObject.h"

#include "app/ticking/TickableManager.h"
#include "app/utils/InitUtils.h"
#include "base/Format.h"
#include "engine/app/Application.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "logging/Debug.h"

namespace BX::Core::Engine {

using engine::SceneObject;

void SceneSingleton::Init() { InitUtils::ValidateInit(*this); }
void SceneSingleton::DeInit() { InitUtils::ValidateDeInit(*this); }

std::string SceneSingleton::UsualPath(const std::string& className) {
    return "templates/scripts/" + className.substr(className.rfind('.') + 1);
}

static base::Ref<SceneObject> LoadObject(const std::string& path, const std::string& className) {
    auto found = engine::Resources::Load<SceneObject>(path);
    if (found) return found;
    throw base::Exception(base::Format("Resource '{0}' is not found! You must specify the path to the template in the "
                                       "static constructor '{1}'!",
                                       path, className));
}

template <class Handle>
static SceneSingleton& ComponentOf(const Handle& found, const std::string& className, const std::string& path) {
    if (found) return *found;
    throw base::Exception(base::Format("Component '{0}' is not found in template '{1}'!", className, path));
}

const SceneSingleton& SceneSingleton::LoadTemplate(const Slot& slot) {
    return ComponentOf(slot.Find(*LoadObject(slot.TemplatePath, slot.ClassName)), slot.ClassName, slot.TemplatePath);
}

void SceneSingleton::MakeInstance(Slot& slot) {
    SceneObject& object = engine::Instantiate(*LoadObject(slot.TemplatePath, slot.ClassName));
    Adopt(slot, ComponentOf(slot.Find(object), slot.ClassName, slot.TemplatePath));
}

static SceneObject& Holder(bool survivesScenes) {
    const std::string name = survivesScenes ? "GOSingletons_DontDestroyOnLoad" : "GOSingletons_DestroyOnLoad";
    const auto found = engine::Scene::Find("/" + name);
    SceneObject& holder = found ? *found : engine::Scene::Create(name);
    if (survivesScenes) holder.KeepAcrossScenes();
    return holder;
}

void SceneSingleton::Adopt(Slot& slot, SceneSingleton& instance) {
    instance.Object().SetParent(Holder(slot.SurvivesScenes));
    slot.Instance = instance;
    TickableManager::Register(instance);
    instance.Init();
}

void SceneSingleton::Free(Slot& slot) {
    const engine::Handle<SceneSingleton> freed = slot.Instance;
    if (!freed) return;
    TickableManager::Deregister(*freed);
    freed->DeInit();
    slot.Instance = nullptr;
    engine::Destroy(freed->Object());
}

void SceneSingleton::OnStarted() {
    if (OwnSlot().Instance == engine::Handle<SceneSingleton>(*this)) return;
    Debug::LogError("You must remove the object '" + Name() + "' from the scene. This object automatic loaded from '" +
                        OwnSlot().TemplatePath + "'!",
                    this);
}

void SceneSingleton::OnDestroyed() {
    if (OwnSlot().Instance == engine::Handle<SceneSingleton>(*this) && !engine::Application::IsQuitting())
        Free(OwnSlot());
}

}
