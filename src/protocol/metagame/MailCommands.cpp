/*
 * Describes the wire fields of the messages that fetch and send mail between players.
 */
#include "protocol/metagame/MailCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdGetMailsDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdGetMailsAnswerDesc, Base<CmdDesc>, SendedMails, ReceivedMails)
DESCRIBE_WIRE(CmdSendMailDesc, Base<CmdDesc>, Subject, Body, Recipients)

}
