#pragma once

#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

/// The ground of a place. What it looks like is drawn by others; this one knows how high it is.
class Terrain final : public Component {
public:
    base::Ref<engine::Mesh> Mesh;
    // How far off what grows on it is drawn, and how exactly.
    float TreeDistance = 200, TreeBillboardDistance = 60, DetailDistance = 60, PixelError = 5;
    float WavingGrassAmount = 0.5f;
    bool IsInstanced = true;

    /// That of the scene; null when there is none.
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
