#pragma once

#include "game/data/kinds/CardTypes.h"

// Include this only in source files that refer to specific rewards. New rewards cause all of them to be recompiled, so
// headers include CardTypes.h instead.

namespace ZR_Core::Enums {

ENUM_VALUES(RewardType, int32_t, ChangeResourceCount, IncreaseLevel, MaterialsSacks, RunesSacks, Materials, Runes,
            ComicsEpisode = 7, Valor, ThrowDicesAttempt, Blessing, Glyphs, Streak, VIPPoints, Cards, Ring, GlyphQueue,
            MoreTasks, Lottery, FastExpirience = 23, RandomCards, VillageValor, Trophies, Character, Medal, Chest,
            Choice, Smiley)

}
