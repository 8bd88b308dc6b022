#pragma once

#include "base/Timer.h"
#include "protocol/lobby/QueueCommands.h"
#include "standin/accounts/PlayerServer.h"
#include "standin/lobby/Battles.h"
#include "standin/lobby/Matchmaking.h"

namespace StandIn {

/// Brings players together for battles. Who asks for one waits for others, and after a while bots take the places that
/// are left. Then all people say whether they are ready, a battle host begins the battle, and they hear where it is.
/// Who spoils it for others is punished: for some time he can't ask.
class Lobby final : public PlayerServer {
public:
    static constexpr char Path[] = "/lobby/sessions/client-session";

    struct Settings {
        base::TimeSpan Patience = std::chrono::seconds(4);  ///< that players wait for others, if there are any
        BXDictionary<std::string, std::string> BattleHosts; ///< by cluster, the address that answers pings
        int32_t BalanceVersion = 0;                         ///< by which battles are fought
    };
    Lobby(base::Ref<StandIn::Realm> realm, base::Ref<StandIn::Battles> battles, Settings settings);
    ~Lobby() override;

private:
    using LobbyState = ZR::MetagameService::LobbyState;
    using GroupState = ZR::MetagameService::BattleGroupReadyState;
    struct Player;
    struct Round;

    // What players say.
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectLobbyServerDesc& hello);
    void OnStartBattle(ZR_MultiplayerCore::CmdStartBattleDesc& wish);
    ZR_MultiplayerCore::StartBattleAnswerType Join(int32_t account, const ZR_MultiplayerCore::CmdStartBattleDesc& wish);
    void OnReadyForBattle(ZR_MultiplayerCore::CmdReadyForBattleDesc& answer);
    void OnLeaveQueue(ZR_MultiplayerCore::CmdLeaveBattleQueueDesc& message);
    void OnLeft(int32_t account) override;
    /// The player doesn't want the battle any more, or wants another one.
    void GiveUp(int32_t account, GroupState why);
    void Leave(int32_t account, GroupState why);
    void ThrowOut(const base::Ref<Client>& client, ZR_MultiplayerCore::DisconnectMessage why,
                  const std::string& comment) const override;
    template <class M, class F> void Tell(int32_t account, F fill) const;

    // The queue. It moves a few times a second, while anybody is here or a battle runs.
    void StartClock();
    void Tick();
    std::vector<Party> Waiting();
    void TellQueueSize(int32_t account, Player& player) const;
    void TellPlayersInBattles();

    // A battle, from its teams to its host.
    void Gather(const Matchup& matchup);
    void GoOn(const base::Ref<Round>& round);
    void Begin(Round& round);
    void NoteFighters(const Round& round) const;
    /// What has become of it. `spoilers` are to blame, if anybody is.
    void End(Round& round, LobbyState state, const std::set<int32_t>& spoilers = {},
             GroupState why = GroupState::StartBattle);
    /// Tells a player what has become of his round, and frees him for another one.
    void Release(int32_t account, LobbyState state);
    void Punish(int32_t account) const;
    void StopGroup(int32_t account, GroupState why, const std::set<int32_t>& spoilers) const;

    const base::Ref<StandIn::Realm> m_realm;
    const base::Ref<StandIn::Battles> m_battles;
    const Settings m_settings;
    std::map<int32_t, Player> m_players; // by their accounts
    std::vector<base::Ref<Round>> m_rounds;
    base::Timer m_clock;
    Subscriptions m_subscriptions;
};

}
