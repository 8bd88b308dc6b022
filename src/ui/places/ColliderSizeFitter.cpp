#include "ui/places/ColliderSizeFitter.h"

#include "base/Describe.h"
#include "engine/ui/Canvas.h"

namespace ZR_Client::UI::Common {

DESCRIBE(RectangleFitter, Base<engine::Component>, m_transform, m_left, m_right, m_top, m_bottom)
DESCRIBE(ColliderSizeFitter, Base<RectangleFitter>)
DESCRIBE(ColliderSizeFitter2D, Base<RectangleFitter>)

void RectangleFitter::Fit() {
    if (!m_transform) return;
    const engine::Rect area = m_transform->Area();
    if (std::exchange(m_fitted, area) == area) return;
    const Vector2f center = area.At(0.5f, 0.5f), size = area.Size();
    constexpr float unit = 1 / engine::Canvas::UnitsPerUnit;
    SetBox({((m_right - m_left) * 0.5f + center.X) * unit, ((m_top - m_bottom) * 0.5f + center.Y) * unit},
           {(m_left + m_right + size.X) * unit, (m_top + m_bottom + size.Y) * unit});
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
