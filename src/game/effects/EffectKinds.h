#pragma once

#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/EffectRules.h"

#include <optional>

class CharacterEffect;
class CharacterHuman;
class Character;

namespace ZR_Core {
struct EffectSyncData;

/// What all effects of a type do alike. EffectKinds.cpp has the table; what their descriptions say, EffectDescKind.
struct EffectKind {
    CharacterEffectType Type = NoEffect;
    CharacterEffectCategory Category{};
    ::TargetSelectionType TargetSelectionType{};
    EffectRules Rules{};
    ::DispelCategory DispelCategory{}; // none: nothing takes it away
    ::DispelType DispelType{};
    CharacterEffectType OriginalEffectType = NoEffect; // of a fatality: the ability that it is made of

    base::Ref<CharacterEffect> (*MakeEffect)() = nullptr; // null: there is no such effect
    base::Ref<EffectSyncData> (*MakeSyncData)() = nullptr;
    const base::RecordType& (*SyncDataType)() = nullptr;

    // What a description answers before its effect runs. Null where such descriptions have no answer.
    ActivationFailReason (*CantActivateReason)(const EffectBalanceDesc&, const CharacterHuman& owner) = nullptr;
    bool (*IsPulsationActive)(const EffectBalanceDesc&, const Character& owner) = nullptr; // it would do something now
    bool (*IsWasted)(const CharacterHuman& owner) = nullptr; // it heals, and nobody needs it

    uint64_t Offers = 0; // with the one figure of effects that only have a value (effects::Capabilities)

    bool Has(EffectRules rule) const { return HasAnyFlag(Rules, rule); }
    bool IsFatality() const { return OriginalEffectType != NoEffect; }

    /// Throws InvalidOperationException for a type without an effect.
    static const EffectKind& Of(CharacterEffectType type);
    static const EffectKind& Of(const EffectBalanceDesc& desc) { return Of(desc.CharacterEffectType); }
    /// Null for a type without an effect.
    static const EffectKind* Find(CharacterEffectType type);
};

}

using ZR_Core::EffectKind;
