#pragma once

#include "core/math/SmallVectors.h"
#include "engine/assets/Asset.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Bounds.h"

#include <array>
#include <vector>

namespace engine {

/// Triangles from a model file or from code. Front faces are clockwise.
class Mesh final : public Asset {
public:
    /// Opaque meshes store their look in the vertices: painted colours, and as texture coordinates the fraction of open
    /// sky above (0 to 1) and the surface (0 matt to 1 metallic, 2 glowing, 3 water, negative: moved by the wind).
    /// Meshes without bones are flat-shaded: the last vertex of each triangle defines its normal, surface and tone, so
    /// that neighbours can share the other vertices.
    struct Vertex {
        Vector3f Position;
        Vector3f Normal;
        float Tone = 1; // the brightness of the triangle, multiplied by the vertex colours
        std::array<uint16_t, 4> Color{0xFFFF, 0xFFFF, 0xFFFF, 0}; // linear; the last is the fraction of the team colour
        Vector2f TexCoord{1, 0};
        std::array<uint8_t, 4> Bones{};
        std::array<uint8_t, 4> Weights{255, 0, 0, 0}; // their sum is 255
    };

    /// Call OnChanged after changing any of these.
    std::vector<Vertex> Vertices;
    /// The vertex indices of each part, three per triangle. Each part has its own material.
    std::vector<std::vector<uint32_t>> Parts;
    /// From mesh space to the space of each bone in the bind pose. Empty if the mesh has no bones.
    std::vector<Affine> BindPoses;

    /// Recomputes the bounding boxes. The next frame draws the new content.
    void OnChanged();
    uint32_t Version() const noexcept { return m_version; }

    const Bounds& Box() const noexcept { return m_box; }
    /// Overrides the bounding box until the next change. Its centre determines the draw order of transparent meshes.
    void SetBox(const Bounds& box) { m_box = box; }
    /// The bounding box of everything that a bone moves, in the space of the bone. Zero size if it moves nothing.
    const std::vector<Bounds>& BoneBoxes() const noexcept { return m_boneBoxes; }
    /// A part's triangles are divided into groups of GroupSize. Returns the bounding box of each group, which speeds up
    /// the search for triangles in an area. Main thread only.
    const std::vector<Bounds>& GroupBoxes(size_t part) const;
    static constexpr size_t GroupSize = 32;
    /// Returns a simplified mesh for drawing from a distance. Merges vertices that are closer to each other than
    /// LodCellSizes[step], a fraction of the mesh's height. Main thread only.
    const Mesh& GetLod(size_t step) const;
    static constexpr std::array LodCellSizes{0.0075f, 0.015f, 0.03f, 0.06f, 0.12f};
    size_t MemorySize() const override;

private:
    Bounds m_box;
    std::vector<Bounds> m_boneBoxes;
    mutable std::vector<std::vector<Bounds>> m_groupBoxes;                 // by part; created on demand
    mutable std::array<base::Ref<const Mesh>, LodCellSizes.size()> m_lods; // created on demand
    uint32_t m_version = 0;
};

/// Transforms a bounding box from object space to world space.
Bounds Transformed(const Bounds& box, const Affine& toWorld);

}
