/*
 * Switches an object between two layouts by polling the display each frame. Position and size
 * change by adding or subtracting fixed amounts, so they move only when the orientation flips; the
 * scale is computed afresh from the orientation and the input device.
 */
#include "ui/places/PortraitLayout.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"
#include "ui/devices/CursorController.h"

namespace BX::Core::Engine {

DESCRIBE(PortraitLayout, Base<engine::Component>, _scale, _scaleWithoutTouch, _shift, _size)

void PortraitLayout::OnFrame() {
    const Vector2i display = engine::Screen::Current().Size();
    // Narrower than 2:3, in whole numbers: 1080 x 1920 gives 3240 < 3840 and is portrait, but 1000
    // x 1500 is not.
    const bool isPortrait = display.X * 3 < display.Y * 2;
    const bool isResized = UpdateDeviceScale();
    // The flag starts as false, so a display that is wide from the start moves nothing.
    if (std::exchange(m_isPortrait, isPortrait) != isPortrait)
        Move(isPortrait ? 1 : -1);
    else if (!isResized)
        return;
    const float scale = (isPortrait ? _scale : 1) * m_deviceScale;
    // A widget is flat, so its depth keeps the scale 1.
    GetObject().SetLocalScale({scale, scale, GetObject().Get<engine::Rectangle>() ? 1 : scale});
}

/// Waits until no finger touches the display, because a button must not move away from the finger that presses it.
bool PortraitLayout::UpdateDeviceScale() {
    if (_scaleWithoutTouch == 1 || !CursorController::Inited() || !engine::Input::Current().Touches().empty())
        return false;
    const float scale = CursorController::Instance().IsKeyboardGamepadPresent() ? _scaleWithoutTouch : 1;
    // True only if the scale differs from the stored one, so that OnFrame can skip unchanged
    // frames.
    return std::exchange(m_deviceScale, scale) != scale;
}

// A sign of 1 applies the shift and -1 takes it back. The calls must alternate, or the object
// drifts.
void PortraitLayout::Move(float sign) {
    if (const auto rectangle = GetObject().Get<engine::Rectangle>()) {
        const Vector2f position = rectangle->AnchoredPosition(), size = rectangle->SizeDelta();
        rectangle->SetAnchoredPosition({position.X + sign * _shift.X, position.Y + sign * _shift.Y});
        rectangle->SetSizeDelta({size.X + sign * _size.X, size.Y + sign * _size.Y});
    } else {
        GetObject().SetLocalPosition(GetObject().LocalPosition() + Vector3f(sign * _shift.X, sign * _shift.Y, 0));
    }
}

}
