#pragma once

#include "client/lobby/BattleQueueController.h"
#include "client/lobby/FindBattleController.h"
#include "protocol/lobby/IBattleSearch.h"

namespace MultiPlayerAsync {
class BattleGroupReadyForBattleController;
}

/// The player's way into a battle with others: his group gets ready, if he has one, and the lobby finds a battle. It is
/// a part of MultiPlayerManager, whose events tell the screens what becomes of it.
class BattleSearch final : public base::Object, public IBattleSearch {
public:
    using FindBattleController = MultiPlayerAsync::FindBattleController;

    BattleSearch();
    ~BattleSearch() override;
    void Tick();
    void DeInit();

    // ---- The search. There has to be one for ReadyForBattle, LeaveBattleQueue and StopSearchForBattle.

    /// Whoever follows it subscribes before.
    void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode);
    ActionNative<> EventBegun; ///< the lobby may let him wait before it answers
    /// What he says when there are enough players.
    void ReadyForBattle(bool isReady) const { m_search->ReadyForBattle(isReady); }
    void LeaveBattleQueue();
    /// Leaves the queue of his group, or his own.
    void LeaveAnyBattleQueue() override;
    void StopSearchForBattle() override;
    void StartBattleLobby() override;

    bool IsSearchingForBattle() const override { return m_search && !m_search->Complete; }
    bool IsAnyControllerInProcess() const override;
    /// The present search or the last one, whose teams can still be looked at; or null.
    const base::Ref<FindBattleController>& Current() const noexcept { return m_search; }

    BattleQueueController Queue;
    bool LobbyServerConnected = false;
    // The last news of the queue.
    int32_t LastBattleQueueReadyCount = 0, LastBattleQueueMissingCount = 0;
    bool LastNoFreeBattleHost = false;

    /// Whether a player who leaves the search now spoils the battle for other people.
    bool ShouldApplyBattleQueuePunishment() const;
    /// The player in the teams of the present search. Throws Exception when he isn't there.
    const ZR_Core::QueueClient& GetLocalQueueClient() const;

    // ---- His group

    void TryInitBattleGroupReadyForBattleController(const BXList<ArenaType>& arenaTypes, BattleMode battleMode);
    void StartBattleGroupReadyControllerTry(const BXList<ArenaType>& arenaTypes, BattleMode battleMode);
    void StopBattleGroupReadyControllerTry() override;

private:
    void OnDisconnectedFromLobbyServer();
    void OnQueueSizeChanged(int32_t ready, int32_t missing, bool noFreeBattleHost);
    void OnFailedStartBattle();
    void OnBattleStarted(const ZR_Core::ClientBattleInfo& battle);
    void OnLeaveBattleGroup(int32_t battleGroupID);
    void OnBattleGroupReadyForBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                                     ZR::MetagameService::BattleGroupReadyState state);

    base::Ref<FindBattleController> m_search;
    ZR_MultiplayerCore::AsyncControllerContainer m_running;
    base::Ref<MultiPlayerAsync::BattleGroupReadyForBattleController> m_group;
    Subscriptions m_searchEvents, m_groupEvents;
    BX::Core::Registered<IBattleSearch> m_registered{*this};
};
