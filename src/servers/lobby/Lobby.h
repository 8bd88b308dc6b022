#pragma once

#include "base/Timer.h"
#include "protocol/lobby/QueueCommands.h"
#include "servers/accounts/PlayerServer.h"
#include "servers/lobby/Battles.h"
#include "servers/lobby/Matchmaking.h"

namespace GameServers {

/// Matchmaking. A player who requests a battle waits for others, and after a while bots fill the remaining slots. Then
/// all players confirm that they are ready, a battle host starts the battle, and the players get its address. Players
/// who spoil a battle for others get a penalty: they can't start another search for some time.
class Lobby final : public PlayerServer {
public:
    static constexpr char Path[] = "/lobby/sessions/client-session";

    struct Settings {
        base::TimeSpan WaitTimeout = std::chrono::seconds(4); ///< how long players wait for others, if any are online
        BXDictionary<std::string, std::string> BattleHosts;   ///< for each cluster of battle hosts, the address to ping
        int32_t BalanceVersion = 0;                           ///< the version of the balance in battles
    };
    Lobby(base::Ref<GameServers::Realm> realm, base::Ref<GameServers::Battles> battles, Settings settings);
    ~Lobby() override;
    /// True while players wait for the host of their battle, which has to start first.
    bool IsStartingBattle() const;

private:
    using LobbyState = ZR::MetagameService::LobbyState;
    /// Why a group isn't ready for battle any more. Players see no message if the reason is GroupState::StartBattle.
    using GroupState = ZR::MetagameService::BattleGroupReadyState;
    struct Player;
    struct Round;

    // Messages from players.
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectLobbyServerDesc& request);
    void OnStartBattle(ZR_MultiplayerCore::CmdStartBattleDesc& request);
    ZR_MultiplayerCore::StartBattleAnswerType Join(int32_t account,
                                                   const ZR_MultiplayerCore::CmdStartBattleDesc& request);
    void OnReadyForBattle(ZR_MultiplayerCore::CmdReadyForBattleDesc& answer);
    void OnLeaveQueue(ZR_MultiplayerCore::CmdLeaveBattleQueueDesc& message);
    void OnLeft(int32_t account) override;
    /// True once StopAsync has disconnected all players. So none of them is to blame.
    bool IsClosed() const { return Connection->Status() != BX::Network::ServerNetworkStatus::Started; }
    /// Called when the player cancels the battle or starts another search.
    void CancelBattle(int32_t account, GroupState reason);
    void Leave(int32_t account, GroupState reason);
    void KickClient(const base::Ref<Client>& client, ZR_MultiplayerCore::DisconnectMessage reason,
                    const std::string& comment) const override;
    template <class M, class F> void Send(int32_t account, F fill) const;

    // The queue. It is updated a few times a second while players are connected or battles run.
    void StartClock();
    void Tick();
    std::vector<Party> GetWaitingParties();
    void SendQueueSize(int32_t account, Player& player) const;
    void NotifyBattlePlayersCount();

    // A round: the players who are chosen for one battle, until its host is ready.
    void CreateRound(const Matchup& matchup);
    void UpdateRound(const base::Ref<Round>& round);
    void Begin(Round& round);
    void RecordFighters(const Round& round) const;
    /// Ends a round. `spoilers` are the players to blame, if any.
    void End(Round& round, LobbyState state, const std::set<int32_t>& spoilers = {},
             GroupState reason = GroupState::StartBattle);
    /// Informs a player whether the battle takes place, and allows them to join another round.
    void Release(int32_t account, LobbyState state);
    void Punish(int32_t account) const;
    void StopGroup(int32_t account, GroupState reason, const std::set<int32_t>& spoilers) const;

    const base::Ref<GameServers::Realm> m_realm;
    const base::Ref<GameServers::Battles> m_battles;
    const Settings m_settings;
    std::map<int32_t, Player> m_players; // by account
    std::vector<base::Ref<Round>> m_rounds;
    base::Timer m_timer;
    Subscriptions m_subscriptions;
};

}
