#pragma once

#include "async/TaskTracker.h"
#include "client/IClientWorkflow.h"
#include "client/battle/session/ReplayBattleSession.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "client/presentation/village/VillageRenderer.h"

namespace ZR_Client {

/// Takes the client from its start into battles and back.
class ClientWorkflow final : public base::Object, public IClientWorkflow {
public:
    using Task = Duskel::Async::Task<>;
    using FireAndForget = Duskel::Async::FireAndForget;

    /// Only one level is loaded at a time. A restart or exit of the game waits for it.
    BX::Core::Asynchrony::TaskTracker LevelLoadingTracker;
    GameState CurrentGameState() const noexcept { return m_gameState; }
    /// True until a battle or the village is loaded, unless the player has just returned from an online battle.
    bool NeedVillageIntroShow = !std::exchange(s_comesFromBattle, false);
    /// The session of a battle that runs only on this device, such as the tutorial or training. The session of an
    /// online battle is BattleHost::CurSession.
    base::Ref<TutorialBattleSession> TutorialSession;
    base::Ref<ReplayBattleSession> ReplaySession;

    /// Whether the connection to the village host may end without a message to the player.
    bool CanHiddenDisconnectFromHost() const override;

    /// Called first. Creates the log's filter and the cursor, and waits for missing files of the game.
    Task HandlePreloadedState();
    Task InitClientAsync();
    /// Tests set this function to take the player to their village without servers. If it is empty, the player logs in
    /// at the servers.
    static inline std::function<void(ClientWorkflow&)> LogIn;
    /// True if the login needs the servers on this machine.
    static bool NeedsLocalServers();
    base::Ref<base::Object> LoginResources; ///< an object that LogIn needs until the client ends; otherwise null
    Task DisposeClientAsync();

    // ---- Into a battle. Only one of these runs at a time: a search, a battle or a replay.

    /// True if none of them is running.
    bool IsFree() const;
    /// Like IsFree, but also shows a message to the player if a search is running.
    bool CanStartBattle() const override;

    void StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                     std::optional<int32_t> raidProgressId = {}) override;
    void StartBattleLobby() override;
    void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) override;
    /// For developers. Only logs a warning, because no server supports battles without a lobby yet.
    void StartBattleWithoutLobby();

    // The next three do nothing if a search, a battle or a replay is running.

    void LoadTutorialBattle(BattleMode battleMode, ArenaType arenaType); ///< also for training and the benchmark
    void LoadSingleBattle(ArenaType arenaType, BattleMode subType);      ///< for developers
    /// Shows a recorded battle as the player `accountID` saw it.
    void LoadReplayBattle(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID);

    /// The battle's session must exist. Must not be called while another level is being loaded.
    FireAndForget BeginLoadBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState);
    void LoadMultiplayerBattle(ArenaType arena) override;
    /// Called when the arena has been loaded. A battle with others starts later.
    void GameBegin();
    void GameShow() override;

    // ---- Back to the village

    /// Must not be called while another level is being loaded.
    FireAndForget BeginLoadVillage(bool afterBattle) override;
    /// Does nothing if the village isn't shown.
    Task DisposeVillage();
    /// Loads the village as soon as the tutorial allows it.
    void LoadVillageAfterTutorial();
    FireAndForget LoadVillageAfterSinglePlayerBattle();
    /// Called before EndBattle. Completes when a running replay can receive no more messages.
    Task StopReplay();
    /// Does nothing if there is no battle.
    void EndBattle();

private:
    void SetGameState(GameState state) noexcept { m_gameState = state; }

    void DelayBattle(BattleMode battleMode, std::function<void()> load);
    void DelayLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState);
    FireAndForget LoadLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState);
    static Task LoadSmileysAsync();
    Task LoadBattleAsync(BattleMode battleMode, ArenaType arenaType);
    void OnBattleLevelLoaded();
    void OnMultiplayerBattleLoaded();
    void OnFindBattleHost(const ZR_Core::ClientBattleInfo& battle);
    void OnBattleStopped();
    void StartNextBattle();
    static Task StartServersAsync();
    void OnFindHostCompleted();

    Task LoadVillageAsync(bool afterBattle);
    Duskel::Async::Task<bool> LoadSeasonAsync();
    Task ShowVillageAsync();

    static inline bool s_comesFromBattle = false; ///< static: after an online battle, a new ClientWorkflow is created
    GameState m_gameState = GameState::Connecting;
    bool m_isVillageShown = false;
    base::Ref<VillageRenderer> m_villageRenderer;
    base::Ref<base::Object> m_voices;      // voice chat in battles
    base::Ref<base::Object> m_commentator; // null unless Commentator::Say is set
    Subscriptions m_subscriptions;
    Subscriptions m_nextBattleEvents;
    BX::Core::Registered<IClientWorkflow> m_registered{*this};
};

}
