#pragma once

#include "engine/render/MeshRenderer.h"

namespace engine {

ENUM(TerrainPartKind, int32_t, Details, Trees, Ground)

/// A visible part of the Terrain. The settings for drawing distances and precision are in Terrain.
class TerrainPart final : public MeshRenderer {
public:
    TerrainPartKind Kind{};
    /// An optional simplified mesh for drawing from a distance.
    base::Ref<engine::Mesh> Simple;
    float Error = 0; ///< how far the simplified ground deviates from the full one, in metres

    float Reach() const override;
    bool CastsShadow(Vector3f toSun) const override;
    void Draw(DrawList& list) const override;
    RECORD(TerrainPart)

private:
    /// The ground never hides characters.
    std::optional<OcclusionRole> KnownOcclusionRole() const override {
        return Kind == TerrainPartKind::Ground ? std::optional(OcclusionRole::Unaffected)
                                               : MeshRenderer::KnownOcclusionRole();
    }
    bool UsesSimpleMeshIn(const DrawList& list) const;
    bool FacesSun(Vector3f toSun) const;

    struct SunExposure {
        Vector3f ToSun;
        bool FacesSun;
    };
    mutable std::optional<SunExposure> m_sunExposure; // for the last direction of the sun
};

}
