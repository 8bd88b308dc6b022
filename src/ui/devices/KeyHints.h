#pragma once

#include "core/events/Event.h"
#include "engine/assets/Sprite.h"

#include <map>

/// Shows players which keys to press. Keys are identified by their position, so the letters depend on the keyboard
/// layout. While this object exists, the pictures of keys on all screens are adapted to the layout.
class KeyHints {
public:
    KeyHints();
    /// Replaces placeholders such as "{W}" with the letter on that key, for example "Z" on a French keyboard.
    static std::string InsertKeys(std::string text);

private:
    void UpdatePictures();

    std::map<char32_t, base::Ref<engine::Sprite>> m_pictures; // by English letter
    Subscriptions m_subscriptions;
};
