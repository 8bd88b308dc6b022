#pragma once

#include "game/characters/respawn/CharacterRespawnData.h"
#include "protocol/core/CommandBases.h"

// Messages about characters that enter and leave a battle.

namespace ZR_MultiplayerCore {

/// The client has loaded its level and can follow the battle.
struct CmdLevelLoadedDesc : CmdDesc {
    WIRE_RECORD(CmdLevelLoadedDesc)
};

// ---- Characters that enter and leave

/// All clients load the character's resources before it appears.
struct CmdPrepareResourcesDesc : CmdDesc {
    ZR_Core::CharacterRespawnData RespawnData;
    bool IncTargetUID = false; ///< the host has assigned a new UID, so clients have to advance their counter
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
    bool ForcedDespawn = false; ///< the body disappears at once
    WIRE_RECORD(CmdNeedDeregisterCharacterDesc)
};

// ---- The slots of a player's lineup

/// The character that the player wants to play next.
struct CmdSetNextSpawnedPlayerDesc : CmdDesc {
    int32_t CharacterDBID = 0;
    int32_t RespawnSlot = 0;
    WIRE_RECORD(CmdSetNextSpawnedPlayerDesc)
};

/// The character that a bot has chosen while it plays for the player.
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
