#include "ui/places/PortraitLayout.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

DESCRIBE(PortraitLayout, Base<engine::Component>, _scale, _shift, _size)

void PortraitLayout::OnFrame() {
    const Vector2i display = engine::Screen::Current().Size();
    const bool isPortrait = display.X * 3 < display.Y * 2;
    if (std::exchange(m_isPortrait, isPortrait) == isPortrait) return;
    const float scale = isPortrait ? _scale : 1, sign = isPortrait ? 1 : -1;
    if (const auto rectangle = GetObject().Get<engine::Rectangle>()) {
        const Vector2f position = rectangle->AnchoredPosition(), size = rectangle->SizeDelta();
        rectangle->SetAnchoredPosition({position.X + sign * _shift.X, position.Y + sign * _shift.Y});
        rectangle->SetSizeDelta({size.X + sign * _size.X, size.Y + sign * _size.Y});
        GetObject().SetLocalScale({scale, scale, 1});
    } else {
        GetObject().SetLocalPosition(GetObject().LocalPosition() + Vector3f(sign * _shift.X, sign * _shift.Y, 0));
        GetObject().SetLocalScale({scale, scale, scale});
    }
}

}
