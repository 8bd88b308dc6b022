#pragma once

#include "core/events/Event.h"
#include "engine/input/KeysAndButtons.h"

#include <string>

namespace engine {

/// The labels of the keys in the player's keyboard layout.
struct KeyNames {
    /// Returns the lowercase letter on a key: 'z' for Key::W on a French keyboard. For non-Latin layouts, returns the
    /// English letter, which such keyboards also show.
    static char32_t LetterOf(Key key);

    /// Raised when the player switches the keyboard layout.
    [[clang::no_destroy]] static inline ActionNative<> EventChanged;
};

}
