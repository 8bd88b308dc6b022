#pragma once

#include "client/battle/session/IBattleHostConnection.h"
#include "client/connection/ClockSync.h"
#include "client/connection/ServerLink.h"
#include "core/utils/Singleton.h"
#include "net/udp/RudpConfiguration.h"
#include "protocol/battle/MultiPlayerSessionBase.h"

/// The player's battle on a host: the connection to it, the session that mirrors the battle here, and the data in the
/// profile that lets the player return if the program ends while the battle goes on.
class BattleHost final : public base::Object,
                         public IBattleHostConnection,
                         public ZR_MultiplayerCore::IMultiplayerManager {
public:
    using Session = ZR_Core::GameSession::BattleSessionBase;
    /// Creates the session. If this is empty, online battles aren't possible.
    static inline std::function<base::Ref<Session>(base::Ref<const BattleSessionSettings>, BattleHost&)> MakeSession;
    /// True if the game runs without a user. In online battles, a bot then plays for the player.
    static inline bool IsUnattended = false;
    /// Simulated network faults, to test the game on a bad connection.
    static inline BX::Network::Rudp::SimulationOptions Simulation;
    /// Called at start-up: enables online battles.
    static void Install();

    BattleHost();
    ~BattleHost() override;

    void StartBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo) override;
    /// Called when the arena has been loaded: the player may fight.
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

    // The state of the connection, and reports to the host about ping and frame rate.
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
    void OnTimeSynced(float deltaTime);
    void OnEnded(const ServerLink::End& end);
    void OnSessionStateChanged(BattleSessionState state);
    Duskel::Async::FireAndForget StopBattleAsync();

    base::Ref<Link> m_link;
    bool m_isReconnect = false; // to the battle that the profile remembers
    BX::Core::Registered<IBattleHostConnection, IMultiplayerManager> m_registered{*this};
};
