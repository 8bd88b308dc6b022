/*
 * Describes EffectBalanceDesc by two fields, its interaction and character effect types.
 */
#include "game/data/balance/Effects.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(EffectBalanceDesc, InteractType, CharacterEffectType)

}
