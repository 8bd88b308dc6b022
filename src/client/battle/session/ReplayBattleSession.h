#pragma once

#include "game/battle/replay/Replay.h"
#include "game/battle/replay/RespawnControllerReplay.h"
#include "protocol/battle/MultiPlayerSessionBase.h"

/// A battle that a host has recorded, as one of its players has seen it. What the host told him comes back at its time,
/// and does what it did.
class ReplayBattleSession final : public ZR_MultiplayerCore::MultiPlayerSessionBase {
public:
    ReplayBattleSession(ZR_Core::ReplayData replay, int32_t accountID);

    void GameBegin() override;
    void GameEnd() override;
    void Tick() override;

    /// Whom the replay follows.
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
    bool IsNextDue() const;
    static void Play(const ZR_Core::ReplayCmdDesc& recorded);

    const ZR_Core::ReplayData m_replay;
    const base::Ref<RespawnControllerReplay> m_respawnController = base::Make<RespawnControllerReplay>();
    int32_t m_next = 0; // message
    int32_t m_accountID;
    SessionInfoPlayer::State m_state{};
};
