#include "ui/places/ColliderSizeFitter.h"

#include "base/Describe.h"

namespace ZR_Client::UI::Common {

DESCRIBE(RectangleFitter, Base<engine::Component>, m_transform, m_left, m_right, m_top, m_bottom)
DESCRIBE(ColliderSizeFitter, Base<RectangleFitter>)
DESCRIBE(ColliderSizeFitter2D, Base<RectangleFitter>)

/// Resizes the collider immediately, since a finger can be about to touch it. If the size depends on a layout, this
/// happens in the next frame instead: otherwise, the layout would be updated again for each new rectangle.
void RectangleFitter::OnEnabled() {
    if (const auto size = m_transform ? m_transform->SizeByAnchors() : std::nullopt) Fit(*size);
}

/// The collider can be on the canvas or outside of it, where one unit is a hundred units of the canvas.
void RectangleFitter::Fit(Vector2f size) {
    const Vector2f pivot = m_transform->Pivot();
    const engine::Rect area{{-size.X * pivot.X, -size.Y * pivot.Y}, {size.X * (1 - pivot.X), size.Y * (1 - pivot.Y)}};
    const float unit = m_transform->GetObject().Scale().X / GetObject().Scale().X;
    const engine::Rect box{{(area.Min.X - m_left) * unit, (area.Min.Y - m_bottom) * unit},
                           {(area.Max.X + m_right) * unit, (area.Max.Y + m_top) * unit}};
    if (m_fittedBox != box) SetBox(box.PointAt(0.5f, 0.5f), box.Size());
    m_fittedBox = box;
}

void ColliderSizeFitter::SetBox(Vector2f center, Vector2f size) const {
    const auto box = GetObject().Get<engine::BoxCollider>();
    box->SetCenter({center.X, center.Y, box->Center().Z});
    box->SetSize({size.X, size.Y, box->Size().Z});
}

void ColliderSizeFitter2D::SetBox(Vector2f center, Vector2f size) const {
    const auto box = GetObject().Get<engine::BoxCollider2D>();
    box->Offset = center;
    box->Size = size;
}

}
