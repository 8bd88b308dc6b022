#pragma once

#include "base/Record.h"

namespace StandIn {

/// What the first dice show that a player throws while the great hall teaches it.
struct LessonDice {
    int32_t Health = 1, Damage = 1, Ability1 = 1, Ability2 = 1;
    RECORD(LessonDice)
};

}
