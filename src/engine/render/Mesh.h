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
    /// above (0 to 1) and the surface (0 plain to 1 metal, 2 glows). What doesn't bend has facets: the last corner of a
    /// triangle tells its normal, surface and tone, so that neighbours share the others.
    struct Vertex {
        Vector3f Place;
        Vector3f Normal;
        float Tone = 1; // how bright the facet is beside the colours of its corners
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
    /// What is left of it from far off: corners that lie closer together than these shares of its height have become
    /// one. The first of them only save corners. Main thread.
    const Mesh& DistantForm(size_t step) const;
    static constexpr std::array DistantCorners{0.0075f, 0.015f, 0.03f, 0.06f, 0.12f};
    size_t MemorySize() const override;

private:
    Bounds m_box;
    std::vector<Bounds> m_boneBoxes;
    mutable std::vector<std::vector<Bounds>> m_groupBoxes; // by part; none until somebody asks
    mutable std::array<base::Ref<const Mesh>, DistantCorners.size()> m_distantForms; // the same
    uint32_t m_version = 0;
};

/// The box in the world around one in an object's own space.
Bounds Transformed(const Bounds& box, const Affine& toWorld);

}
