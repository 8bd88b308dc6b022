#pragma once

#include "engine/render/Matrix.h"
#include "engine/scene/Bounds.h"

#include <span>

namespace engine {

class Mesh;

/// What a mesh is to who has to stay in sight, see Camera::Watched.
enum class Sight : uint8_t {
    Free,    // nothing
    Watched, // it is he, or what he holds
    Before,  // it hides him, and turns thin there
    Thin     // all of it lets through what lies behind
};

/// Room around whoever is watched, in metres: with those who strike him. things.glsl has it too.
constexpr float WatchedRoom = 2.2f;

/// How a part of a mesh stands to whoever is watched, when it is none of his. `bones` lead it to the world.
Sight SightOf(const Mesh& mesh, size_t part, std::span<const Affine> bones, Vector3f eye, Vector3f watched);

}
