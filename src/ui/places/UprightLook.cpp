/*
 * Enlarges and shifts an object when the display becomes upright, and undoes both when it becomes
 * wide again. The shift is relative to the current place, so it may be applied only once per
 * change, which the stored flag ensures.
 */
#include "ui/places/UprightLook.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine {

DESCRIBE(UprightLook, Base<engine::Component>, _scale, _shift)

void UprightLook::OnFrame() {
    const Vector2i display = engine::Screen::Current().Size();
    // Narrower than 2:3: 900 x 1600 gives 2700 < 3200 and is upright.
    const bool isUpright = display.X * 3 < display.Y * 2;
    if (std::exchange(m_isUpright, isUpright) == isUpright) return;
    const float scale = isUpright ? _scale : 1;
    // The negated shift takes back the one added before.
    const Vector2f shift = isUpright ? _shift : Vector2f{-_shift.X, -_shift.Y};
    if (const auto rectangle = GetObject().Get<engine::Rectangle>()) {
        const Vector2f place = rectangle->AnchoredPosition();
        rectangle->SetAnchoredPosition({place.X + shift.X, place.Y + shift.Y});
        GetObject().SetLocalScale({scale, scale, 1});
    } else {
        GetObject().SetLocalPosition(GetObject().LocalPosition() + Vector3f(shift.X, shift.Y, 0));
        GetObject().SetLocalScale({scale, scale, scale});
    }
}

}
