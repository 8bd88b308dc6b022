/*
 * Describes the two fields that the effect settings classes inherit.
 */
#include "game/data/balance/EffectBalance.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(EffectBalanceDesc, InteractType, CharacterEffectType)

}
