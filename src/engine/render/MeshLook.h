#pragma once

#include "engine/render/Material.h"

namespace engine {

/// How a mesh looks beside its own colours. Laid out as the graphics card reads it, in groups of four numbers.
struct MeshLook {
    Color Tint;                         // its opacity is that of the whole mesh
    Color Team{0.48f, 0.48f, 0.48f, 1}; // for the corners that take it
    Color Emission{0, 0, 0, 0};         // light of its own
    Color Rim{0, 0, 0, 0};              // on edges that turn away
    float RimPower = 3;
    float Brightness = 1;
    float Grey = 0;
    float Dissolved = 0; // the share of it that has burnt away
};
MeshLook LookOf(const Material* material, const PropertyBlock& block);

}
