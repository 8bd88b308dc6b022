#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"

// The battle around an effect, for the sources of effects.

namespace effects {

inline bool IsLocalBattleLogic() { return Main().IsLocalBattleLogic(); }
inline bool IsRemoteBattleLogic() { return Main().IsRemoteBattleLogic(); }
inline float Now() { return TimeManager::BattleHostTime(); }

/// Damage that an effect does by itself.
PunchInfo NewHit(PunchType type, base::Ptr<Character> enemy, float damage);

}
