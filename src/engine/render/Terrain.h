#pragma once

#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

/// The ground of a place. What it looks like is drawn by others; this one knows how high it is.
class Terrain final : public Component {
public:
    base::Ref<engine::Mesh> Mesh;
    // How far off each TerrainPart is drawn, in metres, and from where on trees are simple ones.
    float TreeDistance = 400, TreeBillboardDistance = 60, DetailDistance = 60;
    /// By how many pixels the ground and those who stand on it may differ, of a picture that is 720 high.
    float PixelError = 5;
    bool HasDetails = true; ///< grass and flowers
    float WavingGrassAmount = 0.5f;

    /// The terrain of the scene; null when there is none.
    static Terrain* Active() noexcept { return s_active; }
    /// In the world, above or below a point. Beside the ground it is that of the object.
    float HeightAt(Vector3f point) const;
    RECORD(Terrain)

private:
    void OnEngineEnabled() final { s_active = this; }
    void OnEngineDisabled() final {
        if (s_active == this) s_active = nullptr;
    }
    void SortTriangles() const;

    static inline Terrain* s_active = nullptr;
    static constexpr int32_t Side = 64;                 // cells of the grid along each side
    mutable std::vector<std::vector<uint32_t>> m_cells; // the first corners of the triangles that touch them
};

}
