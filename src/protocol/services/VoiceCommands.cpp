/*
 * Registers the voice chat messages: two requests without fields, and two answers with their token
 * marked as Secret.
 */
#include "protocol/services/VoiceCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdVivoxLoginTokenRequestDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdVivoxLoginTokenAnswerDesc, Base<CmdDesc>, Secret(Token))
DESCRIBE_WIRE(CmdVivoxJoinTokenRequestDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdVivoxJoinTokenAnswerDesc, Base<CmdDesc>, Secret(Token))

}
