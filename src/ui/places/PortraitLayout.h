#pragma once

#include "core/math/SmallVectors.h"
#include "engine/scene/Component.h"

namespace BX::Core::Engine {

/// Adapts its object to portrait displays, where screens are shown small with a lot of free space above and below:
/// enlarges the object, so that it is easy to touch, and moves it into the free space. The object can be a widget, or
/// something in front of the screens, such as a hero.
class PortraitLayout final : public engine::Component {
public:
    RECORD(PortraitLayout)

private:
    void OnFrame() override;

    float _scale = 1.6f;
    // Added to the position and to the size on portrait displays, in the same units. A window that is as wide as the
    // display has a negative `_size`, so that WindowMotion has room to enlarge it.
    Vector2f _shift, _size;
    bool m_isPortrait = false;
};

}

using BX::Core::Engine::PortraitLayout;
