#pragma once

#include "game/effects/Abilities.h"
#include "protocol/core/CommandBases.h"

// Messages about hits, health and death, throws, combos and abilities.

namespace ZR_MultiplayerCore {

// ---- Health

/// The base class of messages that change health. If Character::NeedValidateHealthEquality is on and the target is a
/// character, they contain its health on the battle host, and clients compare it with their own value.
struct CmdChangeHealthDesc : CmdDesc {
    float CurrentHealth = 0;
    float MaxHealth = 0;
    std::string Callstack;
    WIRE_RECORD(CmdChangeHealthDesc)

    /// Called on the battle host before the change.
    void FillFrom(const Punchable& punchable);
    /// Called on a client before the change. Throws Exception with all details if the values differ.
    void ValidateHealth(const Punchable& punchable) const;
    std::string GetAdditionalInfo(const Character& character) const;

protected:
    CmdChangeHealthDesc() = default;
};

struct CmdIncreaseHealthDesc : CmdChangeHealthDesc {
    uint32_t CharacterUID = 0;
    float HealthCount = 0;
    WIRE_RECORD(CmdIncreaseHealthDesc)
};

/// The battle host's log of changes of a character's health.
struct CmdLoggingHealthCallstacksDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    std::string Callstack;
    WIRE_RECORD(CmdLoggingHealthCallstacksDesc)
};

/// Absorb is the damage that the character's protective effects can still take.
struct CmdAbsorbChangedDesc : CmdDesc {
    uint32_t CharacterUid = 0;
    float DeltaAbsorb = 0;
    float FinalAbsorb = 0;
    WIRE_RECORD(CmdAbsorbChangedDesc)
};

// ---- Hits

struct CmdPunchableTakeHitDesc : CmdChangeHealthDesc {
    uint32_t PunchableUID = 0;
    ZR_Core::SyncData::PunchInfoSyncData PunchInfoSyncData;
    WIRE_RECORD(CmdPunchableTakeHitDesc)
};

struct CmdCharacterDeadDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    ZR_Core::SyncData::PunchInfoSyncData PunchInfoSyncData;
    WIRE_RECORD(CmdCharacterDeadDesc)
};

struct CmdAttackMissedDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    ZR_Core::MissType MissType{};
    WIRE_RECORD(CmdAttackMissedDesc)
};

/// The character is immune to hits during this time.
struct CmdSetHitImmunityDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    float StartTime = 0; ///< on the battle's clock
    float EndTime = 0;
    WIRE_RECORD(CmdSetHitImmunityDesc)
};

// ---- Combos

struct CmdProcessNextComboDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint8_t ActionProcessIndex = 0; ///< the attack, as a CharacterAction
    WIRE_RECORD(CmdProcessNextComboDesc)
};

struct CmdResetComboDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    bool IsPenalized = false;
    WIRE_RECORD(CmdResetComboDesc)
};

// ---- Throws

/// The character begins to throw a torch.
struct CmdCharacterThrowWeaponStartDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdCharacterThrowWeaponStartDesc)
};

/// A torch or javelin has left the character's hand, or the throw was interrupted.
struct CmdCharacterThrowWeaponDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    bool IsSuccess = false;
    ThrowEndReason EndReason{};
    WIRE_RECORD(CmdCharacterThrowWeaponDesc)
};

/// Sent before the two messages above: the character is going to throw a torch at its target.
struct CmdCharacterSetStateThrowDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdCharacterSetStateThrowDesc)
};

// ---- Abilities and glyphs

struct CmdAbilityActivateDesc : CmdDesc {
    AbilityActivateDesc Desc;
    WIRE_RECORD(CmdAbilityActivateDesc)
};

struct CmdGlyphActivateDesc : CmdDesc {
    GlyphActivateDesc Desc;
    WIRE_RECORD(CmdGlyphActivateDesc)
};

}
