#pragma once

#include "engine/render/Matrix.h"
#include "engine/scene/Bounds.h"

#include <span>

namespace engine {

class Mesh;

/// The relation of a mesh to the character that must stay visible, see Camera.
enum class Sight : uint8_t {
    Free,    // none
    Watched, // part of the character or its equipment
    Before,  // hides the character, and fades there
    Thin     // faded as a whole
};

/// The radius around the character that stays visible too, in metres: it includes attackers. Defined in things.glsl as
/// well.
constexpr float WatchedRoom = 2.2f;

/// The relation of a mesh part that doesn't belong to the character itself. `bones` transform it to world space.
Sight SightOf(const Mesh& mesh, size_t part, std::span<const Affine> bones, Vector3f eye, Vector3f watched);

}
