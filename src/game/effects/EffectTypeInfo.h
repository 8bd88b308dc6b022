#pragma once

#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/EffectRules.h"

#include <optional>

class CharacterEffect;
class CharacterHuman;
class Character;

namespace ZR_Core {
struct EffectSyncData;

/// The common behaviour of all effects of a type. The table of types is in the source file. See EffectDescTypeInfo for
/// what the descriptions of these effects have in common.
struct EffectTypeInfo {
    CharacterEffectType Type = NoEffect;
    CharacterEffectCategory Category{};
    ::TargetSelectionType TargetSelectionType{};
    EffectRules Rules{};
    ::DispelCategory DispelCategory{}; // empty if nothing can remove the effect
    ::DispelType DispelType{};
    CharacterEffectType OriginalEffectType = NoEffect; // for fatalities: the ability that they are based on

    base::Ref<CharacterEffect> (*MakeEffect)() = nullptr;
    base::Ref<EffectSyncData> (*MakeSyncData)() = nullptr;
    const base::RecordType& (*SyncDataType)() = nullptr;

    // Called before an effect is activated. `owner` is the character who would activate it. The last two functions are
    // null for types without such a check.
    ActivationFailReason (*CantActivateReason)(const EffectBalanceDesc&, const CharacterHuman& owner) = nullptr;
    /// True if the effect would be useful now. Buttons pulse to show this.
    bool (*IsPulsationActive)(const EffectBalanceDesc&, const Character& owner) = nullptr;
    bool (*IsWasted)(const CharacterHuman& owner) = nullptr; // true if it heals and no target is injured

    /// For a CharacterEffectBonus: what its value applies to, as bits of effects::Capabilities.
    uint64_t Offers = 0;

    bool Has(EffectRules rule) const { return HasAnyFlag(Rules, rule); }
    bool IsFatality() const { return OriginalEffectType != NoEffect; }

    /// Throws InvalidOperationException if no effect has this type.
    static const EffectTypeInfo& Of(CharacterEffectType type);
    static const EffectTypeInfo& Of(const EffectBalanceDesc& desc) { return Of(desc.CharacterEffectType); }
    /// Returns null if no effect has this type.
    static const EffectTypeInfo* Find(CharacterEffectType type);
};

}

using ZR_Core::EffectTypeInfo;
