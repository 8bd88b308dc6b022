#pragma once

#include "engine/render/Material.h"

namespace engine {

/// How a mesh looks beside its own colours.
struct MeshLook {
    Color Tint;                         // its opacity is that of the whole mesh
    Color Team{0.48f, 0.48f, 0.48f, 1}; // for the corners that take it
    Color Emission{0, 0, 0, 0};         // light of its own
    Color Rim{0, 0, 0, 0};              // on edges that turn away
    float RimPower = 3;
    float Brightness = 1;
    float Grey = 0;
    float Dissolved = 0; // the share of it that has burnt away; above 1, it turns thin, until it is gone at 2
    bool IsGone() const noexcept { return Dissolved >= 2; }
    // A line around it, in pixels of a screen that is 720 high.
    float Outline = 0;
    Color OutlineColor{0, 0, 0, 0};
    bool OutlineShowsThrough = false; // what stands before it
    bool IsOutlined() const noexcept { return Outline > 0 && OutlineColor.Opacity > 0 && !IsGone(); }
    bool operator==(const MeshLook&) const = default;
};
MeshLook LookOf(const Material* material, const PropertyBlock& block);

}
