#pragma once

#include "core/math/SmallVectors.h"
#include "engine/scene/Component.h"

namespace BX::Core::Engine {

/// Adapts its object to portrait displays, where screens are shown small with a lot of free space above and below:
/// enlarges the object, so that it is easy to touch, and moves it into the free space. The object can be a widget, or
/// something in front of the screens, such as a hero. It can also have another scale while the player doesn't use a
/// touchscreen.
class PortraitLayout final : public engine::Component {
public:
    RECORD(PortraitLayout)

private:
    void OnFrame() override;
    bool UpdateDeviceScale();
    void Move(float sign);

    float _scale = 1.6f;
    // An additional scale while the player uses a mouse, keyboard or gamepad: only fingers need large buttons.
    float _scaleWithoutTouch = 1;
    // Added to the object's position and size on portrait displays. To enlarge the contents of a window that is as wide
    // as the display, give it a negative `_size`: WindowMotion then scales the narrower window up to the full width.
    Vector2f _shift, _size;
    bool m_isPortrait = false;
    float m_deviceScale = 1;
};

}

using BX::Core::Engine::PortraitLayout;
