/*
 * Sorts battle states, teams and interactive objects into the groups that battle rules ask about.
 * BattleFinishing counts both as battlable and as a finish, so those two tests aren't opposites.
 */
#include "game/battle/BattleKinds.h"

#include "base/Errors.h"

namespace ZR_Core::Enums {

bool IsWait(BattleSessionState state) {
    return state == BattleSessionState::WaitPlayers || state == BattleSessionState::WaitStartBattle ||
           state == BattleSessionState::BattlePaused;
}

bool IsBattlable(BattleSessionState state) {
    return state == BattleSessionState::Battle || state == BattleSessionState::BattleFinishing;
}

bool IsAnyFinish(BattleSessionState state) {
    return state == BattleSessionState::BattleFinishing || state == BattleSessionState::BattleFinished;
}

// The enumeration values are flags, 1, 2 and 4, and can't serve as indexes themselves. A
// combination such as Team1 with Team2, value 3, matches no case and throws.
int32_t ToIndex(TeamType type) {
    switch (type) {
    case TeamType::Team1: return 0;
    case TeamType::Team2: return 1;
    case TeamType::Neutral: return 2;
    default: throw base::Exception("Unknown team " + base::EnumText(type));
    }
}

bool IsVisibleOnMap(InteractiveType type) {
    return type == InteractiveType::Keygate || type == InteractiveType::Fireplace ||
           type == InteractiveType::ThorHammer;
}

}
