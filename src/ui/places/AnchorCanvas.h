#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/render/SpriteRenderer.h"
#include "ui/inputs/UITextInput.h"
#include "ui/places/SpaceCanvas.h"

namespace ZR_Client::UI::Common {

/// Keeps its object at an edge of the canvas above, or stretched between two of them. It follows when that changes.
class AnchorCanvas : public engine::Component {
public:
    INNER_ENUM(AnchorHorizontalType, int32_t, None, Left, Right, Center, Wrap)
    INNER_ENUM(AnchorVerticalType, int32_t, None, Top, Center, Bottom, Wrap)

    /// From the edges, in units of the scene.
    float OffsetLeft = 0, OffsetRight = 0, OffsetTop = 0, OffsetBottom = 0;

    /// Without offsets, it forgets them and lies with its own edge at that of the canvas.
    void Bind(bool hasOffsets);
    /// False when there is none above.
    bool FindParentCanvas();
    const engine::Handle<SpaceCanvas>& Parent() const noexcept { return m_parent; }
    AnchorHorizontalType HorizontalType() const noexcept { return m_anchorHorizontalType; }
    AnchorVerticalType VerticalType() const noexcept { return m_anchorVerticalType; }

    /// What the object shows, in the world.
    engine::Bounds GetBounds() const;
    // Where a text lies in the world.
    Vector2f GetTextFrameSize() const;
    Vector2f GetMinTextFrame() const { return TextFrameCorner(-0.5f); }
    Vector2f GetMaxTextFrame() const { return TextFrameCorner(0.5f); }
    // Where an input field lies, from left to right in the world.
    float GetTextInputMin() const { return m_textInput->InputLabel()->GetObject().Position().X; }
    float GetTextInputMax() const { return GetTextInputMin() + m_textInput->FieldLength(); }

    void OnParentBoundsChange(engine::Handle<engine::SceneObject> canvas);
    RECORD(AnchorCanvas)

private:
    /// Between two edges of the canvas.
    struct Span {
        float From, To;
        float Length() const { return std::max(To - From, 0.0f); }
        float Middle() const { return From + Length() / 2; }
    };
    void OnEnabled() override;
    void TryFindBounds();
    float WrapAcross(Span span, Vector3f& scale);
    float WrapUpwards(Span span, Vector3f& scale);
    Vector2f TextFrameCorner(float share) const;

    engine::Handle<SpaceCanvas> m_parent;
    AnchorHorizontalType m_anchorHorizontalType{};
    AnchorVerticalType m_anchorVerticalType{};

    // What the object is: one of these, or something else.
    engine::Handle<engine::SpriteRenderer> m_sprite;
    engine::Handle<SpaceCanvas> m_canvas;
    engine::Handle<engine::BoxCollider2D> m_collider;
    engine::Handle<SpriteText> m_text;
    engine::Handle<UITextInput> m_textInput;
};

}

using ZR_Client::UI::Common::AnchorCanvas;
