#pragma once

#include "core/events/Event.h"
#include "engine/input/KeysAndButtons.h"

#include <string>

namespace engine {

/// What is printed on the keys, in the keyboard layout that the player uses.
struct KeyNames {
    /// The small letter on a letter key: 'z' for Key::W on a French keyboard. Alphabets other than the Latin one give
    /// the English letter, which such keyboards also show.
    static char32_t LetterOf(Key key);

    /// Raised when the player switches to another layout.
    [[clang::no_destroy]] static inline ActionNative<> EventChanged;
};

}
