#pragma once

#include "engine/render/Material.h"

namespace engine {

/// The look of a mesh apart from its vertex colours.
struct MeshLook {
    Color Tint;                         // its opacity applies to the whole mesh
    Color Team{0.48f, 0.48f, 0.48f, 1}; // the team's colour, for the vertices that show it
    Color Emission{0, 0, 0, 0};         // light of its own
    Color Rim{0, 0, 0, 0};              // light where the surface turns away from the camera
    float RimPower = 3;
    float Brightness = 1;
    float Grey = 0;
    // Two separate effects. From 0 to 1, the mesh burns away. From 1 to 2, it isn't burnt, but fades out as a whole.
    float Dissolved = 0;
    bool IsDissolved() const noexcept { return Dissolved >= 2; }
    // The width of its outline, in pixels of a screen that is 720 pixels high.
    float Outline = 0;
    Color OutlineColor{0, 0, 0, 0};
    bool OutlineShowsThrough = false; // visible through objects in front
    bool IsOutlined() const noexcept { return Outline > 0 && OutlineColor.Opacity > 0 && !IsDissolved(); }
    bool operator==(const MeshLook&) const = default;
};
MeshLook LookOf(const Material* material, const PropertyBlock& block);

}
