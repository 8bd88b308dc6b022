#pragma once

#include "core/events/Event.h"
#include "ui/touch/Control.h"

/// What is pressed on any screen, by fingers, mouse, keys or a gamepad. What is closed or switched off can't be.
struct Presses {
    static inline ActionNative<BX::Core::Engine::UILegacy::Control&> EventDown;
};
