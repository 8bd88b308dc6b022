#pragma once

#include "core/collections/BXList.h"
#include "core/math/SmallVectors.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/combat/CharacterConfiguration.h"
#include "protocol/core/CommandBases.h"

// Commands to characters, from their players and from the battle host.

namespace ZR_MultiplayerCore {

// ---- Targets

struct CmdSetTargetDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint32_t TargetUID = 0;
    Vector3f TargetPoint; ///< zero means the target itself, and isn't sent
    bool RunToTarget = false;
    WIRE_RECORD(CmdSetTargetDesc)
};

/// A point on the ground.
struct CmdSetPointTargetDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    Vector3f TargetPoint;
    bool RunToTarget = false;
    WIRE_RECORD(CmdSetPointTargetDesc)
};

struct CmdSetIsRunToTargetDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    bool IsRunToTarget = false;
    float Time = 0; ///< on the battle's clock
    WIRE_RECORD(CmdSetIsRunToTargetDesc)
};

struct CmdAutoRunToTargetDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdAutoRunToTargetDesc)
};

/// The character gives up its target.
struct CmdAutoUnLockDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdAutoUnLockDesc)
};

struct CmdGamepadLockModeDesc : CmdDesc {
    uint32_t CharacterUid = 0;
    bool LockModeActive = false;
    WIRE_RECORD(CmdGamepadLockModeDesc)
};

// ---- Moves

/// The direction in which the player steers their hero.
struct CmdWantMoveDesc : CmdDesc {
    float MoveX = 0;
    float MoveY = 0;
    WIRE_RECORD(CmdWantMoveDesc)
};

/// The character's new movement, as determined by the battle host.
struct CmdSignificantChangeMoveDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    float MoveX = 0;
    float MoveY = 0;
    bool MoveByStick = false;
    bool NeedResetRunToTarget = false;
    float Time = 0; ///< on the battle's clock
    WIRE_RECORD(CmdSignificantChangeMoveDesc)

    void Populate(const CharacterHuman& character, Vector2f move, bool moveByStick, bool needResetRunToTarget);
};

/// The positions of all characters that the receiver's team can see, several times per second.
struct CmdCharacterSynchDesc : CmdDesc {
    struct SyncData {
        uint32_t CharacterUID = 0;
        Vector3f Position;
        float MoveX = 0; // -1.5 to 1.5
        float MoveY = 0;
        bool MoveByStick = false;
        WIRE_RECORD(SyncData)
    };

    BXList<SyncData> Data;
    float Time = 0; ///< on the battle's clock
    // For the receiver's team and the other team: how many of its characters carry a torch, and which fire zone they
    // have reached.
    uint8_t AllyCharactersWithTorchCount = 0;
    uint8_t AllyZone = 0;
    uint8_t EnemyCharactersWithTorchCount = 0;
    uint8_t EnemyZone = 0;
    WIRE_RECORD(CmdCharacterSynchDesc)
};

struct CmdReachMovePointDesc : CmdDesc {
    uint32_t CharacterUid = 0;
    WIRE_RECORD(CmdReachMovePointDesc)
};

struct CmdSpringboardJumpDesc : CmdDesc {
    uint32_t CharacterId = 0;
    Vector3f End;
    float StartTime = 0; ///< on the battle's clock, like EndTime
    float EndTime = 0;
    float MinTime = 0; ///< the shortest duration on machines that receive this late
    float Height = 0;
    bool IsSliding = false;
    WIRE_RECORD(CmdSpringboardJumpDesc)
};

struct CmdTeleportPlayersDesc : CmdDesc {
    struct TeleportEntry {
        uint32_t CharacterUID = 0;
        Vector3f Position;
        Quaternion Rotation;
        WIRE_RECORD(TeleportEntry)
    };

    BXList<TeleportEntry> TeleportEntries;
    WIRE_RECORD(CmdTeleportPlayersDesc)
};

struct CmdSetCharacterMovementSpeedCoefDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    float TargetMovementSpeedCoef = 0;
    WIRE_RECORD(CmdSetCharacterMovementSpeedCoefDesc)
};

/// Says whether characters without a player keep turning to their targets while they don't move.
struct CmdAiNeedRotateToTargetDesc : CmdDesc {
    struct SyncInfo {
        uint32_t CharacterUID = 0;
        bool NeedRotateToTarget = false;
        WIRE_RECORD(SyncInfo)
    };

    BXList<SyncInfo> Flags;
    WIRE_RECORD(CmdAiNeedRotateToTargetDesc)
};

// ---- Input and control

struct CmdSetStateDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    CharacterAction Action{};
    float Value = 0; ///< 1 if pressed, 0 if released
    WIRE_RECORD(CmdSetStateDesc)
};

struct CmdBreakAutoAttackDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdBreakAutoAttackDesc)
};

/// The player switches to one of their companions.
struct CmdChangeControlTypeDesc : CmdDesc {
    int32_t AccountID = -1;
    int32_t SessionInfoIndex = 0;  ///< of the companion
    uint32_t CharacterUID = NoUID; ///< also of the companion; handlers only use the index
    WIRE_RECORD(CmdChangeControlTypeDesc)
};

struct CmdSetCharacterEnabledDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    bool Enabled = false;
    WIRE_RECORD(CmdSetCharacterEnabledDesc)
};

}
