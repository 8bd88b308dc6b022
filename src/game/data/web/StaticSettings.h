#pragma once

#include "game/data/web/ZRCryptoUtils.h"

namespace ZR_Core::Utils {

/// Initialises what the game logic needs from outside. The program calls Init once at start-up.
struct StaticSettings {
    static void Init(CryptoKeys keys);
};

}
