#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/SpriteMask.h"
#include "engine/render/SpriteShape.h"

namespace engine {

/// Shows a sprite in the scene, with its pivot at the object's place.
class SpriteRenderer : public Renderer {
public:
    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    // Mirrored.
    bool FlipX = false, FlipY = false;
    /// In units. 0: that of the sprite. A sprite with borders keeps them as they are.
    Vector2f Size;
    /// Whether it heeds the scene's SpriteMask.
    MaskMode Masked = MaskMode::None;

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(SpriteRenderer)

private:
    mutable DrawnSprite m_drawn;
};

}
