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
    /// Makes it the one in OwnUnit.
    void BindOwn(const Texture& texture);
    /// The card's own name of it.
    GLuint NameOf(const Texture& texture);
    /// What cameras draw into `texture`.
    GlTarget& TargetOf(const Texture& texture);

    static constexpr int PictureUnit = 0, GlyphUnit = 1, OwnUnit = 2, DepthUnit = 11;

private:
    struct Own {
        base::Weak<const Texture> Owner;
        uint32_t Version = 0;
        GlTexture Picture; // one of the two
        std::optional<GlTarget> Target;
    };
    static GlTexture MakeSheet();
    void Upload(const PictureSheets::Arrival& arrival) const;
    Own& OwnOf(const Texture& texture);

    std::vector<GlTexture> m_sheets;
    GlTexture m_glyphs;
    int32_t m_glyphHeight = 0;
    std::unordered_map<int32_t, Own> m_own; // by Texture::Id
};

}
