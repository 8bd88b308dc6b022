#pragma once

#include "game/data/balance/Effects.h"
#include "game/effects/EffectRules.h"

#include <optional>

class CharacterEffect;
class CharacterHuman;
class Character;

namespace ZR_Core {
struct EffectSyncData;

/// Seconds that the hits of a character take off the cooldown of his ability.
struct CooldownDecrease {
    float Hit = 0;
    float BlockedHit = 0;
};

/// What all effects of a type have in common. EffectKinds.cpp has the table.
struct EffectKind {
    CharacterEffectType Type = CharacterEffectType::None;
    CharacterEffectCategory Category{};
    ::TargetSelectionType TargetSelectionType{};
    EffectRules Rules{};
    ::DispelCategory DispelCategory{}; // none: nothing takes it away
    ::DispelType DispelType{};
    CharacterEffectType OriginalEffectType = CharacterEffectType::None; // of a fatality: the ability that it is made of

    base::Ref<CharacterEffect> (*MakeEffect)() = nullptr; // null: there is no such effect
    base::Ref<EffectBalanceDesc> (*MakeBalanceDesc)() = nullptr;
    base::Ref<EffectSyncData> (*MakeSyncData)() = nullptr;
    const base::RecordType& (*BalanceDescType)() = nullptr;
    const base::RecordType& (*SyncDataType)() = nullptr;

    // What a description answers before its effect runs. Null where such descriptions have no answer.
    ActivationFailReason (*CantActivateReason)(const EffectBalanceDesc&, const CharacterHuman& owner) = nullptr;
    bool (*IsPulsationActive)(const EffectBalanceDesc&, const Character& owner) = nullptr; // it would do something now
    base::Ref<EffectBalanceDesc> (*DirectBalanceDesc)(const EffectBalanceDesc&) = nullptr; // cast on whom it hits
    CooldownDecrease (*GetCooldownDecrease)(const EffectBalanceDesc&) = nullptr;
    float (*DamagePower)(const EffectBalanceDesc&) = nullptr;

    // The one figure of effects that only have a value, and what they offer with it (effects::Capabilities).
    float (*Percentage)(const EffectBalanceDesc&) = nullptr;
    bool (*IsSummable)(const EffectBalanceDesc&) = nullptr; // null: yes
    uint64_t Offers = 0;

    bool Has(EffectRules rule) const { return HasAnyFlag(Rules, rule); }
    bool IsFatality() const { return OriginalEffectType != CharacterEffectType::None; }

    /// Throws InvalidOperationException for a type without an effect.
    static const EffectKind& Of(CharacterEffectType type);
    static const EffectKind& Of(const EffectBalanceDesc& desc) { return Of(desc.CharacterEffectType); }
    /// Null for a type without an effect.
    static const EffectKind* Find(CharacterEffectType type);
};

/// Of two effects that a character can't have both: 1 when the first stays, -1 when the second does, and 0 when they
/// have nothing to do with each other.
int32_t CompareTo(const EffectBalanceDesc& desc, const EffectBalanceDesc& other);

}

using ZR_Core::EffectKind;
