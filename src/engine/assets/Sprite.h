#pragma once

#include "engine/assets/Texture.h"

namespace engine {

/// A part of a texture that stands in the scene as a flat picture.
class Sprite final : public Asset {
public:
    Sprite() = default;
    /// The whole texture. The pivot is the point that lies where its object is, from (0, 0), the lower left corner, to
    /// (1, 1). Borders and scale are those that the picture's notes tell.
    explicit Sprite(base::Ref<engine::Texture> texture, Vector2f pivot = {0.5f, 0.5f});

    /// A small white surface, for what has no picture.
    static const base::Ref<Sprite>& White();

    base::Ref<engine::Texture> Texture;
    Vector2i Corner; // in pixels from the lower left one
    Vector2i Size;
    Vector2f Pivot{0.5f, 0.5f};
    float PixelsPerUnit = 100;
    // The edges that keep their size while the middle stretches, in pixels: left and lower, right and upper.
    Vector2i LowerBorder;
    Vector2i UpperBorder;
    RECORD(Sprite)
};

}
