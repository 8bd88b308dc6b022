#pragma once

#include "game/effects/CharacterEffect.h"
#include "protocol/core/CommandBases.h"

// Messages about the effects of a battle. Most of them call a method of an effect: the comments in
// ICharacterEffectListener say which.

namespace ZR_MultiplayerCore {

/// The common part of these messages, which identifies the effect.
struct CmdCharacterEffectDesc : CmdDesc {
    uint32_t EffectUid = 0;
    uint32_t OwnerUid = 0;
    uint32_t TargetUid = 0;
    ::CharacterEffectType CharacterEffectType{};
    ::CharacterEffectCategory CharacterEffectCategory{};
    ::TargetSelectionType TargetSelectionType{}; ///< whether the owner or the target has the effect
    WIRE_RECORD(CmdCharacterEffectDesc)

    /// Set by the first report of TryGetCharacterEffect. Suppresses all further reports.
    static inline bool ReportAlreadySaved = false;

    void Populate(const CharacterEffect& effect);
    /// The character with the effect, or null if they aren't in the battle.
    base::Ptr<CharacterHuman> GetEffectTarget() const;
    /// The character's effect of this category and type. Active effects are preferred to finished ones.
    base::Ptr<CharacterEffect> GetCharacterEffectTry() const;
    /// Finds the effect by its UID. If that fails, finds it by its character, and reports this once. Returns null if
    /// the effect isn't a T, which is a class or a capability.
    template <class T> base::Ptr<T> TryGetCharacterEffect() const {
        return static_cast<T*>(Find([](CharacterEffect& effect) { return EffectAs<T>(effect); }, typeid(T)));
    }

protected:
    CmdCharacterEffectDesc() = default;

private:
    template <class T> static void* EffectAs(CharacterEffect& effect) {
        if constexpr (std::derived_from<T, CharacterEffect>)
            return dynamic_cast<T*>(&effect);
        else
            return effect.As<T>();
    }
    void* Find(void* (*as)(CharacterEffect&), const std::type_info& type) const;
};

// ---- All effects

struct CmdCharacterEffectFinishedDesc : CmdCharacterEffectDesc {
    float FinishTime = 0;
    FinishMode Mode{};
    WIRE_RECORD(CmdCharacterEffectFinishedDesc)
};

struct CmdCharacterEffectSecondaryEffectTriggeredDesc : CmdCharacterEffectDesc {
    WIRE_RECORD(CmdCharacterEffectSecondaryEffectTriggeredDesc)
};

struct CmdCharacterEffectLateCooldownStartedDesc : CmdCharacterEffectDesc {
    float CooldownStartTime = 0;
    WIRE_RECORD(CmdCharacterEffectLateCooldownStartedDesc)
};

struct CmdCharacterEffectSyncRotationDesc : CmdCharacterEffectDesc {
    Quaternion Rotation;
    WIRE_RECORD(CmdCharacterEffectSyncRotationDesc)
};

/// A character's hit starts an effect on its victim. That effect doesn't exist yet, so the message describes the
/// attacker's effect that casts it: the primary one.
struct CmdCharacterEffectCastDesc : CmdDesc {
    uint32_t AttackerUID = 0;
    uint32_t TargetUID = 0;
    int32_t PrimaryEffectLevel = 0;
    ::CharacterEffectType PrimaryEffectType{};
    ::CharacterEffectCategory PrimaryEffectCategory{};
    float ActivateTime = 0;
    WIRE_RECORD(CmdCharacterEffectCastDesc)
};

// ---- Groups of effects

struct CmdCharacterEffectInvisibilityStateChangedDesc : CmdCharacterEffectDesc {
    bool State = false;
    WIRE_RECORD(CmdCharacterEffectInvisibilityStateChangedDesc)
};

struct CmdCharEffectSyncInvisibilityEffectPositionDesc : CmdCharacterEffectDesc {
    Vector3f Position;
    WIRE_RECORD(CmdCharEffectSyncInvisibilityEffectPositionDesc)
};

struct CmdCharacterEffectAuraAppliedDesc : CmdCharacterEffectDesc {
    BXList<uint32_t> Targets;
    WIRE_RECORD(CmdCharacterEffectAuraAppliedDesc)
};

struct CmdCharacterEffectAuraEffectPlayedDesc : CmdCharacterEffectDesc {
    Vector3f Position;
    WIRE_RECORD(CmdCharacterEffectAuraEffectPlayedDesc)
};

struct CmdCharacterEffectAreaTargetsSelectedDesc : CmdCharacterEffectDesc {
    BXList<uint32_t> TargetsUID;
    WIRE_RECORD(CmdCharacterEffectAreaTargetsSelectedDesc)
};

struct CmdCharacterEffectSpiritReachedTargetDesc : CmdCharacterEffectDesc {
    int32_t TargetIndex = 0;
    WIRE_RECORD(CmdCharacterEffectSpiritReachedTargetDesc)
};

struct CmdCharacterEffectSpearTargetedDesc : CmdCharacterEffectDesc {
    uint32_t TargetUID = 0; ///< what the spear flies to, while TargetUid identifies the effect
    WIRE_RECORD(CmdCharacterEffectSpearTargetedDesc)
};

struct CmdCharacterEffectLightningMissedDesc : CmdCharacterEffectDesc {
    Vector3f Position;
    WIRE_RECORD(CmdCharacterEffectLightningMissedDesc)
};

/// The player redirects a throw to another target.
struct CmdCharacterEffectTargetRedirectionDesc : CmdCharacterEffectDesc {
    uint32_t ThrowTargetUid = 0;
    WIRE_RECORD(CmdCharacterEffectTargetRedirectionDesc)
};

// ---- Individual effects

// A jerk is a run to a target, which ends with a strike.
struct CmdCharacterEffectJerkTargetedDesc : CmdCharacterEffectDesc {
    uint32_t JerkTargetUid = 0;
    Vector3f TargetPosition;
    bool AttackWithoutRun = false;
    WIRE_RECORD(CmdCharacterEffectJerkTargetedDesc)
};

struct CmdCharacterEffectJerkStartedDesc : CmdCharacterEffectDesc {
    float FirstAnimStartTime = 0;
    WIRE_RECORD(CmdCharacterEffectJerkStartedDesc)
};

struct CmdCharacterEffectFearWaveDesc : CmdCharacterEffectDesc {
    float ActivateTime = 0;
    BXList<uint32_t> CharacterUids;
    WIRE_RECORD(CmdCharacterEffectFearWaveDesc)
};

struct CmdCharacterEffectProvocationTargetedDesc : CmdCharacterEffectDesc {
    BXList<uint32_t> TargetsUID;
    WIRE_RECORD(CmdCharacterEffectProvocationTargetedDesc)
};

struct CmdCharacterEffectTargetFireplaceSelectedDesc : CmdCharacterEffectDesc {
    uint32_t TargetFireplaceUID = 0;
    WIRE_RECORD(CmdCharacterEffectTargetFireplaceSelectedDesc)
};

// In the following messages, the attacker is the enemy whose strike fails, and the target is the owner of the effect.
// The old target is the one that the owner had before.

struct CmdCounterblowTriggeredDesc : CmdCharacterEffectDesc {
    uint32_t CounterAttackerUID = 0;
    uint32_t CounterOldTargetUID = 0; ///< NoUID for none
    uint32_t CounterTargetUID = 0;
    float CounterTime = 0;
    WIRE_RECORD(CmdCounterblowTriggeredDesc)
};

struct CmdParryTriggeredDesc : CmdCharacterEffectDesc {
    uint32_t ParryAttackerUID = 0;
    uint32_t ParryOldTargetUID = 0; ///< NoUID for none
    uint32_t ParryTargetUID = 0;
    float ParryTime = 0;
    WIRE_RECORD(CmdParryTriggeredDesc)
};

struct CmdDodgeTriggeredDesc : CmdCharacterEffectDesc {
    uint32_t DodgeAttackerUID = 0;
    uint32_t DodgeTargetUID = 0;
    float DodgeTime = 0;
    WIRE_RECORD(CmdDodgeTriggeredDesc)
};

}
