#pragma once

#include "game/data/kinds/EffectGroups.h"
#include "game/data/records/SharedRecord.h"

namespace ZR_Core {

/// How an effect meets the interactions of the character that has it.
ENUM(CharacterEffectInteractType, int32_t, Ignore, Block, Pause)

/// What designers decide about an effect. The kind of the effect decides the class.
struct EffectBalanceDesc : SharedRecord {
    CharacterEffectInteractType InteractType = CharacterEffectInteractType::Ignore;
    ::CharacterEffectType CharacterEffectType = NoEffect;
    RECORD(EffectBalanceDesc)
};

/// With the values of a new one. Throws NotImplementedException for a kind without an effect.
base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type);

}
