#pragma once

#include "game/characters/respawn/CharacterRespawnData.h"
#include "protocol/core/CommandBases.h"

// How characters come into a battle and leave it.

namespace ZR_MultiplayerCore {

/// The client has its level, and can follow the battle.
struct CmdLevelLoadedDesc : CmdDesc {
    WIRE_RECORD(CmdLevelLoadedDesc)
};

// ---- A character comes

/// Everybody loads how he looks before he appears.
struct CmdPrepareResourcesDesc : CmdDesc {
    ZR_Core::CharacterRespawnData RespawnData;
    bool IncTargetUID = false; ///< he gets a new uid, which all peers count
    WIRE_RECORD(CmdPrepareResourcesDesc)
};

struct CmdResourcesPreparedDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    WIRE_RECORD(CmdResourcesPreparedDesc)
};

struct CmdRespawnDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    Vector3f Position;
    Vector3f TargetDir;
    WIRE_RECORD(CmdRespawnDesc)
};

/// The character leaves the battle.
struct CmdNeedDeregisterCharacterDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    bool ForcedDespawn = false;
    WIRE_RECORD(CmdNeedDeregisterCharacterDesc)
};

// ---- The places of a player's lineup

/// Whom the player wants next.
struct CmdSetNextSpawnedPlayerDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    int32_t RespawnSlot = 0;
    WIRE_RECORD(CmdSetNextSpawnedPlayerDesc)
};

/// Whom a bot has chosen.
struct CmdReservePlayerRespawnByBotDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    int32_t Slot = 0;
    WIRE_RECORD(CmdReservePlayerRespawnByBotDesc)
};

struct CmdModifySlotPlayerAIModeDesc : CmdDesc {
    ::CompanionMode CompanionMode{};
    int32_t RespawnSlot = 0;
    WIRE_RECORD(CmdModifySlotPlayerAIModeDesc)
};

}
