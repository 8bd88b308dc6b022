#pragma once

#include "core/events/Event.h"
#include "ui/touch/Control.h"

/// Reports presses on all screens, with fingers, the mouse, keys or gamepads. Locked and disabled controls can't be
/// pressed.
struct Presses {
    static inline ActionNative<BX::Core::Engine::UILegacy::Control&> EventDown;
};
