/*
 * Defines how the messages about a battle's course are described and sent. DESCRIBE_WIRE takes one
 * list of fields for both purposes. CmdPlayerBattleInfoDesc and CmdSyncTeamScoresDesc have
 * separate DESCRIBE and WIRE lists, with the conversions in the WIRE list alone, so a new field in
 * one of them has to be added twice.
 */
#include "protocol/battle/CourseCommands.h"

#include "base/DescribeWire.h"
#include "protocol/battle/KeysAs.h"

namespace ZR_MultiplayerCore {

// As<...> sets the type that a field has in the stream, and KeysAs<...> does so for a dictionary's
// keys. Such a type can be narrower than the member: uint16_t holds 0 to 65535, so the int32_t
// scores below have to stay within that range to arrive intact.
DESCRIBE_WIRE(CmdBattleStateChangedDesc, Base<CmdDesc>, State)

// ---- Players

DESCRIBE_WIRE(CmdPlayerDisconnectedDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdPlayerReconnectedDesc, Base<CmdDesc>, AccountID, ConnectionID)
DESCRIBE_WIRE(CmdLeaveBattleDesc, Base<CmdDesc>, AccountID)
DESCRIBE_WIRE(CmdLeaveBattleAnswerDesc, Base<CmdDesc>, AccountID, Secret(ExitToken))
DESCRIBE(CmdPlayerBattleInfoDesc, Base<CmdDesc>, PingValues, FramerateValues)
WIRE(CmdPlayerBattleInfoDesc, Base<CmdDesc>, KeysAs<uint8_t>(PingValues), KeysAs<uint8_t>(FramerateValues))

// ---- Surrender

DESCRIBE_WIRE(CmdPlayerSurrenderChangeDesc, Base<CmdDesc>, IsSurrendered)
DESCRIBE_WIRE(CmdPlayerSurrenderChangeAnswerDesc, Base<CmdDesc>, AccountID, IsSurrendered)
DESCRIBE_WIRE(CmdSurrenderTimerDesc, Base<CmdDesc>, As<uint8_t>(TeamUID), IsStarted)

// ---- Scores and the end of the battle

DESCRIBE_WIRE(CmdScoringActionHappenedDesc, Base<CmdDesc>, AccountId, Score, BonusScore, ItemCharacterDBID,
              OwnerCharacterId, TargetCharacterId, ActionType)
DESCRIBE(CmdSyncTeamScoresDesc, Base<CmdDesc>, Team1Score, Team2Score, AccountScores)
WIRE(CmdSyncTeamScoresDesc, Base<CmdDesc>, As<uint16_t>(Team1Score), As<uint16_t>(Team2Score),
     KeysAs<int32_t>(As<uint16_t>(AccountScores)))
DESCRIBE_WIRE(CmdDominationHappenedDesc, Base<CmdDesc>, Team)
DESCRIBE_WIRE(CmdTeamWinDesc, Base<CmdDesc>, TeamUID, As<uint8_t>(Reason), Secret(ExitToken))

// ---- Communication between players

DESCRIBE_WIRE(CmdDoMapActionDesc, Base<CmdDesc>, Type, IntentKind, Point, AccountID, TargetID)
DESCRIBE_WIRE(CmdSendBattleSmileyDesc, Base<CmdDesc>, SmileyInfo)
DESCRIBE_WIRE(CmdSelectBattleSmileyDesc, Base<CmdDesc>, SmileyInfo)
DESCRIBE_WIRE(CmdSendBattleCommandDesc, Base<CmdDesc>, CommandInfo)
DESCRIBE_WIRE(CmdSelectBattleCommandDesc, Base<CmdDesc>, CommandInfo)

}
