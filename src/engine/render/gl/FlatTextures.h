#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlTarget.h"

namespace engine {

class GlyphSheet;

/// What flat things take their colours from, on the graphics card: the sheets of pictures, that of glyphs, textures of
/// their own, and what cameras have drawn.
class FlatTextures {
public:
    /// Brings the sheets up to date.
    void Update(PictureSheets& pictures, GlyphSheet& glyphs);
    /// Makes them the ones that the next triangles take.
    void Bind(const DrawList::Run& run);
    /// Makes it the one in PictureUnit.
    void Bind(const Texture& texture);
    /// The card's own name of it.
    GLuint NameOf(const Texture& texture);
    /// What cameras draw into `texture`.
    GlTarget& TargetOf(const Texture& texture);

    static constexpr int PictureUnit = 0, GlyphUnit = 1, DepthUnit = 11;

private:
    struct Own {
        base::Weak<const Texture> Owner;
        uint32_t Version = 0;
        GlTexture Picture; // one of the two
        std::optional<GlTarget> Target;
    };
    struct Sheet {
        GlTexture Texture;                                                       // none while it is empty
        std::unordered_map<int32_t, base::Weak<const engine::Texture>> Pictures; // that came there, by Texture::Id
    };
    static GlTexture MakeSheet(int32_t height);
    void ForgetGone();
    void Upload(const PictureSheets::Arrival& arrival, Picture& framed);
    Own& OwnOf(const Texture& texture);

    std::vector<Sheet> m_sheets;
    GlTexture m_glyphs;
    int32_t m_glyphHeight = 0;
    std::unordered_map<int32_t, Own> m_own; // by Texture::Id
};

}
