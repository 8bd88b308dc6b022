#pragma once

#include "engine/render/PictureEffect.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/Textures2D.h"

namespace engine {

/// Applies effects to the picture in a target.
class PostEffectPainter final : public PostEffectTarget {
public:
    explicit PostEffectPainter(Textures2D& textures);
    /// Sets the picture to change.
    void Begin(const GlTarget& target, const Matrix& projection) {
        m_target = &target;
        m_projection = projection;
    }

    void Apply(const Material& material) override;
    void Blur(int32_t steps, float width) override;
    void AddShafts(Vector2f from, Color color, Color threshold, float length) override;
    void ApplyAmbientOcclusion(const AmbientOcclusion& occlusion) override;

private:
    /// Copies the target to a texture and binds it for the next program.
    void CopyTarget();

    const FullScreenProgram m_adjustColors, m_blur, m_shafts, m_shade, m_darken;
    Textures2D& m_textures;
    const GlTarget* m_target = nullptr;
    Matrix m_projection;
    std::optional<GlTarget> m_shadeResult, m_copy;
    std::optional<GlTarget> m_half, m_otherHalf; // for Blur, at half the resolution
    DepthTexture m_depths;
};

}
