#pragma once

#include "engine/physics/Collider2D.h"
#include "engine/render/SpriteRenderer.h"
#include "ui/inputs/UITextInput.h"
#include "ui/places/SpaceCanvas.h"

namespace ZR_Client::UI::Common {

/// Anchors its object to an edge of the canvas above it, or stretches it between two edges. It is updated when the
/// canvas changes.
class AnchorCanvas : public engine::Component {
public:
    // Center keeps the current position, like None. Wrap stretches the object.
    INNER_ENUM(AnchorHorizontalType, int32_t, None, Left, Right, Center, Wrap)
    INNER_ENUM(AnchorVerticalType, int32_t, None, Top, Center, Bottom, Wrap)

    /// From the canvas's edges to the object's position, or to the object's edges if it is stretched. In world units.
    float OffsetLeft = 0, OffsetRight = 0, OffsetTop = 0, OffsetBottom = 0;

    /// Positions the object. If `keepsOffsets` is false, the offsets are reset to 0, and the object's own edge is
    /// aligned with that of the canvas.
    void Bind(bool keepsOffsets);
    /// Returns false if there is no canvas above.
    bool FindParentCanvas();
    const engine::Handle<SpaceCanvas>& Parent() const noexcept { return m_parent; }
    AnchorHorizontalType HorizontalType() const noexcept { return m_anchorHorizontalType; }
    AnchorVerticalType VerticalType() const noexcept { return m_anchorVerticalType; }

    /// The bounds of the object's canvas, collider or renderer, in world space.
    engine::Bounds GetBounds() const;
    // The frame of the text: its size in world units, and its corners relative to the object's parent.
    Vector2f GetTextFrameSize() const;
    Vector2f GetMinTextFrame() const { return TextFrameCorner(-0.5f); }
    Vector2f GetMaxTextFrame() const { return TextFrameCorner(0.5f); }
    // The horizontal extent of the input field, in world space.
    float GetTextInputMin() const { return m_textInput->InputLabel()->GetObject().Position().X; }
    float GetTextInputMax() const { return GetTextInputMin() + m_textInput->FieldLength(); }

    void OnParentBoundsChange(engine::Handle<engine::SceneObject> canvas);
    RECORD(AnchorCanvas)

private:
    /// The range between two edges of the canvas.
    struct Span {
        float From, To;
        float Length() const { return std::max(To - From, 0.0f); }
        float Middle() const { return From + Length() / 2; }
    };
    void OnEnabled() override;
    void TryFindBounds();
    float WrapHorizontally(Span span, Vector3f& scale);
    float WrapVertically(Span span, Vector3f& scale);
    Vector2f TextFrameCorner(float fraction) const;

    engine::Handle<SpaceCanvas> m_parent;
    AnchorHorizontalType m_anchorHorizontalType{};
    AnchorVerticalType m_anchorVerticalType{};

    // One of these is set, or none if the object is something else.
    engine::Handle<engine::SpriteRenderer> m_sprite;
    engine::Handle<SpaceCanvas> m_canvas;
    engine::Handle<engine::BoxCollider2D> m_collider;
    engine::Handle<SpriteText> m_text;
    engine::Handle<UITextInput> m_textInput;
};

}

using ZR_Client::UI::Common::AnchorCanvas;
