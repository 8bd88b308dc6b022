/*
 * Defines how the queue messages are sent: the start request as JSON, the others in binary. The
 * answer about the battle host has handwritten methods, because its second field depends on the
 * first.
 */
#include "protocol/lobby/QueueCommands.h"

#include "base/DescribeWire.h"
#include "logging/Logger.h"

namespace ZR_MultiplayerCore {

using ZR::MetagameService::LobbyState;

DESCRIBE(CmdStartBattleDesc, Base<CmdJsonDesc>, JsonObject, ArenaTypes, BattleHostsPings, IsRatedBattle, UseWeeklyMod,
         DevicePlatform)
DESCRIBE_WIRE(CmdBattleQueueSizeChangedDesc, Base<CmdDesc>, ConnectedCount, DisconnectedCount, NoFreeBattleHost)
DESCRIBE_WIRE(CmdStartBattleAnswerDesc, Base<CmdBattleQueueSizeChangedDesc>, AnswerType, Count<int16_t>(BattleHosts),
              PunishmentTime, As<uint8_t>(ClustersInfo))
DESCRIBE_WIRE(CmdRatedQueueSizeChangedDesc, Base<CmdDesc>, Size)
DESCRIBE_WIRE(CmdLobbySettingsDesc, Base<CmdDesc>, ArenaType)
DESCRIBE_WIRE(CmdLeaveBattleQueueDesc, Base<CmdDesc>)

DESCRIBE_WIRE(CmdBattleTeamsCreatedDesc, Base<CmdDesc>, Timer, TeamsReady, Teams, BattleHostClusterName)
DESCRIBE_WIRE(CmdReadyForBattleDesc, Base<CmdDesc>, IsReady)
DESCRIBE_WIRE(CmdPlayerReadyForBattleDesc, Base<CmdDesc>, QueuePlayerId, IsReady)
DESCRIBE_WIRE(CmdTeamsReadyForBattleDesc, Base<CmdDesc>, Team1WinChance, Team2WinChance, Teams)

DESCRIBE(CmdFindBattleHostAnswerDesc, Base<CmdDesc>, TeamsReady, BattleHostInfo)
void CmdFindBattleHostAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(TeamsReady));
    // For other results the message ends after the number. ReadFrom has to test the same
    // condition, or it would read bytes that were never written.
    if (TeamsReady == LobbyState::Success) writer.Write(BattleHostInfo);
}
void CmdFindBattleHostAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    TeamsReady = static_cast<LobbyState>(reader.Read<int32_t>());
    // Otherwise BattleHostInfo keeps its earlier value, which is the default in a new object.
    if (TeamsReady == LobbyState::Success) reader.Read(BattleHostInfo);
}

void CmdFindBattleHostAnswer::Execute() {
    const auto& battle = Desc->BattleHostInfo;
    const bool isFound = Desc->TeamsReady == LobbyState::Success;
    // With Success, BotsInfo "a" and BotsGenerationParams "b" give "players: a <- b". Otherwise
    // only the arrow is logged, since no host was received.
    BX::Core::Logger::Log("OnFindBattleHost; players: " +
                          (isFound ? battle.BotsInfo + " <- " + battle.BotsGenerationParams : " <- "));
    // This override replaces the base version, so without this call the event handler's own work
    // would be skipped.
    CmdEventHandler::Execute();
}

}
