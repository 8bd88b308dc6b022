#pragma once

#include "client/battle/session/IBattleHostConnection.h"
#include "client/connection/ClockSync.h"
#include "client/connection/ServerLink.h"
#include "core/utils/Singleton.h"
#include "net/udp/RudpConfiguration.h"
#include "protocol/battle/MultiPlayerSessionBase.h"

/// The player's battle on a host: the connection there, the session that mirrors the battle here, and what the profile
/// remembers of it, so that he can come back when the game ends before the battle does.
class BattleHost final : public base::Object,
                         public IBattleHostConnection,
                         public ZR_MultiplayerCore::IMultiplayerManager {
public:
    using Session = ZR_Core::GameSession::BattleSessionBase;
    /// How the session is made. Without it nobody plays on hosts.
    static inline std::function<base::Ref<Session>(base::Ref<const BattleSessionSettings>, BattleHost&)> MakeSession;
    /// Nobody sits before this game: on hosts, a bot plays for its player.
    static inline bool IsUnattended = false;
    /// Faults of the network, to try how the game is on a bad one.
    static inline BX::Network::Rudp::SimulationOptions Simulation;
    /// At start-up: who logs in can play on hosts.
    static void Install();

    BattleHost();
    ~BattleHost() override;

    void StartBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo) override;
    /// Called by who has loaded the arena: the player may fight.
    void BattleLevelLoaded();
    void StopBattle() override { StopBattleAsync(); }

    void Send(base::Ref<BX::Network::CmdDesc> message, BX::Network::DeliveryMethod deliveryMethod) override;
    Duskel::Async::Task<> StopBattleHostConnection() override;
    void DisconnectFromBattleHost() override;
    void DeInitBattleSession();

    void Tick() const {
        if (CurSession && CurSession->IsGameBegin) CurSession->Tick();
    }
    void LateTick() const {
        if (CurSession && CurSession->IsGameBegin) CurSession->LateTick();
    }

    base::Ref<Session> CurSession;

    // How good the connection is.
    bool IsConnected() const;
    std::string Address() const override;
    std::optional<int32_t> Ping() const override;
    ZR_Core::NetworkReachability Reachability() const override;
    void SendPing(int32_t milliseconds) override;
    void SendBattleInfo(const PlayerBattleInfo& info) override;

private:
    void SendCmd(base::Ref<BX::Network::CmdDesc> command) override;
    base::Ptr<ZR_MultiplayerCore::MultiPlayerSessionBase> MPSession() const override;

    class Link;
    void OnConnected();
    void OnTimeKnown(float deltaTime);
    void OnEnded(const ServerLink::End& end);
    void OnSessionStateChanged(BattleSessionState state);
    Duskel::Async::FireAndForget StopBattleAsync();

    base::Ref<Link> m_link;
    bool m_isReturn = false; // into the battle that the profile remembers
    BX::Core::Registered<IBattleHostConnection, IMultiplayerManager> m_registered{*this};
};
