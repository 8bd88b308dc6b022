#pragma once

#include "game/effects/CharacterEffect.h"
#include "protocol/core/CommandBases.h"

// What happens to the effects of a battle: ICharacterEffectListener names the operation of an effect for each of them.

namespace ZR_MultiplayerCore {

/// The head of all of them: which effect is meant.
struct CmdCharacterEffectDesc : CmdDesc {
    uint32_t EffectUid = 0;
    uint32_t OwnerUid = 0;
    uint32_t TargetUid = 0;
    ::CharacterEffectType CharacterEffectType{};
    ::CharacterEffectCategory CharacterEffectCategory{};
    ::TargetSelectionType TargetSelectionType{}; ///< who has the effect
    WIRE_RECORD(CmdCharacterEffectDesc)

    /// The next rescue of TryGetCharacterEffect is no news any more.
    static inline bool ReportAlreadySaved = false;

    void Populate(const CharacterEffect& effect);
    /// The one who has the effect; none when he doesn't take part.
    base::Ptr<CharacterHuman> GetEffectTarget() const;
    /// His effect of this category and type: one that runs before one that is over.
    base::Ptr<CharacterEffect> GetCharacterEffectTry() const;
    /// By its uid, else by who has it, which is reported once. None for an effect that is no T, a class or a
    /// capability.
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
    void* Find(void* (*as)(CharacterEffect&), const std::type_info& wanted) const;
};

// ---- All effects

struct CmdCharacterEffectFinishedDesc : CmdCharacterEffectDesc {
    float FinishTime = 0;
    EffectFinishMode Mode{};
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

/// Somebody's hit starts an effect on whom it has hit. It has no effect to refer to yet.
struct CmdCharacterEffectCastDesc : CmdDesc {
    uint32_t AttackerUID = 0;
    uint32_t TargetUID = 0;
    int32_t PrimaryEffectLevel = 0;
    ::CharacterEffectType PrimaryEffectType{};
    ::CharacterEffectCategory PrimaryEffectCategory{};
    float ActivateTime = 0;
    WIRE_RECORD(CmdCharacterEffectCastDesc)
};

// ---- Families of effects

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
    uint32_t TargetUID = 0;
    WIRE_RECORD(CmdCharacterEffectSpearTargetedDesc)
};

struct CmdCharacterEffectLightningMissedDesc : CmdCharacterEffectDesc {
    Vector3f Position;
    WIRE_RECORD(CmdCharacterEffectLightningMissedDesc)
};

/// The player lets a throw go to another target.
struct CmdCharacterEffectTargetRedirectionDesc : CmdCharacterEffectDesc {
    uint32_t ThrowTargetUid = 0;
    WIRE_RECORD(CmdCharacterEffectTargetRedirectionDesc)
};

// ---- Single effects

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
