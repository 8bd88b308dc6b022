#pragma once

#include "engine/assets/Texture.h"

namespace engine {

/// A part of a texture that is shown as a flat picture in the scene.
class Sprite final : public Asset {
public:
    Sprite() = default;
    /// Uses the whole texture. The pivot is the point that is placed at the object's position, from (0, 0), the lower
    /// left corner, to (1, 1). Borders and scale come from the picture's metadata.
    explicit Sprite(base::Ref<engine::Texture> texture, Vector2f pivot = {0.5f, 0.5f});

    /// A small white sprite, for plain surfaces.
    static const base::Ref<Sprite>& White();

    base::Ref<engine::Texture> Texture;
    Vector2i Corner; // in pixels, from the texture's lower left corner
    Vector2i Size;
    Vector2f Pivot{0.5f, 0.5f};
    float PixelsPerUnit = 100;
    // The borders that keep their size while the middle is stretched, in pixels: left and lower, right and upper.
    Vector2i LowerBorder;
    Vector2i UpperBorder;
    RECORD(Sprite)
};

}
