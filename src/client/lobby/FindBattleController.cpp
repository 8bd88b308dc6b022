/*
 * Conducts one search as a dialogue with the lobby. Once the lobby admits the player, a request
 * with the pings is sent; the answer puts the player in the queue, asks for more pings or ends the
 * search. Then the lobby reports the teams, the players' answers and finally the battle host.
 * Handlers for later messages are added only when the search reaches that step. Complete marks the
 * end and keeps late events from reporting it again, while m_isInQueue tells whether the lobby
 * must hear that the player leaves.
 */
#include "client/lobby/FindBattleController.h"

#include "app/device/BXInfoHelperCombo.h"
#include "async/TaskFunctions.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/TimeManager.h"
#include "logging/AotLog.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/session/GameTime.h"

namespace MultiPlayerAsync {

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using BX::Network::CmdDesc;
using ZR::MetagameService::BattleClustersInfoType;

static ::BattleHostsPings& Pings() { return MultiPlayerManager::Instance().BattleHostsPings; }

// ---- Start and end

void FindBattleController::Init() {
    // The events are connected before Open, so none of them can be missed.
    m_lobby = base::Make<LobbyServer>();
    m_lobby->EventConnected += [this] { EventConnectedToLobbyServer.SafeInvoke(); };
    m_lobby->EventAdmitted += Method<&FindBattleController::SendStartBattle>(this);
    m_lobby->EventEnded += Method<&FindBattleController::OnLobbyEnded>(this);
    m_lobby->Open();
}

void FindBattleController::DeInit() {
    m_pingEvents.Clear();
    m_isInQueue = false;
    // With m_lobby emptied, Send drops messages from here on and a second DeInit returns early.
    // The connection closes without anyone waiting for it.
    const auto lobby = std::exchange(m_lobby, nullptr);
    if (!lobby) return;
    lobby->Connection->StopListening(); // an answer that arrives now would be too late
    Duskel::Async::Ignore(lobby->StopAsync());
}

void FindBattleController::Cancel() {
    // Setting Complete first makes a second call do nothing, and OnLobbyEnded then stays silent
    // when the connection closes.
    if (std::exchange(Complete, true)) return;
    if (std::exchange(m_isInQueue, false))
        Send(CmdDesc::Get<CmdLeaveBattleQueueDesc>());
    else if (HasVillage() && Village().IsInBattleGroup()) // the lobby doesn't know the player yet, but the group waits
        PlayerActions::LeaveFromBattleGroupQueue(PlayerSession().AccountID, Village().BattleGroupID);
    EventFailedStartBattle.SafeInvoke();
}

// Unlike Cancel, this raises the event even if the search has already ended.
void FindBattleController::ForceCancel() {
    Complete = true;
    EventFailedStartBattle.SafeInvoke();
}

void FindBattleController::OnLobbyEnded(const ServerLink::End& end) {
    m_lobby = nullptr;
    if (std::exchange(Complete, true)) return; // the search has already ended
    // The specific event must come before EventFailedStartBattle, because BattleSearch drops its
    // subscriptions on the latter and would miss the reason.
    if (end.WasOpen)
        EventDisconnectedFromLobbyServer.SafeInvoke();
    else
        EventFailedConnectToLobbyServer.SafeInvoke(end.StatusCode);
    EventFailedStartBattle.SafeInvoke();
}

// ---- Joining the queue

void FindBattleController::SendStartBattle() {
    // The handler is removed after one answer, so it has to be added again for each request,
    // including the one after new pings.
    HandleOnce<CmdStartBattleAnswerDesc>(Method<&FindBattleController::OnStartBattle>(this));
    auto request = CmdDesc::Get<CmdStartBattleDesc>();
    request->ArenaTypes = ArenaTypes;
    // In modes other than these two, both flags are false.
    request->IsRatedBattle = BattleMode == ::BattleMode::Rating;
    request->UseWeeklyMod = BattleMode == ::BattleMode::WeeklyMod;
    request->DevicePlatform = BXInfoHelperCombo::DevicePlatform();
    request->BattleHostsPings.Clear();
    // Nothing is measured here. If the lobby answers NeedMorePings, the request is repeated once
    // the hosts have been pinged.
    for (const std::string& cluster : BattleHostClusters().BattleHostsToQueue())
        request->BattleHostsPings.Set(cluster, BattleHostClustersController::GetCachedPing(cluster));
    Send(std::move(request));
}

void FindBattleController::OnStartBattle(CmdStartBattleAnswerDesc& answer) {
    switch (answer.AnswerType) {
        using enum StartBattleAnswerType;
    case Started: return OnSearchStarted(answer);
    case NeedMorePings: return RequestPings(answer);
    case PunishmentInProcess:
        // PunishmentTime is a point in time, not a duration: if it is 90 s after GameTime, the log
        // says 90.
        AotLog::Warning("Player punished! Can play after {Seconds} s!",
                        (answer.PunishmentTime - GameTime()).TotalSeconds());
        MultiPlayerManager::Instance().BattleSearch().Queue.SyncPenalty(answer.PunishmentTime);
        return FailForGroup();
    // Raised before FailForGroup, which makes BattleSearch unsubscribe.
    case NotStarted: EventNoAvailableClustersInRegion.SafeInvoke(); return FailForGroup();
    case InvalidPlayerCountForSelectedArenaSubTypes:
        AotLog::Warning("Players group is too large for selected arena!");
        return FailForGroup();
    }
    throw base::Exception("unknown answer.AnswerType " + base::EnumText(answer.AnswerType));
}

void FindBattleController::OnSearchStarted(const CmdStartBattleAnswerDesc& answer) {
    // The teams and the battle host are each handled once, but the queue size can change
    // repeatedly until the teams exist.
    HandleOnce<CmdBattleTeamsCreatedDesc>(Method<&FindBattleController::OnBattleTeamsCreated>(this));
    HandleOnce<CmdFindBattleHostAnswerDesc>(Method<&FindBattleController::OnFindBattleHost>(this));
    m_lobby->Connection->AddHandler<CmdBattleQueueSizeChangedDesc>(
        Method<&FindBattleController::OnBattleQueueSizeChanged>(this));
    // From now on, Cancel has to tell the lobby that the player leaves.
    m_isInQueue = true;
    if (answer.ClustersInfo == BattleClustersInfoType::ClustersInRegionButWorstPing)
        EventStartedFindBattleWithWorstPing.SafeInvoke();
    EventStartedFindBattle.SafeInvoke();
    // The answer already contains the first numbers, so screens needn't wait for an update.
    EventBattleQueueSizeChanged.SafeInvoke(answer.ConnectedCount, answer.DisconnectedCount, answer.NoFreeBattleHost);
}

void FindBattleController::RequestPings(const CmdStartBattleAnswerDesc& answer) {
    // The lobby can ask for pings more than once; clearing first prevents a double subscription
    // and thus a double request.
    m_pingEvents.Clear();
    m_pingEvents.Add(Pings().EventBattleHostsPinged, Method<&FindBattleController::OnBattleHostsPinged>(this));
    Pings().PingBattleHosts(answer.BattleHosts);
    EventWaitingForPings.SafeInvoke();
}
void FindBattleController::OnBattleHostsPinged() {
    m_pingEvents.Clear();
    // The player may have left or the connection ended during the pinging.
    if (!Complete) SendStartBattle();
}

/// Ends the search. The lobby has already told the other members that the group isn't ready any more.
void FindBattleController::FailForGroup() {
    PlayerSession().SetBattleGroupReadyForBattle(ZR::MetagameService::BattleGroupReadyState::SomeoneNotEligibleToStart);
    EventFailedStartBattle.SafeInvoke();
    // Set here as well, so that the search ends even if nobody has subscribed to the event.
    Complete = true;
}

void FindBattleController::OnBattleQueueSizeChanged(CmdBattleQueueSizeChangedDesc& queue) {
    EventBattleQueueSizeChanged.SafeInvoke(queue.ConnectedCount, queue.DisconnectedCount, queue.NoFreeBattleHost);
}

// ---- The teams

void FindBattleController::OnBattleTeamsCreated(CmdBattleTeamsCreatedDesc& teams) {
    auto& connection = *m_lobby->Connection;
    // The handler must be the same method and object as in OnSearchStarted to be found.
    connection.RemoveHandler<CmdBattleQueueSizeChangedDesc>(
        Method<&FindBattleController::OnBattleQueueSizeChanged>(this));
    connection.AddHandler<CmdPlayerReadyForBattleDesc>(Method<&FindBattleController::OnPlayerReadyForBattle>(this));
    connection.AddHandler<CmdTeamsReadyForBattleDesc>(Method<&FindBattleController::OnTeamsReadyForBattle>(this));
    // Timer is in milliseconds: 15000 gives a limit 15 s from now. If everyone is ready already,
    // the limit is the current time.
    BattlePrepareTimeEnd = TimeManager::Time + (teams.TeamsReady ? 0 : float(teams.Timer) / 1000);
    BattleClusterName = teams.BattleHostClusterName;
    m_teams = teams.Teams;
    // Bots count as ready from the start. Other players have no entry in ReadyPlayers until their
    // answer arrives, unless the whole team list came in as ready.
    for (const auto& team : m_teams)
        for (const QueueClient& client : team)
            if (client.IsBot || teams.TeamsReady) ReadyPlayers.Set(client.UniqueID, true);
    EventTeamsCreated.SafeInvoke(teams.TeamsReady);
}

// Only sends the answer; ReadyPlayers changes in OnPlayerReadyForBattle.
void FindBattleController::ReadyForBattle(bool isReady) {
    auto answer = CmdDesc::Get<CmdReadyForBattleDesc>();
    answer->IsReady = isReady;
    Send(std::move(answer));
}

// Returns the entry itself, so writing to the result changes m_teams.
FindBattleController::QueueClient& FindBattleController::GetQueueClient(uint32_t id) {
    for (auto& team : m_teams)
        if (QueueClient* client = team.Find([id](const QueueClient& entry) { return entry.UniqueID == id; }))
            return *client;
    throw base::Exception(
        base::Format("queueClient is missed for {0} BattleQueueTeams.Count {1}", id, m_teams.Count()));
}

void FindBattleController::OnPlayerReadyForBattle(CmdPlayerReadyForBattleDesc& player) {
    const QueueClient& client = GetQueueClient(player.QueuePlayerId);
    ReadyPlayers.Set(client.UniqueID, player.IsReady);
    EventPlayerReadyForBattle.SafeInvoke(client, player.IsReady);
}

void FindBattleController::OnTeamsReadyForBattle(CmdTeamsReadyForBattleDesc& teams) {
    const auto& rules = Rules();
    BattlePostPrepareTimeEnd = TimeManager::Time + float(rules.BattlePostPrepareTime) / 1000;
    Team1WinChance = teams.Team1WinChance;
    Team2WinChance = teams.Team2WinChance;
    // Makes BattleSearch::IsBattleStarting true before subscribers are called.
    TeamsReady = true;
    // Overwrites the entries in place instead of replacing m_teams, so references to them remain
    // valid. A client that wasn't in the created teams causes an exception.
    for (const auto& team : teams.Teams)
        for (const QueueClient& client : team) GetQueueClient(client.UniqueID) = client;
    EventTeamsReady.SafeInvoke();
}

// ---- The battle

void FindBattleController::OnFindBattleHost(CmdFindBattleHostAnswerDesc& answer) {
    const LobbyState state = answer.TeamsReady;
    EventChangeLobbyState.SafeInvoke(state);
    if (UIMessageBoard::Instance().IsShowingGameEnd()) return; // that message ends the game, so no battle starts
    switch (state) {
        using enum LobbyState;
    case LeavePlayer:
    case TimeLeft:
    case Error: EventFailedStartBattle.SafeInvoke(); break;
    case HostNotFound: EventFailedStartBattleNoBattleHost.SafeInvoke(); break;
    case Success: EventBattleStarted.SafeInvoke(answer.BattleHostInfo); break;
    default: throw base::Exception("unknown answer.TeamsReady " + base::EnumText(state));
    }
    // Set after the event, so the search still counts as running while its handlers work.
    Complete = true;
}

}
