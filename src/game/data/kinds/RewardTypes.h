#pragma once

#include "game/data/kinds/CardTypes.h"

// Include this only in files that refer to specific rewards: a new reward causes all of them to be recompiled. For all
// other files, CardTypes.h is enough: it declares RewardType without its values.

namespace ZR_Core::Enums {

ENUM_VALUES(RewardType, int32_t, ChangeResourceCount, IncreaseLevel, MaterialsSacks, RunesSacks, Materials, Runes,
            ComicsEpisode = 7, Valor, ThrowDicesAttempt, Blessing, Glyphs, Streak, VIPPoints, Cards, Ring, GlyphQueue,
            MoreTasks, Lottery, FastExpirience = 23, RandomCards, VillageValor, Trophies, Character, Medal, Chest,
            Choice, Smiley)

}
