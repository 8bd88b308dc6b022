#pragma once

#include "game/data/web/ZRCryptoUtils.h"

namespace ZR_Core::Utils {

/// Initialises the game logic's cryptography and web requests. The program calls Init once at start-up.
struct StaticSettings {
    static void Init(CryptoKeys keys);
};

}
