#include "servers/lobby/Lobby.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "protocol/core/ValidateException.h"
#include "servers/lobby/Teams.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/session/WeeklyModeController.h"

namespace GameServers {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;
using ZR_Core::IsBotAccount;
using ZR_Core::QueueClient;

static base::TimeSpan Elapsed() { return base::Clock::Device().Elapsed(); }

struct Lobby::Player {
    std::string Platform;
    // The search, once the player has started one.
    std::optional<base::TimeSpan> SearchingSince;
    BXList<ArenaType> Arenas;
    BattleMode Mode{};
    WeeklyRules Rules;
    int32_t Trophies = 0;
    Ref<Round> CurrentRound; ///< the round for which the player was chosen
    std::tuple<int32_t, int32_t, bool> SentQueueInfo;
};

/// The players who will fight each other.
struct Lobby::Round : base::Object {
    Matchup Battle;
    QueueTeams Teams;
    std::set<int32_t> NotReady;               ///< accounts
    base::TimeSpan Deadline;                  ///< for being ready; once all are, the earliest time to enter the battle
    Ref<const Battles::Battle> StartedBattle; ///< null until all players are ready
    bool IsOver = false;

    std::vector<int32_t> Players() const {
        std::vector<int32_t> players = Battle.Teams[0];
        players.insert(players.end(), Battle.Teams[1].begin(), Battle.Teams[1].end());
        return players;
    }
};

Lobby::Lobby(Ref<GameServers::Realm> realm, Ref<GameServers::Battles> battles, Settings settings)
    : PlayerServer(NetworkNodeType::LobbyServer, realm->Accounts), m_realm(std::move(realm)),
      m_battles(std::move(battles)), m_settings(std::move(settings)),
      m_timer(RunOnThread(Store->Thread, this, [](Lobby& lobby) {
          GameServers::Store::StoreTransaction transaction(*lobby.Store);
          lobby.Tick();
          transaction.Commit();
      })) {
    Connection->AddHandler<CmdCanConnectLobbyServerDesc>(Method<&Lobby::OnCanConnect>(this));
    Connection->AddHandler<CmdStartBattleDesc>(Method<&Lobby::OnStartBattle>(this));
    Connection->AddHandler<CmdReadyForBattleDesc>(Method<&Lobby::OnReadyForBattle>(this));
    Connection->AddHandler<CmdLeaveBattleQueueDesc>(Method<&Lobby::OnLeaveQueue>(this));
    m_subscriptions.Add(m_realm->GroupActions->EventStopped, [this](const ZR_Core::BattleGroupDesc& group) {
        for (auto& [account, player] : m_players) // no message: the client knows, and is about to leave the lobby
            if (group.Players.ContainsKey(account)) player.SearchingSince.reset();
    });
    m_subscriptions.Add(m_accounts->EventLoggedOut, [this](int32_t account, int64_t) {
        m_battles->ChangeKey(account); // one of the logged-out devices may be in a battle
    });
    if (!m_battles->IsEmpty()) StartClock(); // continues the battles of the servers' last run
}
Lobby::~Lobby() = default;

bool Lobby::IsStartingBattle() const {
    return std::ranges::any_of(m_rounds, [](const auto& round) { return round->StartedBattle && !round->IsOver; });
}

void Lobby::StartClock() {
    constexpr auto Pace = std::chrono::milliseconds(200);
    m_timer.Start(Pace, Pace);
}

// ---- Messages from players

void Lobby::OnCanConnect(CmdCanConnectLobbyServerDesc& request) {
    const Ref client(dynamic_cast<ClientNetworkConnection*>(request.ReceiveInfo().Connection.Lock().Get()));
    if (!client) return;
    auto answer = CmdDesc::Get<CmdConnectLobbyServerAnswerDesc>();
    answer->CanConnect = CheckLogin(request.ProtocolVersion, request.PlayerId, request.Token);
    const bool isAccepted = answer->CanConnect == CanConnectResult::Allow;
    // If a battle is still waiting for the player, they have to log in again, which takes them back to the battle.
    if (isAccepted && !m_battles->Leave(request.PlayerId, request.BattleExitToken))
        throw KickValidateException(request, DisconnectMessage::NeedRelogin, "The player is in a battle.",
                                    request.PlayerId);
    Answer(request, std::move(answer));
    if (!isAccepted) return;
    Leave(request.PlayerId, GroupState::SomeoneDisconnected);
    AcceptClient(request.PlayerId, request.Token, *client);
    m_players.try_emplace(request.PlayerId);
    StartClock();
}

/// Closes the connection without sending the reason. If the player has to know it, the village host sends it.
void Lobby::KickClient(const Ref<Client>& client, DisconnectMessage reason, const std::string& comment) const {
    client->StopListening();
    const bool hasReconnected = reason == DisconnectMessage::KcOtherDeviceLogined; // on the same or another device
    client->Disconnect(
        hasReconnected ? NetTransportCloseStatus::NormalClosure : NetTransportCloseStatus::PolicyViolation, comment);
}

void Lobby::OnStartBattle(CmdStartBattleDesc& request) {
    const int32_t account = PlayerOf(request);
    auto answer = CmdDesc::Get<CmdStartBattleAnswerDesc>();
    answer->AnswerType = Join(account, request);
    if (answer->AnswerType != StartBattleAnswerType::Started &&
        answer->AnswerType != StartBattleAnswerType::NeedMorePings)
        StopGroup(account, GroupState::SomeoneNotEligibleToStart, {}); // so that the group doesn't wait for this player
    answer->ClustersInfo = ZR::MetagameService::BattleClustersInfoType::ClustersInRegionExists;
    if (answer->AnswerType == StartBattleAnswerType::NeedMorePings) answer->BattleHosts = m_settings.BattleHosts;
    if (answer->AnswerType == StartBattleAnswerType::PunishmentInProcess)
        answer->PunishmentTime =
            m_realm->Villages->Modify(account, [](HostVillage& village) { return village.ServerData.PunishedUntil; });
    answer->ConnectedCount = 1;
    answer->NoFreeBattleHost = !m_battles->HasCapacity();
    Answer(request, std::move(answer));
}

StartBattleAnswerType Lobby::Join(int32_t account, const CmdStartBattleDesc& request) {
    using enum StartBattleAnswerType;
    if (!LoadedVillages::HasRules() || m_settings.BattleHosts.empty()) return NotStarted;
    Player& player = m_players[account];
    if (player.SearchingSince || player.CurrentRound) CancelBattle(account, GroupState::SomeoneLeaveFindBattle);
    m_battles->ReleasePlayer(account); // in case the previous search has led to a battle
    const auto [punishedUntil, weeklyMods, trophies] = m_realm->Villages->Modify(account, [](HostVillage& village) {
        return std::tuple(village.ServerData.PunishedUntil, village.WeeklyModeController->ArenaMods(),
                          village.LeagueController().Trophies());
    });
    if (GameTime() < punishedUntil) return PunishmentInProcess;
    if (request.UseWeeklyMod && !weeklyMods) return NotStarted;
    const auto isMeasured = [&](const auto& cluster) { return request.BattleHostsPings.ContainsKey(cluster.Key); };
    if (std::ranges::none_of(m_settings.BattleHosts, isMeasured)) return NeedMorePings;

    const auto group = m_realm->Groups->FindByMember(account);
    if (group && !(group->Desc.ReadyForBattle && group->Fighters.Contains(account)))
        // Either the group is no longer ready, and the player is about to learn that, or it fights without the player.
        return NotStarted;
    const int32_t size = group ? group->Fighters.Count() : 1;
    if (request.IsRatedBattle && size > 1) return InvalidPlayerCountForSelectedArenaSubTypes;
    const auto availableArenas =
        m_realm->Villages->Modify(group ? group->Desc.AdminPlayerID : account, [](HostVillage& village) {
            return ZR::MetagameService::ArenaTypesEnabled().FindAll([&](ArenaType arena) {
                return !ZR::MetagameService::IsDevelopmentOnly(arena) &&
                       village.TutorialController->IsArenaTypeAvailable(arena, village.VillageController->Level());
            });
        });
    player.Rules = request.UseWeeklyMod ? WeeklyRules(*weeklyMods) : std::nullopt;
    player.Arenas =
        (request.UseWeeklyMod ? BXList{weeklyMods->ArenaType} : availableArenas).FindAll([&](ArenaType arena) {
            const bool isRequested =
                request.UseWeeklyMod || request.ArenaTypes.empty() || request.ArenaTypes.Contains(arena);
            return isRequested && SlotsPerSide(arena, player.Rules) >= size;
        });
    if (player.Arenas.empty()) return InvalidPlayerCountForSelectedArenaSubTypes;
    player.Mode = request.UseWeeklyMod    ? BattleMode::WeeklyMod
                  : request.IsRatedBattle ? BattleMode::Rating
                                          : BattleMode::RealtimeMultiplayer;
    player.Trophies = trophies;
    player.Platform = request.DevicePlatform;
    player.SearchingSince = Elapsed();
    player.SentQueueInfo = {};
    return Started;
}

void Lobby::OnReadyForBattle(CmdReadyForBattleDesc& answer) {
    const int32_t account = PlayerOf(answer);
    const Ref<Round> round = m_players[account].CurrentRound;
    if (!round || !round->NotReady.contains(account)) return;
    for (const auto& team : round->Teams)
        for (const QueueClient& client : team)
            if (client.PlayerDesc->AccountID == account)
                for (const int32_t player : round->Players())
                    Send<CmdPlayerReadyForBattleDesc>(player, [&](auto& message) {
                        message.QueuePlayerId = client.UniqueID;
                        message.IsReady = answer.IsReady;
                    });
    if (!answer.IsReady) return End(*round, LobbyState::LeavePlayer, {account}, GroupState::SomeoneNotAcceptBattle);
    round->NotReady.erase(account);
    if (round->NotReady.empty()) Begin(*round);
}

void Lobby::OnLeaveQueue(CmdLeaveBattleQueueDesc& message) {
    CancelBattle(PlayerOf(message), GroupState::SomeoneCancelBattle);
}

void Lobby::CancelBattle(int32_t account, GroupState reason) {
    const Ref<Round> round = m_players[account].CurrentRound;
    if (!round || !round->StartedBattle) return Leave(account, reason);
    m_battles->ReleasePlayer(account); // the others fight without this player
    if (round->Players().size() > 1) Punish(account);
    StopGroup(account, GroupState::StartBattle, {});
    Release(account, LobbyState::LeavePlayer);
}

void Lobby::OnLeft(int32_t account) {
    Leave(account, IsClosed() ? GroupState::StartBattle : GroupState::SomeoneDisconnected);
    m_players.erase(account);
}

/// Ends the player's search. If a battle was planned but not started yet, it is cancelled, since it can't start without
/// this player.
void Lobby::Leave(int32_t account, GroupState reason) {
    const auto player = m_players.find(account);
    if (player == m_players.end()) return;
    const Ref<Round> round = player->second.CurrentRound;
    const bool wasSearching = player->second.SearchingSince.has_value();
    player->second.SearchingSince.reset();
    if (round && !round->StartedBattle)
        End(*round, LobbyState::LeavePlayer, {account}, reason);
    else if (wasSearching && !round)
        StopGroup(account, reason, {account});
}

template <class M, class F> void Lobby::Send(int32_t account, F fill) const {
    const auto client = ClientOf(account);
    if (!client) return;
    auto message = CmdDesc::Get<M>();
    fill(*message);
    Store->RunAfterCommit([client, message = std::move(message)] { client->Send(message); });
}

// ---- The queue

void Lobby::Tick() {
    if (m_players.empty() && m_battles->IsEmpty()) return m_timer.Stop(); // until a player connects
    if (!LoadedVillages::HasRules()) return;
    m_battles->Tick();
    for (const auto& round : std::vector(m_rounds)) UpdateRound(round);
    std::erase_if(m_rounds, [](const auto& round) { return round->IsOver; });
    const bool mayOthersCome = m_players.size() > 1 || m_realm->OnlinePlayers->GetAccounts().size() > 1;
    while (m_battles->HasCapacity()) {
        const auto matchup = Match(GetWaitingParties(), mayOthersCome ? m_settings.WaitTimeout : base::TimeSpan());
        if (!matchup) break;
        CreateRound(*matchup);
    }
    for (auto& [account, player] : m_players)
        if (player.SearchingSince) SendQueueSize(account, player);
    NotifyBattlePlayersCount();
}

/// Returns the parties in the queue. Groups are included once all their members are connected.
std::vector<Party> Lobby::GetWaitingParties() {
    std::vector<Party> parties;
    for (auto& [account, player] : m_players) {
        if (!player.SearchingSince) continue;
        const base::TimeSpan waited = Elapsed() - *player.SearchingSince;
        Party party{{account}, player.Arenas, player.Mode, player.Rules, waited, player.Trophies};
        if (const auto group = m_realm->Groups->FindByMember(account)) {
            if (!group->Desc.ReadyForBattle) { // the player has joined a group since, and the client ends the search
                player.SearchingSince.reset();
                continue;
            }
            party.Players = {group->Fighters.begin(), group->Fighters.end()};
            const auto isConnected = [&](int32_t member) {
                const auto found = m_players.find(member);
                return IsBotAccount(member) || (found != m_players.end() && found->second.SearchingSince);
            };
            if (!std::ranges::all_of(party.Players, isConnected)) {
                if (party.Waited.TotalSeconds() < Rules().DisconnectedLobbyPlayerWaitTime) continue;
                Send<CmdFindBattleHostAnswerDesc>(account,
                                                  [](auto& answer) { answer.TeamsReady = LobbyState::TimeLeft; });
                player.SearchingSince.reset();
                StopGroup(account, GroupState::SomeoneConnectTimeout, {});
                continue;
            }
            if (*std::ranges::find_if_not(party.Players, IsBotAccount) != account)
                continue; // one member represents the group
        }
        parties.push_back(std::move(party));
    }
    return parties;
}

void Lobby::SendQueueSize(int32_t account, Player& player) const {
    const auto wantsTheSame = [&](const auto& other) {
        return other.second.SearchingSince && other.second.Mode == player.Mode &&
               player.Arenas.Exists([&](ArenaType arena) { return other.second.Arenas.Contains(arena); });
    };
    const auto connected = static_cast<int32_t>(std::ranges::count_if(m_players, wantsTheSame));
    // DisconnectedCount is the number of players who are still missing.
    const std::tuple queueInfo(connected, std::max(0, 2 * SlotsPerSide(player.Arenas[0], player.Rules) - connected),
                               !m_battles->HasCapacity());
    if (std::exchange(player.SentQueueInfo, queueInfo) == queueInfo) return;
    Send<CmdBattleQueueSizeChangedDesc>(account, [&](auto& message) {
        std::tie(message.ConnectedCount, message.DisconnectedCount, message.NoFreeBattleHost) = queueInfo;
    });
}

void Lobby::NotifyBattlePlayersCount() {
    const auto count = static_cast<uint32_t>(m_battles->PlayersCount());
    if (std::exchange(m_realm->BattlePlayersCount, count) == count) return;
    m_realm->OnlinePlayers->NotifyPlayersCount(CmdPlayersCountChangedDesc::ChangeType::Battle, count);
}

// ---- A battle, from the teams to the host

void Lobby::CreateRound(const Matchup& matchup) {
    const auto round = base::Make<Round>();
    round->Battle = matchup;
    round->Teams = MakeTeams(*m_realm, matchup);
    for (auto& side : round->Battle.Teams) std::erase_if(side, IsBotAccount);
    const auto players = round->Players();
    for (const int32_t account : players) {
        m_players[account].SearchingSince.reset();
        m_players[account].CurrentRound = round;
    }
    if (players.size() > 1) round->NotReady = {players.begin(), players.end()}; // a single player starts immediately
    round->Deadline = Elapsed() + std::chrono::seconds(Rules().BattlePrepareTime);
    m_rounds.push_back(round);
    for (const int32_t account : players)
        Send<CmdBattleTeamsCreatedDesc>(account, [&](auto& message) {
            message.Timer = Rules().BattlePrepareTime * 1000;
            message.TeamsReady = round->NotReady.empty();
            message.Teams = round->Teams;
            message.BattleHostClusterName = m_settings.BattleHosts.Keys()[0];
        });
    if (round->NotReady.empty()) Begin(*round);
}

void Lobby::UpdateRound(const Ref<Round>& round) {
    if (round->IsOver || (!round->StartedBattle && Elapsed() < round->Deadline)) return;
    if (!round->StartedBattle)
        End(*round, LobbyState::TimeLeft, round->NotReady, GroupState::SomeoneNotAcceptBattle);
    else if (round->StartedBattle->CurrentState == Battles::State::Over) // the battle's host has failed
        End(*round, LobbyState::HostNotFound);
    else if (round->StartedBattle->CurrentState == Battles::State::Running && Elapsed() >= round->Deadline)
        End(*round, LobbyState::Success);
}

/// Remembers who fights, so that the players can find each other afterwards.
void Lobby::RecordFighters(const Round& round) const {
    for (int32_t side = 0; side < 2; ++side) {
        BXList<int32_t> fighters;
        for (const auto* team : {&round.Teams[side], &round.Teams[1 - side]})
            for (const QueueClient& client : *team) fighters.Add(client.PlayerDesc->AccountID);
        for (const int32_t account : round.Battle.Teams[side])
            m_realm->Villages->Modify(account,
                                      [&](HostVillage& village) { village.ServerData.LastFighters = fighters; });
    }
}

void Lobby::Begin(Round& round) {
    BattleSetup setup = MakeBattleSetup(*m_realm, round.Battle, round.Teams);
    setup.BalanceVersion = m_settings.BalanceVersion;
    for (const auto& player : setup.Players)
        player.SessionInfo->Platform = m_players.at(player.SessionInfo->AccountID).Platform;
    for (auto& team : round.Teams)
        for (QueueClient& client : team)
            for (const auto& player : setup.Players)
                if (player.SessionInfo->AccountID == client.PlayerDesc->AccountID) {
                    client.DeltaTrophiesWin = player.GameplayInfo->DeltaTrophiesWin;
                    client.DeltaTrophiesDefeat = player.GameplayInfo->DeltaTrophiesDefeat;
                }
    const int32_t chance = FirstTeamWinChance(setup);
    RecordFighters(round);
    round.StartedBattle = m_battles->Start(std::move(setup));
    round.Deadline = Elapsed() + std::chrono::milliseconds(Rules().BattlePostPrepareTime);
    for (const int32_t account : round.Players())
        Send<CmdTeamsReadyForBattleDesc>(account, [&](auto& message) {
            message.Team1WinChance = chance;
            message.Team2WinChance = 100 - chance;
            message.Teams = round.Teams;
        });
}

void Lobby::End(Round& round, LobbyState state, const std::set<int32_t>& spoilers, GroupState reason) {
    round.IsOver = true;
    std::vector<int32_t> players = round.Players();
    std::erase_if(players, [&](int32_t account) { // players who have left the round may be in another search by now
        const auto player = m_players.find(account);
        return player != m_players.end() && player->second.CurrentRound != &round;
    });
    for (const int32_t account : players) Release(account, state);
    for (const int32_t account : players) StopGroup(account, reason, spoilers);
    if (round.Players().size() > 1)
        for (const int32_t account : spoilers) Punish(account);
}

void Lobby::Release(int32_t account, LobbyState state) {
    if (const auto player = m_players.find(account); player != m_players.end()) player->second.CurrentRound = nullptr;
    const auto host = state == LobbyState::Success ? m_battles->FindBattle(account) : std::nullopt;
    Send<CmdFindBattleHostAnswerDesc>(account, [&](auto& answer) {
        // Without a host, the player has left the battle in the meantime.
        answer.TeamsReady = state == LobbyState::Success && !host ? LobbyState::LeavePlayer : state;
        if (host) answer.BattleHostInfo = *host;
    });
}

void Lobby::Punish(int32_t account) const {
    if (Rules().LobbyPunishmentForCancelGame <= 0 || IsClosed()) return;
    m_realm->Villages->Modify(account, [](HostVillage& village) {
        village.ServerData.PunishedUntil = GameTime().AddSeconds(Rules().LobbyPunishmentForCancelGame);
    });
}

/// Ends the search of the player's group. If members of the group are to blame, only they have to get ready again, and
/// the others wait for them. Otherwise, all members have to. If players outside the group are to blame, clients get the
/// reason StartBattle, because `reason` would blame a member of the group.
void Lobby::StopGroup(int32_t account, GroupState reason, const std::set<int32_t>& spoilers) const {
    const auto group = m_realm->Groups->FindByMember(account);
    if (!group || !group->Desc.ReadyForBattle || !group->Fighters.Contains(account)) return;
    const auto spoilersInGroup =
        group->Desc.Players.Keys().FindAll([&](int32_t member) { return spoilers.contains(member); });
    if (!spoilersInGroup.empty())
        // PlayerState::StartBattle means that a player is no longer ready.
        m_realm->GroupActions->SetReady(spoilersInGroup, BattleGroupActions::PlayerState::StartBattle, reason);
    else
        m_realm->GroupActions->Stop(account, spoilers.empty() ? reason : GroupState::StartBattle);
}

}
