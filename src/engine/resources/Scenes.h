#pragma once

#include "engine/routine/Request.h"

#include <string>

namespace engine {

/// Loads scenes. A new scene replaces the present one: all objects but the kept ones are destroyed, with their
/// callbacks, and then the new ones are made. One frame after that all their components have started.
struct Scenes {
    /// From an open archive, or from the content. One at a time: throws InvalidOperationException during another load.
    /// A missing scene fails the request's purpose but not the request: Scene::Name keeps the old name.
    static base::Ref<Request> LoadAsync(std::string name);
};

}
