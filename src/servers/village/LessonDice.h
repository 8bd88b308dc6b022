#pragma once

#include "base/Record.h"

namespace GameServers {

/// The results of a player's first dice in the great hall's tutorial lesson.
struct LessonDice {
    int32_t Health = 1, Damage = 1, Ability1 = 1, Ability2 = 1;
    RECORD(LessonDice)
};

}
