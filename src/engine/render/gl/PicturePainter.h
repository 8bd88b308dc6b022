#pragma once

#include "engine/render/PictureEffect.h"
#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"

namespace engine {

/// Applies effects to the picture in a target.
class PicturePainter final : public FinishedPicture {
public:
    explicit PicturePainter(FlatTextures& textures);
    /// Sets the picture to change.
    void Begin(const GlTarget& target, const Matrix& projection) {
        m_target = &target;
        m_projection = projection;
    }

    void Through(const Material& material) override;
    void Blur(int32_t steps, float width) override;
    void AddShafts(Vector2f from, Color color, Color threshold, float length) override;
    void Shade(const AmbientOcclusion& occlusion) override;

private:
    /// Copies the target to a texture and binds it for the next program.
    void TakeCopy();

    const PictureProgram m_change, m_blur, m_shafts, m_shade, m_darken;
    FlatTextures& m_textures;
    const GlTarget* m_target = nullptr;
    Matrix m_projection;
    std::optional<GlTarget> m_shades, m_copy, m_half, m_otherHalf;
    DepthPicture m_depths;
};

}
