#pragma once

#include "client/battle/session/IBattleHostConnection.h"
#include "client/connection/ClockSync.h"
#include "client/connection/ServerLink.h"
#include "core/utils/Singleton.h"
#include "game/battle/session/BattleSessionBase.h"

/// The player's battle on a host: the connection there, the session that mirrors the battle here, and what the profile
/// remembers of it, so that he can come back when the game ends before the battle does.
class BattleHost final : public base::Object, public IBattleHostConnection {
public:
    using Session = ZR_Core::GameSession::BattleSessionBase;
    /// How the session is made. Without it nobody plays on hosts.
    static inline std::function<base::Ref<Session>(base::Ref<const BattleSessionSettings>)> MakeSession;

    BattleHost() { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(this); }
    ~BattleHost() override { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(nullptr); }

    void StartBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo) override;
    /// By who has loaded the arena: the player may fight.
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
    float BattleHostDeltaTime = 0; ///< seconds that his clock is ahead of the time since this program's start
    /// Milliseconds there and back; -1 while nobody is connected.
    int64_t PingTime() const;

private:
    class Link;
    void OnConnected();
    void OnTimeKnown(float deltaTime);
    void OnEnded(const ServerLink::End& end);
    void OnSessionStateChanged(BattleSessionState state);
    Duskel::Async::FireAndForget StopBattleAsync();

    base::Ref<Link> m_link;
};
