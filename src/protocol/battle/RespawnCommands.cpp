/*
 * Lists the members that each respawn message transfers in addition to those of CmdDesc. Host and
 * client need identical lists to understand each other, so a new member of a message has to be
 * added here as well.
 */
#include "protocol/battle/RespawnCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdLevelLoadedDesc, Base<CmdDesc>)

// ---- Characters that enter and leave

DESCRIBE_WIRE(CmdPrepareResourcesDesc, Base<CmdDesc>, RespawnData, IncTargetUID)
DESCRIBE_WIRE(CmdResourcesPreparedDesc, Base<CmdDesc>, CharacterUID)
DESCRIBE_WIRE(CmdRespawnDesc, Base<CmdDesc>, CharacterUID, Position, TargetDir)
DESCRIBE_WIRE(CmdNeedDeregisterCharacterDesc, Base<CmdDesc>, CharacterUID, ForcedDespawn)

// ---- The slots of a player's lineup

DESCRIBE_WIRE(CmdSetNextSpawnedPlayerDesc, Base<CmdDesc>, CharacterDBID, RespawnSlot)
DESCRIBE_WIRE(CmdReservePlayerRespawnByBotDesc, Base<CmdDesc>, CharacterDBID, Slot)
DESCRIBE_WIRE(CmdModifySlotPlayerAIModeDesc, Base<CmdDesc>, CompanionMode, RespawnSlot)

}
