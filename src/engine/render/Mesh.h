#pragma once

#include "core/math/SmallVectors.h"
#include "engine/assets/Asset.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Bounds.h"

#include <array>
#include <vector>

namespace engine {

/// Triangles, as a model file or code gives them. Front faces are clockwise as the camera sees them.
class Mesh final : public Asset {
public:
    /// Solid things keep their looks in the corners: painted colours, and as texture coordinates the share of open sky
    /// above (0 to 1) and the surface (0 plain to 1 metal, 2 glows).
    struct Vertex {
        Vector3f Place;
        Vector3f Normal;
        std::array<uint16_t, 4> Color{0xFFFF, 0xFFFF, 0xFFFF, 0}; // linear; the last is how much of the team's it takes
        Vector2f At{1, 0};
        std::array<uint8_t, 4> Bones{};
        std::array<uint8_t, 4> Weights{255, 0, 0, 0}; // with a sum of 255
    };

    /// After a change of these call OnChanged.
    std::vector<Vertex> Vertices;
    /// Three corners each. Every part has a material of its own.
    std::vector<std::vector<uint32_t>> Parts;
    /// From the mesh to each bone as it was when the mesh was bound to it. None: it doesn't bend.
    std::vector<Affine> BindPoses;

    /// Works out the boxes, and lets the next frame draw what there is now.
    void OnChanged();
    uint32_t Version() const noexcept { return m_version; }

    const Bounds& Box() const noexcept { return m_box; }
    /// Until the next change. Its middle decides what a clear mesh lies above.
    void SetBox(const Bounds& box) { m_box = box; }
    /// Around all that a bone moves, in the bone's own space. Without extent: it moves nothing.
    const std::vector<Bounds>& BoneBoxes() const noexcept { return m_boneBoxes; }
    /// Around each GroupSize triangles of a part, for who looks for those in a place. Main thread.
    const std::vector<Bounds>& GroupBoxes(size_t part) const;
    static constexpr size_t GroupSize = 32;
    size_t MemorySize() const override;

private:
    Bounds m_box;
    std::vector<Bounds> m_boneBoxes;
    mutable std::vector<std::vector<Bounds>> m_groupBoxes; // by part; none until somebody asks
    uint32_t m_version = 0;
};

/// The box in the world around one in an object's own space.
Bounds Transformed(const Bounds& box, const Affine& toWorld);

}
