/*
 * Finds a service's template and component, reports what is missing by exception, and keeps the
 * instances under two root objects, one of which survives scene changes.
 */
#include "app/singletons/SceneSlot.h"

#include "base/Format.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"

namespace BX::Core::Engine {

using engine::SceneObject;

std::string SceneSlot::DefaultPath(const std::string& className) {
    // "A.B.TextManager" gives "templates/scripts/TextManager". Without a dot, rfind returns npos,
    // and adding 1 wraps to 0, so the whole name is used.
    return "templates/scripts/" + className.substr(className.rfind('.') + 1);
}

base::Ref<SceneObject> SceneSlot::LoadTemplate() const {
    auto found = engine::Resources::Load<SceneObject>(TemplatePath);
    if (found) return found;
    // "Static constructor" means the constant TemplatePath of the class.
    throw base::Exception(base::Format("Resource '{0}' is not found! You must specify the path to the template in the "
                                       "static constructor '{1}'!",
                                       TemplatePath, ClassName));
}

engine::Component& SceneSlot::ServiceIn(const SceneObject& object) const {
    if (const auto found = Find(object)) return *found;
    throw base::Exception(base::Format("Component '{0}' is not found in template '{1}'!", ClassName, TemplatePath));
}

SceneObject& SceneSlot::Holder(bool survivesScenes) {
    const std::string name = survivesScenes ? "GOSingletons_DontDestroyOnLoad" : "GOSingletons_DestroyOnLoad";
    // The leading slash limits the search to the root of the scene. The holder is created at first
    // need and found again later.
    const auto found = engine::Scene::Find("/" + name);
    SceneObject& holder = found ? *found : engine::Scene::Create(name);
    if (survivesScenes) holder.KeepAcrossScenes();
    return holder;
}

void SceneSlot::Adopt(engine::Component& service) {
    // As a child, the service shares the lifetime of its holder.
    service.GetObject().SetParent(Holder(SurvivesScenes));
    Instance = service;
}

}
