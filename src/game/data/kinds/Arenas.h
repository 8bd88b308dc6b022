#pragma once

#include "game/data/kinds/Metagame.h"

// Include this only in source files that refer to specific arenas. New arenas cause all of them to be recompiled, so
// headers include Metagame.h instead.

namespace ZR_Core::Enums {

FLAGS_VALUES(ArenaType, int32_t, Lindisfarne = 1, Paris = 2, Trollheim = 4, Breendalen = 8, Nemeton = 16, Ting = 32,
             TestingRoom = 64)

}
