/*
 * Builds readable names for components in logs. GetFullName extends the text from GetPath, and
 * ReportMissing puts the full name into its message.
 */
#include "app/utils/SceneBehaviourExtensions.h"

#include "app/utils/Assert.h"
#include "base/Format.h"
#include "engine/scene/SceneObject.h"

std::string SceneBehaviourExtensions::GetPath(const engine::Handle<engine::Component>& component) {
    // Read from the handle, not through the component, so it is available for destroyed components
    // too.
    const std::string type = component.ClassName();
    if (!component) return "Destroyed Behaviour!(" + type + ")";
    std::string path;
    // Climbs to the root and puts each name in front: "/Gate" first, then "/Village/Gate".
    for (engine::Handle<engine::SceneObject> object = component->GetObject(); object; object = object->Parent())
        path = "/" + object->Name() + path;
    return path + " (" + type + ")";
}

std::string SceneBehaviourExtensions::GetFullName(const engine::Handle<engine::Component>& component) {
    const std::string path = GetPath(component);
    return component ? base::Format("{0} ({1}) ( HashCode = {2})", path, component.ClassName(), component.HashCode())
                     : path;
}

void SceneBehaviourExtensions::ReportMissing(const engine::Component& component, std::string_view fieldName) {
    // The handle needs a non-const component, but here it is only used to build the name.
    const engine::Handle<engine::Component> self(const_cast<engine::Component&>(component));
    // Throw only logs, despite its name.
    BX::Core::Engine::Assert::Throw(
        base::Format("<color=red><b>Check refs: field - '{0}' is missed on sceneObject - '{1}' </b></color>", fieldName,
                     GetFullName(self)),
        &component);
}
