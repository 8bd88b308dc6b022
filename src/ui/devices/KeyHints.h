#pragma once

#include "core/events/Event.h"
#include "engine/assets/Sprite.h"

#include <map>

/// Tells players which keys to press. Keys go by their place on the keyboard, so their letters depend on the layout
/// that the player uses. While this object exists, the pictures of keys on all screens show them.
class KeyHints {
public:
    KeyHints();
    /// Replaces "{W}" with the letter on that key: "Z" on a French keyboard.
    static std::string Fill(std::string text);

private:
    void UpdatePictures();

    std::map<char32_t, base::Ref<engine::Sprite>> m_changed; // by the letters of an English keyboard
    Subscriptions m_subscriptions;
};
