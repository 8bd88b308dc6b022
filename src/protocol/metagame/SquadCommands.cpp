/*
 * Lists the fields of the squad messages for the wire. All of them derive directly from CmdDesc,
 * so none has a JsonObject.
 */
#include "protocol/metagame/SquadCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdMoveCharactersDesc, Base<CmdDesc>, CharactersToDrakkar, CharactersFromDrakkar)
DESCRIBE_WIRE(CmdRemoveCharactersDesc, Base<CmdDesc>, CharactersIDs)
DESCRIBE_WIRE(CmdSetupDrakkarHeadDesc, Base<CmdDesc>, HeadType)
DESCRIBE_WIRE(CmdSetupRingDesc, Base<CmdDesc>, RingType)
DESCRIBE_WIRE(CmdSetValidInputTypesDesc, Base<CmdDesc>, CameraInputType, InputType)

}
