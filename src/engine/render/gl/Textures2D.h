#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlTarget.h"

namespace engine {

class GlyphAtlas;

/// The textures for 2D content on the graphics card: the sprite atlas, the glyph atlas, textures outside the atlas, and
/// the targets of cameras.
class Textures2D {
public:
    /// Uploads everything that has changed in the atlases.
    void Update(SpriteAtlas& pictures, GlyphAtlas& glyphs);
    /// Binds the textures of the run.
    void Bind(const DrawList::Run& run);
    /// Binds the texture to PictureUnit.
    void Bind(const Texture& texture);
    /// Returns the OpenGL name of the texture.
    GLuint NameOf(const Texture& texture);
    /// Returns the render target for `texture`.
    GlTarget& TargetOf(const Texture& texture);

    static constexpr int PictureUnit = 0, GlyphUnit = 1, DepthUnit = 11; // other painters use the units in between

private:
    struct OwnTexture { // a texture outside the atlas
        base::Weak<const Texture> Owner;
        uint32_t Version = 0;
        GlTexture Picture; // either this or the target is set
        std::optional<GlTarget> Target;
    };
    struct AtlasPage {
        GlTexture Texture;                                                       // null while the page is empty
        std::unordered_map<int32_t, base::Weak<const engine::Texture>> Pictures; // on this page, by Texture::Id
    };
    static GlTexture MakeAtlasPage(int32_t height);
    void ReleaseUnused();
    /// `framed` is reused memory for the picture with its border.
    void Upload(const SpriteAtlas::Arrival& arrival, Picture& framed);
    OwnTexture& FindOwnTexture(const Texture& texture);

    std::vector<AtlasPage> m_atlasPages;
    GlTexture m_glyphs;
    int32_t m_glyphHeight = 0;
    std::unordered_map<int32_t, OwnTexture> m_ownTextures; // by Texture::Id
};

}
