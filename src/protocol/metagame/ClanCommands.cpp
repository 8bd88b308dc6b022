/*
 * Describes the two clan commands as JSON objects, so unlike most commands they need no binary
 * field list.
 */
#include "protocol/metagame/ClanCommands.h"

#include "base/Describe.h"

namespace ZR_MultiplayerCore {

DESCRIBE(CmdInviteToClanDesc, Base<CmdJsonDesc>, JsonObject, ClanId, ClanName, InviterAccountId, InviterPlayerName)
DESCRIBE(CmdUpdateClanDesc, Base<CmdJsonDesc>, JsonObject, ClanId, UpdateKind, InitiatorAccountId)

}
