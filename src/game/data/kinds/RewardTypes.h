#pragma once

#include "game/data/kinds/CardTypes.h"

// For sources that name one. A new one compiles them again, so headers include CardTypes.h.

namespace ZR_Core::Enums {

ENUM_VALUES(RewardType, int32_t, ChangeResourceCount, IncreaseLevel, MaterialsSacks, RunesSacks, Materials, Runes,
            ComicsEpisode = 7, Valor, ThrowDicesAttempt, Blessing, Glyphs, Streak, VIPPoints, Cards, Ring, GlyphQueue,
            MoreTasks, Lottery, FastExpirience = 23, RandomCards, VillageValor, Trophies, Character, Medal, Chest,
            Choice, Smiley)

}
