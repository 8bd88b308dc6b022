/*
 * Describes the messages with which players form a battle group, invite others, leave, and report
 * that they are ready. Commands with lists or requests from the client are JSON and use DESCRIBE,
 * while the answers and notifications use the binary DESCRIBE_WIRE. An invitation goes from the
 * request to an answer for the sender and a notification for the invited player.
 */
#include "protocol/metagame/BattleGroupCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// Some answers need their AnswerType set before they are sent: AcceptInviteAnswerType and
// LeaveBattleGroupAnswerType start at 1, so the default of 0 is none of their names. PresentFlag
// lets an accept answer go out without a group.
DESCRIBE(CmdCreateBattleGroupDesc, Base<CmdJsonDesc>, JsonObject, ArenaTypes, BattleMode)
DESCRIBE_WIRE(CmdCreateBattleGroupAnswerDesc, Base<CmdDesc>, BattleGroup)
DESCRIBE(CmdChangeSettingsBattleGroupDesc, Base<CmdJsonDesc>, ArenaTypes, BattleMode)
DESCRIBE_WIRE(CmdBattleGroupAdminChangedDesc, Base<CmdDesc>, ToAccountID)

DESCRIBE(CmdInviteInBattleGroupDesc, Base<CmdJsonRequestDesc<>>, JsonObject, AccountID, PlayerName)
DESCRIBE_WIRE(CmdInviteInBattleGroupAnswerDesc, Base<CmdResponseDesc>, AnswerType, InvitedAccountId, InvitedPlayerName)
DESCRIBE_WIRE(CmdInviteInBattleGroupSpecificAccountDesc, Base<CmdDesc>, InitiatorInviteAccountID, BattleGroupID,
              InitiatorInviteName)
DESCRIBE_WIRE(CmdRecallBattleGroupInviteDesc, Base<CmdDesc>, InitiatorAccountId, BattleGroupId)
DESCRIBE_WIRE(CmdRejectBattleGroupInviteDesc, Base<CmdDesc>, AccountId)
DESCRIBE(CmdAcceptInviteInBattleGroupDesc, Base<CmdJsonRequestDesc<>>, JsonObject, IniciatorInviteAccountID,
         BattleGroupID)
DESCRIBE_WIRE(CmdAcceptInviteInGroupAnswerDesc, Base<CmdResponseDesc>, AnswerType, PresentFlag(BattleGroup))
DESCRIBE_WIRE(CmdAcceptInviteInBattleGroupSpecificAccountDesc, Base<CmdDesc>, IniciatorInviteAccountID,
              InvitePlayerDesc)

DESCRIBE_WIRE(CmdLeaveBattleGroupDesc, Base<CmdAllowValidationFailDesc>)
DESCRIBE_WIRE(CmdLeaveBattleGroupAnswerDesc, Base<CmdDesc>, AnswerType, LeavingAccountId)
DESCRIBE_WIRE(CmdLeaveBattleGroupSpecificAccountDesc, Base<CmdDesc>, LeaveAccountID, AdminPlayerID)

DESCRIBE_WIRE(CmdPlayerReadyForBattleInBattleGroupDesc, Base<CmdAllowValidationFailDesc>, As<uint8_t>(IsReady),
              BattleGroupID)
DESCRIBE_WIRE(CmdReadyForBattleInBattleGroupSpecificAccountDesc, Base<CmdDesc>, AccountID, As<uint8_t>(IsReady),
              PlayerName)
DESCRIBE_WIRE(CmdBattleGroupReadyForBattleDesc, Base<CmdDesc>, BattleGroupID, As<uint8_t>(State))
DESCRIBE_WIRE(CmdBattleGroupClustersInfoDesc, Base<CmdDesc>, As<uint8_t>(ClustersInfo))

}
