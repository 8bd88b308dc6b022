#pragma once

#include "engine/routine/Request.h"

#include <string>

namespace engine {

/// Loads scenes. A new scene replaces the current one: all objects except those kept across scenes are destroyed, which
/// runs their callbacks, and then the new objects are created. One frame later, OnStarted of all their components has
/// run.
struct Scenes {
    /// Loads a scene from an open archive or from the content. Throws InvalidOperationException while another scene is
    /// loading. If there is no such scene, the request still completes, but Scene::Name keeps the old name.
    static base::Ref<Request> LoadAsync(std::string name);
};

}
