#pragma once

#include "client/battle/session/ReplayTransport.h"
#include "game/characters/respawn/RespawnControllerReplay.h"
#include "net/connections/ClientNetworkConnection.h"
#include "protocol/battle/MultiPlayerSessionBase.h"

/// A recorded battle, as one of its players has seen it. The host's messages to this player arrive over a connection
/// again, and have the same effects.
class ReplayBattleSession final : public ZR_MultiplayerCore::MultiPlayerSessionBase, public IStartGameHandler {
public:
    ReplayBattleSession(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID);

    void GameBegin() override;
    /// Called before GameEnd. Completes when no more messages can arrive.
    Duskel::Async::Task<> StopReplayConnection();
    void GameEnd() override;

    /// The player who is being watched, which can be any player of the battle.
    int32_t AccountID() const override { return m_accountID; }
    void SetAccountID(int32_t value);
    SessionInfoPlayer& GetLocalPlayerSessionInfo() const override;
    SessionInfoPlayer::State LocalPlayerSessionState() const override { return m_state; }
    void SetLocalPlayerSessionState(SessionInfoPlayer::State state) override { m_state = state; }

    bool IsAnyRespawnSlotAvailable(int32_t) const override { return false; }
    int32_t GetFreeRespawnSlot(int32_t) const override { return 0; }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_respawnController; }

private:
    void TickBattle() override;
    Duskel::Async::Task<BX::Network::NetMessageHandleResult> ReplayMiddleware(base::Ref<BX::Network::CmdDesc> message,
                                                                              BX::Network::HandleNetMessage next);

    const base::Ref<BX::Network::ClientNetworkConnection> m_connection;
    const base::Ref<RespawnControllerReplay> m_respawnController = base::Make<RespawnControllerReplay>();
    int32_t m_accountID;
    SessionInfoPlayer::State m_state{};
};
