#pragma once

#include "engine/render/MeshRenderer.h"

namespace engine {

ENUM(TerrainPartKind, int32_t, Details, Trees, Ground)

/// A piece of what the Terrain looks like: it says how far off this is drawn, and how exactly.
class TerrainPart final : public MeshRenderer {
public:
    TerrainPartKind Kind{};
    /// The form that is seen from far off. Without one the full form serves there too.
    base::Ref<engine::Mesh> Simple;
    float Error = 0; ///< how far simple ground lies from the full one, in metres

    float Reach() const override;
    bool CastsShadow(Vector3f toSun) const override;
    void Draw(DrawList& list) const override;
    RECORD(TerrainPart)

private:
    /// Nobody stands behind the ground.
    std::optional<Sight> KnownSight() const override {
        return Kind == TerrainPartKind::Ground ? std::optional(Sight::Free) : MeshRenderer::KnownSight();
    }
    bool IsSimpleIn(const DrawList& list) const;
    bool FacesSun(Vector3f toSun) const;

    struct Sunny {
        Vector3f ToSun;
        bool FacesSun;
    };
    mutable std::optional<Sunny> m_sunny; // for the last sun
};

}
