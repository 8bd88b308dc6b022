#pragma once

#include "core/math/SmallVectors.h"
#include "engine/scene/Component.h"

namespace BX::Core::Engine {

/// On a display that is much higher than wide screens are shown small, and much room is left above and below. There its
/// object is larger, so that fingers hit it, and stands where it has that room. It is a widget, or something before the
/// screens, such as a hero.
class UprightLook final : public engine::Component {
public:
    RECORD(UprightLook)

private:
    void OnFrame() override;

    float _scale = 1.6f;
    Vector2f _shift; // from its place on other displays, in its own units
    Vector2f _size;  // more than there: below 0 where it is as wide as the display, and scrolls
    bool m_isUpright = false;
};

}

using BX::Core::Engine::UprightLook;
