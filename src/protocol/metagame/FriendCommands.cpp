/*
 * Describes the fields that the friend, search and black list messages put on the wire. Requests
 * that act on a player carry only that player's AccountID, while the SpecificAccount messages name
 * both sides, except the rejection, which has FriendAccountID alone. A search by name or battle
 * yields account IDs, and CmdGetAdditionalInfoFriendDesc then asks for the details with a ListType
 * that its answer carries too.
 */
#include "protocol/metagame/FriendCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// CmdFindFriendsByBattleAnswerDesc lists no field because AccountsIDs comes through its base, so a
// change to CmdFindFriendsByNameAnswerDesc changes both answers.
DESCRIBE_WIRE(CmdFindFriendsByNameDesc, Base<CmdDesc>, FindSymbols)
DESCRIBE_WIRE(CmdFindFriendsByNameAnswerDesc, Base<CmdDesc>, AccountsIDs)
DESCRIBE_WIRE(CmdFindFriendsByBattleDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdFindFriendsByBattleAnswerDesc, Base<CmdFindFriendsByNameAnswerDesc>)
DESCRIBE_WIRE(CmdFindPlayersDesc, Base<CmdDesc>, PlayerName, Offset)
DESCRIBE_WIRE(CmdFindPlayersAnswerDesc, Base<CmdDesc>, PlayerName, Offset, Players)
DESCRIBE_WIRE(CmdGetAdditionalInfoFriendDesc, Base<CmdDesc>, ListType, AccountIDs)
DESCRIBE_WIRE(CmdGetAdditionalInfoFriendAnswerDesc, Base<CmdDesc>, ListType, Infos)

DESCRIBE_WIRE(CmdInviteFriendDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdInviteFriendSpecificAccountDesc, Base<CmdDesc>, FriendshipInitiatorAccountID, FriendAccountID,
              FriendshipInitiatorName)
DESCRIBE_WIRE(CmdAddFriendDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdAddFriendSpecificAccountDesc, Base<CmdDesc>, FriendshipIniciatorAccountID, FriendAccountID, FriendName)
DESCRIBE_WIRE(CmdRejectFriendDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdRejectFriendSpecificAccountDesc, Base<CmdDesc>, FriendAccountID)
DESCRIBE_WIRE(CmdRemoveFriendDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdRemoveFriendSpecificAccountDesc, Base<CmdDesc>, FriendshipRemoveIniciatorAccountID, FriendAccountID)
DESCRIBE_WIRE(CmdFriendOperationAnswerDesc, Base<CmdDesc>, OperationType, OperationResult, FriendId)

DESCRIBE_WIRE(CmdGetBlackListDesc, Base<CmdRequestDesc<>>)
DESCRIBE_WIRE(CmdGetBlackListAnswerDesc, Base<CmdRequestDesc<>>, Entries)
DESCRIBE_WIRE(CmdAddToBlackListDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdRemoveFromBlackListDesc, Base<CmdDesc>, AccountID)

}
