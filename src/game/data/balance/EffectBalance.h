#pragma once

#include "game/data/kinds/EffectGroups.h"
#include "game/data/records/SharedRecord.h"

namespace ZR_Core {

/// Ignore: the character can rob houses during the effect. Block: it can't. Pause: it can, and the effect pauses
/// meanwhile.
ENUM(CharacterEffectInteractType, int32_t, Ignore, Block, Pause)

/// An effect's settings, defined by designers. The type of the effect determines the derived class.
struct EffectBalanceDesc : SharedRecord {
    CharacterEffectInteractType InteractType = CharacterEffectInteractType::Ignore;
    ::CharacterEffectType CharacterEffectType = NoEffect;
    RECORD(EffectBalanceDesc)
};

/// Creates settings with default values. Throws NotImplementedException if the type has no class.
base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type);

}
