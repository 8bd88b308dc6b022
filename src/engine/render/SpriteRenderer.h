#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/SpriteMask.h"
#include "engine/render/SpriteShape.h"

namespace engine {

/// Draws a sprite in the scene, with its pivot at the object's position.
class SpriteRenderer : public Renderer {
public:
    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    // Mirror the sprite.
    bool FlipX = false, FlipY = false;
    /// In units. 0: the size of the sprite. Borders of the sprite don't stretch.
    Vector2f Size;
    /// How the masks of the scene apply to it, see SpriteMask.
    MaskMode Masked = MaskMode::None;

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(SpriteRenderer)

private:
    mutable DrawnSprite m_drawnSprite;
};

}
