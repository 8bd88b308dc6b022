/*
 * Registers the fields of the client's reports and ping messages; only CmdLogEventDesc is a JSON
 * request.
 */
#include "protocol/services/ReportCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdProblemReportDesc, Base<CmdDesc>, ProblemType, Message)

DESCRIBE(CmdLogEventDesc, Base<CmdJsonRequestDesc<>>, JsonObject, LogEventData)

DESCRIBE_WIRE(CmdUpdateClientPingDesc, Base<CmdDesc>, Ping)
DESCRIBE_WIRE(CmdPingServerAnswerDesc, Base<CmdDesc>, SomeData)

}
