#pragma once

#include "async/TaskTracker.h"
#include "client/IClientWorkflow.h"
#include "client/battle/session/ReplayBattleSession.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "client/presentation/village/VillageRenderer.h"

namespace ZR_Client {

/// Leads the client from its start into battles and back.
class ClientWorkflow final : public base::Object, public IClientWorkflow {
public:
    using Task = Duskel::Async::Task<>;
    using FireAndForget = Duskel::Async::FireAndForget;

    /// One level is loaded at a time. Who restarts or ends the game waits for it.
    BX::Core::Asynchrony::TaskTracker LevelLoadingTracker;
    /// How far it has come.
    GameState CurrentGameState() const noexcept { return m_gameState; }
    bool NeedVillageIntroShow = !std::exchange(s_comesFromBattle, false); ///< until a battle or the village was loaded
    /// Every battle on this device. BattleHost has the others.
    base::Ref<TutorialBattleSession> TutorialSession;
    base::Ref<ReplayBattleSession> ReplaySession;

    /// Whether the connection to the village's host may go without a word to the player.
    bool CanHiddenDisconnectFromHost() const override;

    Task HandlePreloadedState();
    Task InitClientAsync();
    /// How the player gets into his village: through the servers, unless a test puts another way here.
    static inline std::function<void(ClientWorkflow&)> LogIn;
    /// Whether that leads through the servers on this machine.
    static bool NeedsLocalServers();
    base::Ref<base::Object> Guest; ///< what that needs until the end
    Task DisposeClientAsync();

    // ---- Into a battle. One thing at a time: a search, a battle, or the replay of one. Whoever begins something asks
    // here what runs already.

    bool IsFree() const;
    bool MayBegin() const override;

    void StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                     std::optional<int32_t> raidProgressId = {}) override;
    void StartBattleLobby() override;
    void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) override;
    /// Begins a battle without the lobby, for developers. No server does so yet; the way goes on when a battle host is
    /// found.
    void StartBattleWithoutLobby();
    // These do nothing when he isn't free.

    void LoadTutorialBattle(BattleMode battleMode, ArenaType arenaType);
    void LoadSingleBattle(ArenaType arenaType, BattleMode subType);
    /// Shows a recorded battle of this player, which came from a village host.
    void LoadReplayBattle(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID);

    /// The battle's session has to be there. Fails while another level is being loaded.
    FireAndForget BeginLoadBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState);
    void LoadMultiplayerBattle(ArenaType arena) override;
    /// The arena is loaded, and the battle has begun.
    void GameBegin();
    void GameShow() override;

    // ---- And back

    /// Fails while another level is being loaded.
    FireAndForget BeginLoadVillage(bool afterBattle) override;
    /// Does nothing while it isn't shown.
    Task DisposeVillage();
    /// Loads the village as soon as the tutorial lets him go.
    void LoadVillageAfterTutorial();
    FireAndForget LoadVillageAfterSinglePlayerBattle();
    /// Called before the end of a recorded battle, which so hears nothing any more.
    Task StopReplay();
    /// Does nothing when there is none.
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

    static inline bool s_comesFromBattle = false; ///< since battles with others end with a restart
    GameState m_gameState = GameState::Connecting;
    bool m_isVillageShown = false;
    base::Ref<VillageRenderer> m_villageRenderer;
    base::Ref<base::Object> m_voices;      // of battles
    base::Ref<base::Object> m_commentator; // where somebody listens
    Subscriptions m_subscriptions;
    Subscriptions m_nextBattle;
    BX::Core::Registered<IClientWorkflow> m_registered{*this};
};

}
