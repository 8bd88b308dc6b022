#pragma once

#include "game/data/kinds/Metagame.h"

// For sources that name an arena. A new one compiles them again, so headers include Metagame.h.

namespace ZR_Core::Enums {

FLAGS_VALUES(ArenaType, int32_t, Lindisfarne = 1, Paris = 2, Trollheim = 4, Breendalen = 8, Nemeton = 16, Ting = 32,
             TestingRoom = 64)

}
