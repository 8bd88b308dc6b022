#include "app/utils/SceneBehaviourExtensions.h"

#include "base/Format.h"
#include "engine/scene/SceneObject.h"

std::string SceneBehaviourExtensions::GetFullName(const engine::Handle<engine::Component>& component) {
    const std::string type = component.ClassName();
    if (!component) return "Destroyed Behaviour!(" + type + ")";
    std::string path;
    for (engine::Handle<engine::SceneObject> at = component->GetObject(); at; at = at->Parent())
        path = "/" + at->Name() + path;
    return base::Format("{0} ({1}) ({1}) ( HashCode = {2})", path, type, component.HashCode());
}
