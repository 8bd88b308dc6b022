#pragma once

#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

/// The ground of a location. TerrainParts draw it; this component knows its height.
class Terrain final : public Component {
public:
    base::Ref<engine::Mesh> Mesh;
    // How far trees are drawn, from where they are simplified, and how far details are drawn, in metres.
    float TreeDistance = 400, TreeBillboardDistance = 60, DetailDistance = 60;
    /// The maximum error of the simplified ground and characters, in pixels of a picture that is 720 pixels high.
    float PixelError = 5;
    bool HasDetails = true; ///< grass and flowers
    float WavingGrassAmount = 0.5f;

    /// The terrain of the scene, or null.
    static Terrain* Active() noexcept { return s_active; }
    /// Returns the y of the ground directly above or below a point, in world space. Outside the terrain, the y of the
    /// terrain's object.
    float HeightAt(Vector3f point) const;
    RECORD(Terrain)

private:
    void OnEngineEnabled() final { s_active = this; }
    void OnEngineDisabled() final {
        if (s_active == this) s_active = nullptr;
    }
    void SortTriangles() const;

    static inline Terrain* s_active = nullptr;
    static constexpr int32_t Side = 64;                 // the number of grid cells along each side
    mutable std::vector<std::vector<uint32_t>> m_cells; // the first corner of each triangle that touches the cell
};

}
