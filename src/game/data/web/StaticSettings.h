#pragma once

#include "game/data/web/ZRCryptoUtils.h"

namespace ZR_Core::Utils {

/// What the game logic needs of the outside. The program calls Init once, at start.
struct StaticSettings {
    static void Init(CryptoKeys keys);
};

}
