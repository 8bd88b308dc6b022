#pragma once

#include "engine/render/Matrix.h"
#include "engine/scene/Bounds.h"

#include <span>

namespace engine {

class Mesh;

/// The relation of a mesh to the character that must stay visible, see Camera.
enum class OcclusionRole : uint8_t {
    Unaffected, // none
    Focus,      // part of the character or its equipment
    Occluder,   // fades where it hides the character
    Faded       // another character, close to the camera; fades even where it hides nothing
};

/// The space around the character stays visible too, so that the player sees attackers. This is its radius in metres,
/// which sight.glsl also defines.
constexpr float FocusRadius = 2.2f;

/// The relation of a mesh part that doesn't belong to the character itself. `bones` transform it to world space.
OcclusionRole OcclusionRoleOf(const Mesh& mesh, size_t part, std::span<const Affine> bones, Vector3f eye,
                              Vector3f focus);

}
