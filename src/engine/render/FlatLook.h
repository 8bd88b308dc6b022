#pragma once

#include "engine/render/Material.h"
#include "engine/render/Rect.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Bounds.h"

namespace engine {

/// The source of a 2D vertex's colour.
enum class VertexKind : uint8_t { Picture, Glyph };

/// Changes the colours of 2D content.
struct Tint {
    engine::Color Color;
    std::optional<engine::Color> Lower; // at the bottom, for a vertical gradient
    float Grey = 0;                     // 1: completely desaturated
    /// Only pixels with at least this opacity are drawn, and drawn opaque. Progress bars use it: the opacity of their
    /// texture defines how they fill.
    std::optional<float> AlphaCutoff;
    bool IsGlow = false; // additive blending
    bool IsSoft = false; // fades close to opaque objects
    bool IsFlat = false; // a single colour, only the shape comes from the texture
    bool operator==(const Tint&) const = default;
};

/// Combines the colour of 2D content with its material and the overrides in its property block.
Tint TintOf(Color color, const Material* material, const PropertyBlock& block = {});

/// A 2D vertex in the format of the graphics card.
struct Vertex2D {
    Vector3f Position;
    Vector2f TexCoord; // from 0 to 1; for glyphs in pixels of the atlas
    std::array<uint8_t, 4> Color;
    uint8_t Kind; // a VertexKind
    uint8_t Bits; // DrawList::SoftBit and FlatBit
    uint8_t Grey;
    /// Sprites: the alpha cutoff from 1 to 255, or 0 for none. Glyphs: how far their edge is moved outwards, as a
    /// fraction of GlyphAtlas::Spread.
    uint8_t Edge;
};

/// The data that all vertices of a sprite share.
struct PictureLook {
    Rect Texture; // its area on the atlas page, from 0 to 1; (0, 0) to (1, 1) for a texture outside the atlas
    std::array<uint8_t, 4> Color;
    uint8_t Kind, Bits, Grey, Edge;
};

/// The position of 2D content in the draw list. Its owner keeps it for the next frame.
struct DrawnRange {
    uint64_t Frame = 0, Clip = 0; // when it was drawn, and the number of the area to which it was clipped
    uint32_t FirstVertex = 0, EndVertex = 0, FirstIndex = 0, EndIndex = 0;
};

/// The bounding box of a rectangle, in world space.
Bounds BoxOf(const Affine& toWorld, const Rect& rectangle);

}
