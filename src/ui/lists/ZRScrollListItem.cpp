#include "ui/lists/ZRScrollListItem.h"

#include "base/Describe.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Rectangle.h"

namespace ZR_Client::UI::Common {

DESCRIBE(ZRScrollListItem, Base<UIScrollListItem>, m_boundsRootObject)
DESCRIBE(CanvasScrollItem, Base<ZRScrollListItem>, m_canvas)

void ZRScrollListItem::UpdateBounds() { m_bounds = Measure(BoundsRoot()); }

void CanvasScrollItem::UpdateBounds() {
    const Vector2f canvas = m_canvas->Get<engine::Rectangle>()->Size();
    const engine::Sprite& sprite = *m_boundsRootObject->Get<engine::SpriteRenderer>()->Sprite;
    m_boundsRootObject->SetLocalScale({canvas.X * sprite.PixelsPerUnit / static_cast<float>(sprite.Size.X),
                                       canvas.Y * sprite.PixelsPerUnit / static_cast<float>(sprite.Size.Y), 1});
    ZRScrollListItem::UpdateBounds();
}

}
