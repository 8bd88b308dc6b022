/*
 * Offers static access to the current world: its name and roots, creating objects, and finding
 * them by path with the searches of SceneObject.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/World.h"

namespace engine {

const std::string& Scene::Name() { return World::Current().SceneName(); }

BXList<Handle<SceneObject>> Scene::Roots() {
    BXList<Handle<SceneObject>> roots;
    for (const auto& root : World::Current().Roots()) roots.Add(*root);
    return roots;
}

SceneObject& Scene::Create(std::string name, Handle<SceneObject> parent) {
    const auto object = base::Make<SceneObject>();
    object->SetName(std::move(name));
    // The object gets its name first, so that whatever runs on entry already sees it.
    World::Current().Enter({&object, 1}, parent.Get());
    return *object;
}

Handle<SceneObject> Scene::Find(std::string_view path) {
    const auto& roots = World::Current().Roots();
    if (path.starts_with('/')) return SceneObject::FindIn(roots, path.substr(1), Inactive::Skipped);
    return SceneObject::FindAnywhere(roots, path);
}

}
