#pragma once

#include "engine/render/Material.h"
#include "engine/render/Rect.h"
#include "engine/scene/Affine.h"
#include "engine/scene/Bounds.h"

namespace engine {

/// What a vertex of something flat takes its colour from.
enum class FlatKind : uint8_t { Picture, Glyph };

/// What changes the colours of something flat.
struct Tint {
    engine::Color Color;
    std::optional<engine::Color> Lower; // at its foot, when it changes from top to bottom
    float Grey = 0;                     // 1: without its own colours
    /// Only what is at least this opaque is drawn, and solid: how a bar fills lies in the opacity of its picture.
    std::optional<float> Cut;
    bool IsGlow = false; // adds light to what lies behind
    bool IsSoft = false; // fades where it comes close to something solid
    bool IsFlat = false; // has the colour everywhere, and only the outline of its picture
    bool operator==(const Tint&) const = default;
};

/// The colours of something flat, from its own colour, its material and what its property block changes in that.
Tint TintOf(Color color, const Material* material, const PropertyBlock& block = {});

/// A corner of something flat, as the graphics card gets it.
struct FlatVertex {
    Vector3f Place;
    Vector2f At; // in its texture, from 0 to 1; glyphs in pixels of their sheet
    std::array<uint8_t, 4> Color;
    uint8_t Kind; // a FlatKind
    uint8_t Bits; // of the tint
    uint8_t Grey;
    uint8_t Edge; // of a picture: 0, or 1 to 255 for Tint::Cut. Of a glyph: how far it is widened, 255 being the
                  // spread of the sheet
};

/// What the corners of a picture have in common, and where the card finds its texture.
struct PictureLook {
    Rect Texture;
    std::array<uint8_t, 4> Color;
    uint8_t Kind, Bits, Grey, Edge;
};

/// Where something flat was drawn, for its owner to keep.
struct FlatSpot {
    uint64_t Frame = 0, Clip = 0;
    uint32_t FirstVertex = 0, EndVertex = 0, FirstIndex = 0, EndIndex = 0;
};

/// The box in the world around a rectangle.
Bounds BoxOf(const Affine& toWorld, const Rect& place);

}
