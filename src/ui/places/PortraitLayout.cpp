#include "ui/places/PortraitLayout.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

DESCRIBE(PortraitLayout, Base<engine::Component>, _scale, _shift, _size)

void PortraitLayout::OnFrame() {
    const Vector2i display = engine::Screen::Current().Size();
    const bool isUpright = display.X * 3 < display.Y * 2;
    if (std::exchange(m_isUpright, isUpright) == isUpright) return;
    const float scale = isUpright ? _scale : 1, way = isUpright ? 1 : -1;
    if (const auto rectangle = GetObject().Get<engine::Rectangle>()) {
        const Vector2f position = rectangle->AnchoredPosition(), size = rectangle->SizeDelta();
        rectangle->SetAnchoredPosition({position.X + way * _shift.X, position.Y + way * _shift.Y});
        rectangle->SetSizeDelta({size.X + way * _size.X, size.Y + way * _size.Y});
        GetObject().SetLocalScale({scale, scale, 1});
    } else {
        GetObject().SetLocalPosition(GetObject().LocalPosition() + Vector3f(way * _shift.X, way * _shift.Y, 0));
        GetObject().SetLocalScale({scale, scale, scale});
    }
}

}
