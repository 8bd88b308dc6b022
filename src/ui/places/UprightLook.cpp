#include "ui/places/UprightLook.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

DESCRIBE(UprightLook, Base<engine::Component>, _scale, _shift)

void UprightLook::OnFrame() {
    const Vector2i display = engine::Screen::Current().Size();
    const bool isUpright = display.X * 3 < display.Y * 2;
    if (std::exchange(m_isUpright, isUpright) == isUpright) return;
    const float scale = isUpright ? _scale : 1, way = isUpright ? 1 : -1;
    const auto rectangle = GetObject().Get<engine::Rectangle>();
    const Vector2f place = rectangle->AnchoredPosition();
    rectangle->SetAnchoredPosition({place.X + _shift.X * way, place.Y + _shift.Y * way});
    GetObject().SetLocalScale({scale, scale, 1});
}

}
