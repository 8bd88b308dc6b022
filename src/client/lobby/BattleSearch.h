#pragma once

#include "client/lobby/BattleQueueController.h"
#include "client/lobby/FindBattleController.h"
#include "protocol/lobby/IBattleSearch.h"

namespace MultiPlayerAsync {
class BattleGroupReadyForBattleController;
}

/// The player's way into an online battle: if they have a group, it gets ready first, then the lobby finds a
/// battle. This object is part of MultiPlayerManager, whose events inform the screens.
class BattleSearch final : public base::Object, public IBattleSearch {
public:
    using FindBattleController = MultiPlayerAsync::FindBattleController;

    BattleSearch();
    ~BattleSearch() override;
    void Tick();
    void DeInit();

    // ---- The search. Call ReadyForBattle, LeaveBattleQueue and StopSearchForBattle only after StartFindBattle.

    /// Can raise events of this object and of MultiPlayerManager before it returns, so subscribe to them first.
    void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode);
    ActionNative<> EventSearchStarted; ///< raised at once; the lobby may take some time to answer
    /// The player's answer when there are enough players.
    void ReadyForBattle(bool isReady) const { m_search->ReadyForBattle(isReady); }
    /// Ends the search and informs the lobby.
    void LeaveBattleQueue();
    /// Leaves the lobby's queue or, if the player is still waiting for their group, stops being ready in the group.
    void LeaveAnyBattleQueue() override;
    /// Ends the search without informing the lobby.
    void StopSearchForBattle() override;
    /// Starts a search with the selected arenas. For players in groups or battles, see IBattleSearch.
    void StartBattleLobby() override;

    bool IsSearchingForBattle() const override { return m_search && !m_search->Complete; }
    bool IsBattleStarting() const override { return IsSearchingForBattle() && m_search->TeamsReady; }
    bool IsAnyControllerInProcess() const override;
    /// The current or last search, whose teams are still available, or null.
    const base::Ref<FindBattleController>& Current() const noexcept { return m_search; }

    BattleQueueController Queue;
    bool LobbyServerConnected = false;
    // The last update from the queue.
    int32_t LastBattleQueueReadyCount = 0, LastBattleQueueMissingCount = 0;
    bool LastNoFreeBattleHost = false;

    /// True if the player would spoil the battle for other people by leaving the search now.
    bool ShouldApplyBattleQueuePunishment() const;
    /// The player in the teams of the current search. Throws Exception if they aren't in any.
    const ZR_Core::QueueClient& GetLocalQueueClient() const;

    // ---- The player's group

    /// Reports that the player is ready to fight with their group, and waits for the other members. If the player is
    /// already waiting, only changes the arenas and the mode.
    void TryInitBattleGroupReadyForBattleController(const BXList<ArenaType>& arenaTypes, BattleMode battleMode);
    /// Like TryInitBattleGroupReadyForBattleController, but does nothing if the player is already waiting.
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
    ZR_MultiplayerCore::AsyncControllerContainer m_controllers;
    base::Ref<MultiPlayerAsync::BattleGroupReadyForBattleController> m_groupController;
    Subscriptions m_searchEvents, m_groupEvents;
    BX::Core::Registered<IBattleSearch> m_registered{*this};
};
