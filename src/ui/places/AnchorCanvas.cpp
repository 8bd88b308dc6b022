/*
 * Bind works out the object's local position on each axis from the half-size of the canvas above
 * and the offsets, then writes it back. It runs when the component is enabled and when that canvas
 * changes. It first looks up which kind of component the object has, since this decides what Wrap
 * stretches: the scale, the canvas extents, the text frame or the field length. The canvas must
 * already be in m_parent, which FindParentCanvas can fill.
 */
#include "ui/places/AnchorCanvas.h"

#include "base/Describe.h"
#include "core/diagnostics/Assert.h"

namespace ZR_Client::UI::Common {

DESCRIBE(AnchorCanvas, Base<engine::Component>, OffsetLeft, OffsetRight, OffsetTop, OffsetBottom, m_parent,
         m_anchorHorizontalType, m_anchorVerticalType, OPERATION(OnParentBoundsChange))

void AnchorCanvas::OnEnabled() { Bind(/*keepsOffsets*/ true); }

/// A canvas also calls this on its own object, which is anchored to the canvas above.
void AnchorCanvas::OnParentBoundsChange(engine::Handle<engine::SceneObject> canvas) {
    if (canvas != engine::Handle(GetObject())) Bind(/*keepsOffsets*/ true);
}

bool AnchorCanvas::FindParentCanvas() {
    // The search starts at the parent because the object can have a SpaceCanvas itself, which must
    // not become its own anchor.
    const auto parent = GetObject().Parent();
    if (const auto found = parent ? parent->GetInParents<SpaceCanvas>(engine::Inactive::Included) : nullptr)
        m_parent = found;
    return bool(m_parent);
}

// ---- The object's component

void AnchorCanvas::TryFindBounds() {
    const engine::SceneObject& object = GetObject();
    m_canvas = nullptr;
    m_collider = nullptr;
    m_text = nullptr;
    m_textInput = nullptr;
    // The first component found wins and ends the search, so the handles after it are not
    // assigned. That is why they are cleared above: a handle from an earlier call would otherwise
    // remain.
    if ((m_sprite = object.Get<engine::SpriteRenderer>()) || (m_canvas = object.Get<SpaceCanvas>()) ||
        (m_collider = object.Get<engine::BoxCollider2D>()) || (m_text = object.Get<SpriteText>()))
        return;
    m_textInput = object.Get<UITextInput>();
}

engine::Bounds AnchorCanvas::GetBounds() const {
    if (m_canvas) return m_canvas->GetBounds();
    if (m_collider) return m_collider->Box();
    if (const auto renderer = GetObject().Get<engine::Renderer>()) return renderer->Box();
    BX::Core::Assert::Throw("Wrong! GetBounds created new bounds");
    return {};
}

Vector2f AnchorCanvas::GetTextFrameSize() const {
    const auto& data = m_text->Data();
    const Vector3f scale = GetObject().Scale();
    const Vector2f texel = data.Font ? data.Font->TexelSize : Vector2f();
    // Without a font the size is 0, and Stretch then leaves the frame as it is.
    return {texel.X * float(data.TextFrameWidth) * scale.X, texel.Y * float(data.TextFrameHeight) * scale.Y};
}

Vector2f AnchorCanvas::TextFrameCorner(float fraction) const {
    const Vector3f position = GetObject().LocalPosition();
    const Vector2f size = GetTextFrameSize();
    return {position.X + size.X * fraction, position.Y + size.Y * fraction};
}

// ---- Position

void AnchorCanvas::Bind(bool keepsOffsets) {
    const auto& camera = SpaceCanvas::GetCamera();
    // Nothing has changed at this point, so without a canvas or camera the object keeps its place
    // and its offsets.
    if (!m_parent || !camera) return;
    TryFindBounds();
    // Stays 0 if the offsets are kept, so they are measured to the object's position and not to
    // its edge.
    Vector3f ownExtents;
    if (!keepsOffsets) {
        OffsetLeft = OffsetRight = OffsetTop = OffsetBottom = 0;
        if (m_sprite || m_canvas || m_collider) ownExtents = GetBounds().Extents;
    }
    engine::SceneObject& object = GetObject();
    Vector3f position = object.LocalPosition(), scale = object.LocalScale();
    const Vector3f canvasExtents = m_parent->GetBounds().Extents;
    switch (m_anchorHorizontalType) {
    // With a canvas half-width of 5 and OffsetLeft 1, X becomes -4. After a reset, an object with
    // a half-width of 0.5 gets -4.5, so its left edge lies on that of the canvas.
    case AnchorHorizontalType::Left: position.X = -canvasExtents.X + ownExtents.X + OffsetLeft; break;
    case AnchorHorizontalType::Right: position.X = canvasExtents.X - ownExtents.X - OffsetRight; break;
    case AnchorHorizontalType::Wrap:
        // With a half-width of 5 and offsets of 1 and 2, the span goes from -4 to 3: its length is
        // 7 and its middle -0.5.
        position.X = WrapHorizontally({-canvasExtents.X + OffsetLeft, canvasExtents.X - OffsetRight}, scale);
        break;
    default: break;
    }
    switch (m_anchorVerticalType) {
    case AnchorVerticalType::Top: position.Y = canvasExtents.Y - ownExtents.Y - OffsetTop; break;
    case AnchorVerticalType::Bottom: position.Y = -canvasExtents.Y + ownExtents.Y + OffsetBottom; break;
    case AnchorVerticalType::Wrap:
        position.Y = WrapVertically({-canvasExtents.Y + OffsetBottom, canvasExtents.Y - OffsetTop}, scale);
        break;
    default: break;
    }
    // This assumes a camera at X = Y = 0. Otherwise, a coordinate without an anchor would change each time.
    const Vector3f cameraPosition = camera->GetObject().Position();
    object.SetLocalPosition({position.X - cameraPosition.X, position.Y - cameraPosition.Y, position.Z});
    // Texts and input fields are stretched through their frame or field length, so their scale is
    // left alone.
    if (!m_text && !m_textInput) object.SetLocalScale(scale);
}

/// Returns the scale at which the object has this length. Objects without a size, such as a sprite that isn't loaded
/// yet, keep their scale.
static float Stretch(float scale, float length, float current) {
    // Scale 2 at a current length of 4 becomes 3 for a length of 6. Only the ratio counts, so the
    // scale can be local although the lengths are measured in world space.
    return current > 0 ? scale * length / current : scale;
}

float AnchorCanvas::WrapHorizontally(Span span, Vector3f& scale) {
    if (m_textInput) {
        m_textInput->SetFieldLength(std::trunc(span.Length()));
        m_textInput->FitInputLabelsFrameWidth();
        // The field extends to the right from its label, so it is placed at the left edge and not
        // in the middle.
        return span.From;
    }
    if (m_canvas) {
        m_canvas->SetBoundsExtends(span.Length() / 2, m_canvas->GetBounds().Extents.Y, m_parent->GetBounds().Extents.Z);
    } else if (m_text) {
        const auto& data = m_text->Data();
        m_text->SetTextFrameWidth(int32_t(Stretch(float(data.TextFrameWidth), span.Length(), GetTextFrameSize().X)));
        // Without a text frame, the text is placed at the left edge of the span.
        if (!data.EnableTextFrame) return span.From;
    } else {
        scale.X = Stretch(scale.X, span.Length(), GetBounds().Size().X);
    }
    return span.Middle();
}

/// Unlike in WrapHorizontally, texts are moved twice as far from the canvas's centre, and text frames get twice the
/// length. Designers have to allow for this in the offsets.
float AnchorCanvas::WrapVertically(Span span, Vector3f& scale) {
    if (m_canvas) {
        m_canvas->SetBoundsExtends(m_canvas->GetBounds().Extents.X, span.Length() / 2, m_parent->GetBounds().Extents.Z);
    } else if (m_text) {
        const auto& data = m_text->Data();
        // For a span from -3 to 5, the length is 8 and the middle 1. A text with a frame is
        // stretched to 16 and placed at Y = 2.
        const float length = data.EnableTextFrame ? span.Length() * 2 : span.Length();
        m_text->SetTextFrameHeight(int32_t(Stretch(float(data.TextFrameHeight), length, GetTextFrameSize().Y)));
        return span.Middle() * 2;
    } else {
        scale.Y = Stretch(scale.Y, span.Length(), GetBounds().Size().Y);
    }
    return span.Middle();
}

}
