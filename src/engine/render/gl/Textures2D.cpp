/*
 * Copies pictures and glyphs into OpenGL textures and binds them for drawing. Update has to run
 * before Bind for the same content: it takes arrivals and changed rows from the two atlases and
 * creates the pages that Bind indexes by number. Textures outside the atlas are uploaded on demand
 * in NameOf instead, and again when their version changes. Both paths premultiply the colours and
 * build their mipmaps on the processor. Entries refer to their textures weakly, so dead ones are
 * cleared during Update.
 */
#include "engine/render/gl/Textures2D.h"

#include "engine/device/Device.h"
#include "engine/render/GlyphAtlas.h"
#include "engine/render/Quality.h"

#include <bit>

namespace engine {

namespace {
using Pixel = Picture::Pixel;

// New screens add many textures at once, so two colour channels are processed at a time.
constexpr uint32_t Pair = 0x00FF00FF;

/// Premultiplies the colours by the opacity, so that they blend correctly, also when filtered with transparent
/// neighbours.
Pixel Premultiplied(Pixel pixel) {
    // Each channel has 16 bits of room, and 255 * 255 + 128 = 65153 still fits, so nothing carries
    // into the other channel. Example: 200 at opacity 128 gives 25600 + 128 = 25728, plus 100 is
    // 25828, and shifted by 8 that is 100.
    const auto multiply = [&](uint32_t channels) {
        const uint32_t product = channels * pixel.Opacity + 0x00800080;
        return (product + (product >> 8 & Pair)) >> 8 & Pair; // divided by 255
    };
    const uint32_t bits = std::bit_cast<uint32_t>(pixel);
    Pixel multiplied = std::bit_cast<Pixel>(multiply(bits & Pair) | multiply(bits >> 8 & Pair) << 8);
    // The opacity is one of the four channels and was multiplied by itself above, so it is put
    // back.
    multiplied.Opacity = pixel.Opacity;
    return multiplied;
}

/// Adds a border that repeats the edge of the picture, wide enough that the size can be halved twice. `framed` can be
/// reused for several pictures to save allocations; its memory may then be larger than needed.
void AddBorder(Picture& framed, const Picture& picture) {
    constexpr int32_t Border = SpriteAtlas::Border;
    // Rounds the side up to a multiple of Border and adds a border at both ends. If Border were 4,
    // a side of 10 would become 12 + 8 = 20.
    const auto framedSide = [](int32_t side) { return (side + Border - 1) / Border * Border + 2 * Border; };
    const auto [width, height] = picture.Size;
    framed.Size = {framedSide(width), framedSide(height)};
    // Never shrinks, so readers must go by Size and not by the length of Pixels.
    framed.Pixels.resize(std::max(framed.Pixels.size(), size_t(framed.Size.X) * framed.Size.Y));
    const auto rowOf = [&](int32_t y) { return framed.Pixels.begin() + ptrdiff_t(y) * framed.Size.X; };
    for (int32_t y = 0; y < height; ++y) {
        const auto row = rowOf(y + Border), begin = row + Border, end = begin + width;
        std::transform(&picture.Pixels[size_t(y) * width], &picture.Pixels[size_t(y) * width] + width, begin,
                       Premultiplied);
        // Repeats pixels that are already premultiplied, so this has to follow the transform. The
        // right side also fills the columns added by rounding up.
        std::fill(row, begin, *begin);
        std::fill(end, row + framed.Size.X, end[-1]);
    }
    // Copies whole framed rows, which fills the corners too. The rows must therefore have their
    // left and right borders by now.
    for (int32_t y = 0; y < Border; ++y) std::copy_n(rowOf(Border), framed.Size.X, rowOf(y));
    for (int32_t y = height + Border; y < framed.Size.Y; ++y)
        std::copy_n(rowOf(height + Border - 1), framed.Size.X, rowOf(y));
}

/// Halves the size of the picture in place. Each pixel becomes the mean of four.
void Halve(Picture& picture) {
    // An odd last row or column is dropped: 5 x 3 becomes 2 x 1. A side of 1 would become 0, so
    // callers stop before that.
    const Vector2i size = picture.Size, half{size.X / 2, size.Y / 2};
    for (int32_t y = 0; y < half.Y; ++y) {
        const Pixel* const lower = &picture.Pixels[size_t(2 * y) * size.X];
        const Pixel* const upper = lower + size.X;
        // Writing in place works because the target index never gets ahead of the pixels still to
        // be read. Pixels keeps its length.
        Pixel* const row = &picture.Pixels[size_t(y) * half.X];
        for (int32_t x = 0; x < half.X; ++x) {
            const auto mean = [&](int shift) {
                // Four channels and the 2 add up to at most 1022, which fits into 16 bits.
                // Example: 10, 11, 11 and 11 give 43 + 2 = 45, and 45 >> 2 = 11.
                uint32_t sum = 0x00020002; // so that the mean is rounded
                for (const Pixel& pixel : {lower[2 * x], lower[2 * x + 1], upper[2 * x], upper[2 * x + 1]})
                    sum += std::bit_cast<uint32_t>(pixel) >> shift & Pair;
                return sum >> 2 & Pair;
            };
            row[x] = std::bit_cast<Pixel>(mean(0) | mean(8) << 8);
        }
    }
    picture.Size = half;
}

}

// ---- Atlas pages

void Textures2D::Update(SpriteAtlas& pictures, GlyphAtlas& glyphs) {
    std::erase_if(m_ownTextures, [](const auto& entry) { return !entry.second.Owner.IsAlive(); });
    const std::vector<SpriteAtlas::Arrival> arrivals = pictures.PopArrivals();
    // Runs before the uploads, so that old pages are given up before new ones are allocated.
    if (!arrivals.empty()) ReleaseUnused();
    Picture framed;
    for (const SpriteAtlas::Arrival& arrival : arrivals) Upload(arrival, framed);

    glActiveTexture(GL_TEXTURE0 + GlyphUnit);
    auto [from, to] = glyphs.PopChangedRows();
    // A texture can't grow in place, so a taller atlas gets a new one. Its content is undefined at
    // first, hence the range is widened to every row.
    if (glyphs.Height() > m_glyphHeight) {
        m_glyphs = GlTexture::New();
        m_glyphHeight = glyphs.Height();
        glBindTexture(GL_TEXTURE_2D, m_glyphs);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, GlyphAtlas::Width, m_glyphHeight, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        Smooth();
        from = 0, to = m_glyphHeight;
    }
    // The range excludes `to`, so equal ends mean that nothing has changed.
    if (from >= to) return;
    glBindTexture(GL_TEXTURE_2D, m_glyphs);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, GlyphAtlas::Width, to - from, GL_RED, GL_UNSIGNED_BYTE,
                    &glyphs.Pixels()[size_t(from) * GlyphAtlas::Width]);
}

GlTexture Textures2D::MakeAtlasPage(int32_t height) {
    GlTexture page = GlTexture::New();
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, page);
    // Reserves the storage of each level without content; Upload later fills in rectangles.
    for (int level = 0; level < SpriteAtlas::LevelCount; ++level)
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, SpriteAtlas::Width >> level, height >> level, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, nullptr);
    // OpenGL expects mipmaps down to 1 x 1 by default and would treat the page as incomplete
    // without this limit.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, SpriteAtlas::LevelCount - 1);
    if (Device::Current().Facts.HasGraphicsChip) {
        Smooth(GL_TEXTURE_2D, GL_LINEAR_MIPMAP_LINEAR);
    } else { // blending two mipmap levels takes a software renderer twice as long, and the finer one is sharp enough
        Smooth(GL_TEXTURE_2D, GL_LINEAR_MIPMAP_NEAREST);
        // Moves the switch to the coarser level from 0.5 to 0.8. Example: a level of detail of 0.7
        // becomes 0.4 and picks level 0 instead of 1.
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_LOD_BIAS, -0.3f);
    }
    return page;
}

/// Frees the atlas pages of previous scenes, which would otherwise take memory throughout the next scene.
void Textures2D::ReleaseUnused() {
    for (AtlasPage& page : m_atlasPages) {
        std::erase_if(page.Pictures, [](const auto& entry) { return !entry.second.IsAlive(); });
        // The entry itself stays, because its index is the page number. Upload makes a new texture
        // when the page is used again.
        if (page.Pictures.empty()) page.Texture = {};
    }
}

void Textures2D::Upload(const SpriteAtlas::Arrival& arrival, Picture& framed) {
    m_atlasPages.resize(std::max(m_atlasPages.size(), size_t(arrival.Place.Page) + 1));
    AtlasPage& page = m_atlasPages[arrival.Place.Page];
    if (!page.Texture) page.Texture = MakeAtlasPage(SpriteAtlas::HeightOf(arrival.Place.Page));
    // Registered even if there are no pixels to upload, since the place is taken and the page must
    // not be released.
    page.Pictures.insert_or_assign(arrival.Texture->Id(), base::Weak<const Texture>(arrival.Texture));
    if (!arrival.Texture->HasPixels()) return;
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, page.Texture);
    // Place.Corner is where the picture itself starts; its border begins further out.
    const Vector2i corner{arrival.Place.Corner.X - SpriteAtlas::Border, arrival.Place.Corner.Y - SpriteAtlas::Border};
    AddBorder(framed, arrival.Texture->Picture());
    for (int level = 0; level < SpriteAtlas::LevelCount; ++level) {
        if (level > 0) Halve(framed);
        // The position shrinks with the level, like the picture: 64 becomes 32 on level 1.
        glTexSubImage2D(GL_TEXTURE_2D, level, corner.X >> level, corner.Y >> level, framed.Size.X, framed.Size.Y,
                        GL_RGBA, GL_UNSIGNED_BYTE, framed.Pixels.data());
    }
    arrival.Texture->ReleasePixels();
}

// ---- Textures outside the atlas

Textures2D::OwnTexture& Textures2D::FindOwnTexture(const Texture& texture) {
    const auto [found, isNew] = m_ownTextures.try_emplace(texture.Id());
    OwnTexture& own = found->second;
    // The weak reference lets the texture die, after which Update removes the entry.
    if (isNew) own.Owner = base::Weak<const Texture>(&texture);
    return own;
}

GlTarget& Textures2D::TargetOf(const Texture& texture) {
    OwnTexture& own = FindOwnTexture(texture);
    if (!own.Target) own.Target.emplace(texture.Size());
    return *own.Target;
}

GLuint Textures2D::NameOf(const Texture& texture) {
    if (texture.IsTarget()) return TargetOf(texture).Texture();
    OwnTexture& own = FindOwnTexture(texture);
    // Without new pixels the previous upload is returned, even if its version is older.
    if ((own.Picture && own.Version == texture.Version()) || !texture.HasPixels()) return own.Picture;
    own.Version = texture.Version();
    own.Picture = GlTexture::New();
    const Quality& quality = Quality::Current();
    Picture picture = texture.Picture();
    std::ranges::transform(picture.Pixels, picture.Pixels.begin(), Premultiplied);
    // TextureLimit counts halvings: with 1, a picture of 512 x 256 is uploaded as 256 x 128.
    for (int i = 0; i < quality.TextureLimit && std::min(picture.Size.X, picture.Size.Y) > 1; ++i) Halve(picture);
    // Binds to whichever unit is active, so callers select the unit first.
    glBindTexture(GL_TEXTURE_2D, own.Picture);
    // Makes the mipmaps without glGenerateMipmap: software drivers keep the memory of its intermediate results.
    int smallest = 0;
    // Ends when the shorter side is 1. Example: 8 x 4, 4 x 2 and 2 x 1 are uploaded, and
    // `smallest` is 2.
    for (;; ++smallest) {
        glTexImage2D(GL_TEXTURE_2D, smallest, GL_RGBA8, picture.Size.X, picture.Size.Y, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     picture.Pixels.data());
        if (std::min(picture.Size.X, picture.Size.Y) <= 1) break;
        Halve(picture);
    }
    // The chain can end before 1 x 1, so the texture is complete only with this limit.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, smallest);
    Smooth(GL_TEXTURE_2D, GL_LINEAR_MIPMAP_LINEAR);
    // Too slow for software renderers: a single distant pixel can need a whole texture.
    if (quality.AnisotropicFiltering > 0 && Device::Current().Facts.HasGraphicsChip &&
        epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, quality.AnisotropicFiltering == 1 ? 2 : 8);
    texture.ReleasePixels();
    return own.Picture;
}

void Textures2D::Bind(const DrawList::Run& run) {
    glActiveTexture(GL_TEXTURE0 + GlyphUnit);
    glBindTexture(GL_TEXTURE_2D, m_glyphs);
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    if (run.AtlasPage >= 0) glBindTexture(GL_TEXTURE_2D, m_atlasPages[run.AtlasPage].Texture);
    // Comes last, so it replaces an atlas page bound to the same unit.
    if (run.OwnTexture) Bind(*run.OwnTexture);
}

void Textures2D::Bind(const Texture& texture) {
    // Must precede NameOf, which may upload and bind on the active unit.
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, NameOf(texture));
}

}
