#include "game/data/balance/Effects.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(EffectBalanceDesc, InteractType, CharacterEffectType)

base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type) {
    auto desc = base::Make<EffectBalanceDesc>();
    desc->CharacterEffectType = type;
    return desc;
}

}
