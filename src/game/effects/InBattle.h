#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"

// Access to the battle around an effect, for the source files of effects.

namespace effects {

inline bool IsLocalBattleLogic() { return GameProgram().IsLocalBattleLogic(); }
inline bool IsRemoteBattleLogic() { return GameProgram().IsRemoteBattleLogic(); }
inline float Now() { return TimeManager::BattleHostTime(); }

/// Creates a hit whose damage comes from an effect, not from a weapon. `enemy` is the attacker.
PunchInfo NewHit(PunchType type, base::Ptr<Character> enemy, float damage);

}
