#include "app/loading/LoadingScreen.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/profile/Profile.h"
#include "app/singletons/EngineAsync.h"
#include "app/sound/SoundManager.h"
#include "app/texts/StringExt.h"
#include "app/web/RequestFailure.h"
#include "arena/bridge/IBattleView.h"
#include "base/Format.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "client/ITutorialFlow.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TaskActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "core/diagnostics/Guards.h"
#include "engine/app/Application.h"
#include "engine/assets/Texture.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/world/Drakar.h"
#include "game/data/kinds/Arenas.h"
#include "logging/AotLog.h"
#include "protocol/lobby/IBattleSearch.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

// From the request for a battle until the battle is shown.

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using ZR_Core::Managers::BalanceManager;

static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }

// ---- One thing at a time

bool ClientWorkflow::IsFree() const {
    return m_gameState <= GameState::Village && !CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess);
}

bool ClientWorkflow::CanStartBattle() const {
    if (IsFree()) return true;
    if (m_gameState <= GameState::Village) // then the player is searching for a battle, and the message says so
        UI::UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::CannotRunBenchmarkDuringBattleQueue);
    return false;
}

// ---- Requests for a battle

void ClientWorkflow::StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                                 std::optional<int32_t> raidProgressId) {
    if (ZR::MetagameService::IsMultiplayer(battleMode)) {
        HostLog::SendLogEventToHost("start_lobby_button_pressed");
        if (Village().IsRaidAvalible()) {
            BX::Core::BooleanGuard::ShouldBeTrue(raidProgressId.has_value(), "HasValue");
            PlayerActions::SetCurrentRaidProgress(*raidProgressId);
        }
        return StartBattleLobby();
    }
    if (battleMode != BattleMode::Training)
        throw base::InvalidOperationException(base::Format("Unknown battle subtype : {0}", battleMode));
    BX::Core::BooleanGuard::ShouldBeTrue(arenaTypes.Count() == 1, {});
    HostLog::SendLogEventToHost("start_training_battle_button_pressed");
    LoadTutorialBattle(battleMode, arenaTypes[0]);
}

void ClientWorkflow::StartBattleLobby() {
    if (m_gameState > GameState::Village)
        return Search().LeaveAnyBattleQueue(); // the player is in a battle, so their group shouldn't wait for them
    const auto& group = PlayerSession().BattleGroup;
    if (Village().IsInBattleGroup())
        return Search().TryInitBattleGroupReadyForBattleController(group.ArenaTypes, group.BattleMode);
    auto& selected = Profile::Instance().SelectedStorage;
    StartFindBattle(selected.SelectedArenaTypes(), selected.SelectedBattleMode);
}

void ClientWorkflow::StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {
    Search().StartFindBattle(arenaTypes, battleMode);
}

void ClientWorkflow::StartBattleWithoutLobby() { AotLog::Warning("Battles without a lobby are not supported."); }

void ClientWorkflow::LoadTutorialBattle(BattleMode battleMode, ArenaType arenaType) {
    DelayLocalBattle(battleMode, arenaType, GameState::TutorialBattleLoading);
}
void ClientWorkflow::LoadSingleBattle(ArenaType arenaType, BattleMode subType) {
    DelayLocalBattle(subType, arenaType, GameState::SingleBattleLoading);
}

/// Loads the battle as soon as the tutorial allows it, if nothing else is running by then.
void ClientWorkflow::DelayBattle(BattleMode battleMode, std::function<void()> load) {
    const auto begin = [self = base::Ref(this), load = std::move(load)] {
        if (self->CanStartBattle()) load();
    };
    if (const auto tutorial = BX::Core::SingletonManual<ITutorialFlow>::Instance())
        tutorial->DelayLoadBattle(battleMode, begin);
    else
        begin();
}

void ClientWorkflow::DelayLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    DelayBattle(battleMode, [=, this] { LoadLocalBattle(battleMode, arenaType, loadingState); });
}

void ClientWorkflow::LoadReplayBattle(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID) {
    const BattleMode battleMode = replay.BattleMode;
    DelayBattle(battleMode, [=, this, replay = std::move(replay)] {
        SetGameState(GameState::ReplayBattleLoading);
        ReplaySession = base::Make<ReplayBattleSession>(battleID, replay, accountID);
        ReplaySession->Init();
        BeginLoadBattle(replay.BattleMode, replay.ArenaType, GameState::ReplayBattleLoading);
    });
}

FireAndForget ClientWorkflow::LoadLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    SetGameState(loadingState);
    co_await LoadSmileysAsync();
    TutorialSession =
        base::Make<TutorialBattleSession>(BalanceManager::Instance().GetBattleSettingsModded(arenaType, battleMode));
    TutorialSession->Init();
    if (!engine::Application::HasWindow()) // without a window, nobody looks at the result
        TutorialSession->EventBattleFinsihed += Method<&ClientWorkflow::LoadVillageAfterTutorial>(this);
    co_await LoadBattleAsync(battleMode, arenaType);
}

/// If there is no answer, the player keeps the previous emotes.
Task<> ClientWorkflow::LoadSmileysAsync() {
    try {
        if (HasVillage()) co_await PlayerEmotes().GetSmileysAsync(/*token*/ {});
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}

/// Prepares the loading screen. The arena is loaded later, when the host has admitted the player.
void ClientWorkflow::OnFindBattleHost(const ZR_Core::ClientBattleInfo& battle) {
    m_nextBattleEvents.Clear();
    CallIfRegistered(&ITutorialFlow::UnloadTutorial); // the other players don't wait for the end of a lesson
    LoadingScreen& screen = LoadingScreen::Instance();
    screen.CurrentViewType = LoadingScreen::ViewType::Battle;
    screen.CurrentBattleMode = battle.BattleMode;
    screen.CurrentArena = battle.ArenaType;
    SetGameState(GameState::MPBattleLoading);
}

static FireAndForget StopFinishedBattle() {
    co_await EngineAsync::Update(); // the battle is still raising its event
    MultiPlayerManager::Instance().BattleHost()->StopBattle();
}

void ClientWorkflow::LoadMultiplayerBattle(ArenaType arena) {
    if (!engine::Application::HasWindow()) // without a window, nobody looks at the result
        GameProgram().Session()->EventSessionStateChanged += [](BattleSessionState state) {
            if (state == BattleSessionState::BattleFinished) StopFinishedBattle();
        };
    BeginLoadBattle(BattleMode::RealtimeMultiplayer, arena, GameState::MPBattleLoading);
}

FireAndForget ClientWorkflow::BeginLoadBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    SetGameState(loadingState);
    co_await LoadBattleAsync(battleMode, arenaType);
}

static LoadingScreen::ViewType ViewFor(BattleMode mode, LoadingScreen::ViewType current) {
    switch (mode) {
    case BattleMode::RealtimeMultiplayer:
    case BattleMode::Rating:
    case BattleMode::Benchmark:
    case BattleMode::WeeklyMod: return LoadingScreen::ViewType::Battle;
    case BattleMode::Tutorial: return LoadingScreen::ViewType::TutorialFirstBattle;
    case BattleMode::Training:
    case BattleMode::Replay: return LoadingScreen::ViewType::Training;
    default: return current;
    }
}

Task<> ClientWorkflow::LoadBattleAsync(BattleMode battleMode, ArenaType arenaType) {
    // Closes all messages, even active ones: what they offer may only be possible in the village.
    if (auto* const boards = UI::UIMessageBoard::TryInstance()) boards->UnloadInactivePanels();
    if (m_isVillageShown) {
        co_await UIManager::Instance().HideVillageFrontendAsync();
        co_await DisposeVillage();
    }
    auto& servers = MultiPlayerManager::Instance();
    servers.OnVillageLeft();
    // Also deletes the client's copy of the village. After the battle, the game restarts and loads it again.
    if (m_gameState == GameState::MPBattleLoading) servers.DisconnectFromHost();
    co_await SoundManager::Instance().LoadBattleSounds(battleMode, base::ToLower(base::EnumText(arenaType)));
    UIManager::Instance().TryHideAuthorization();
    LoadingScreen& screen = LoadingScreen::Instance();
    screen.CurrentBattleMode = GameProgram().Session()->BattleMode();
    screen.CurrentViewType = ViewFor(screen.CurrentBattleMode, screen.CurrentViewType);
    screen.CurrentArena = arenaType;
    NeedVillageIntroShow = false;
    co_await screen.LoadAsync(SceneTypeUtils::ToSceneName(arenaType));
    OnBattleLevelLoaded();
}

static void LogBattleStart(const TutorialBattleSession& session) {
    const int32_t account = session.GetLocalPlayerSessionInfo().AccountID;
    BXList<int32_t> composition;
    for (const auto& character : session.BattleController->DrakarManager->GetCharacterDrakar(account)->Characters)
        composition.Add(character->Desc.DBID);
    HostLog::LogSelfHostedBattleStarted(session.ArenaType(), session.GetPlayerTeam(),
                                        session.Team1->Players.Count() + session.Team2->Players.Count(), composition);
    HostLog::LogScreenLoading();
}

void ClientWorkflow::OnBattleLevelLoaded() {
    switch (m_gameState) {
    case GameState::MPBattleLoading: return OnMultiplayerBattleLoaded();
    case GameState::ReplayBattleLoading:
        SetGameState(GameState::ReplayBattle);
        ReplaySession->GameBegin();
        GameBegin();
        return HostLog::LogScreenLoading();
    case GameState::TutorialBattleLoading: SetGameState(GameState::TutorialBattle); break;
    case GameState::SingleBattleLoading: SetGameState(GameState::SingleBattle); break;
    default: throw base::Exception("Unknown m_gameState " + base::EnumText(m_gameState));
    }
    TutorialSession->BattleLevelLoaded();
    GameBegin();
    GameShow();
    LogBattleStart(*TutorialSession);
}

/// The battle starts when the other players have arrived too. Bots don't need to be waited for.
static void ShowAwaitedPlayers() {
    BXList<base::Ref<SessionInfoPlayer>> others;
    for (const auto& player : GameProgram().Session()->SessionInfoPlayers)
        if (!player->IsBot() && player->AccountID != GameProgram().Session()->AccountID()) others.Add(player);
    if (others.empty()) return;
    LoadingScreen::Instance().ShowText(
        others.Count() == 1 ? base::Format(StringExt::Translate("lbl_waiting_for_player"), others[0]->Name())
                            : StringExt::Translate("lbl_waiting_for_players"));
}

/// Informs the host, which later starts the battle. Does nothing if the host has disconnected.
void ClientWorkflow::OnMultiplayerBattleLoaded() {
    const auto& host = MultiPlayerManager::Instance().BattleHost();
    if (!host->IsConnected()) return;
    SetGameState(GameState::MPBattle);
    host->BattleLevelLoaded();
    ShowAwaitedPlayers();
    GameBegin();
    HostLog::LogScreenLoading();
}

void ClientWorkflow::GameBegin() {
    if (!engine::Application::HasWindow() && GameProgram().IsLocalBattleLogic()) // without a window, a bot plays
        GameProgram().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(
            GameProgram().Session()->AccountID());
    BattleRenderer::Instance().GameBegin(*GameProgram().BattleController());
    if (!GameProgram().IsReplay())
        InputRenderer::Instance().GameBegin(*GameProgram().BattleController(), PlayerInput());
    SoundManager::Instance().GameBegin();
}

/// Releases memory that was only needed for loading. Textures that haven't been shown by now are rarely or never shown,
/// so their pixels are released too.
static FireAndForget ReleaseUnusedPictures() {
    constexpr int FirstFrames = 60; // the battle's screen is created during these
    for (int i = 0; i < FirstFrames; ++i) co_await EngineAsync::Update();
    for (const auto& asset : engine::Resources::Loaded())
        if (const auto* texture = dynamic_cast<const engine::Texture*>(asset.Get())) texture->ReleasePixels();
    engine::Device::Current().ReleaseFreeMemory();
}

void ClientWorkflow::GameShow() {
    GameProgram().IsReplay() ? UIManager::Instance().ShowReplayFrontend() : UIManager::Instance().ShowFrontend();
    SoundManager::Instance().GameShow();
    CallIfRegistered(&ITutorialFlow::PlayTutorialInBattle, GameProgram().Session()->BattleMode());
    BattleRenderer::Instance().MinimapTaskController().StartFirstTask();
    MainManager::Instance()->EventClientGameShown.SafeInvoke();
    if (BX::Core::SingletonManual<IBattleView>::Instance()) { // without a view, there is nothing to see
        LoadingScreen::Instance().HideLoadingScreenView();
        LoadingScreen::Instance().HACKUnloadBackView();
    }
    AotLog::Information("The battle is shown.");
    ReleaseUnusedPictures();
    CallIfRegistered(&ITutorialFlow::OnLoadingScreenHidden);
}

/// Without a window, a bot continues with an online battle, or with training if no battle can be found.
void ClientWorkflow::StartNextBattle() {
    const auto train = [this] {
        m_nextBattleEvents.Clear();
        LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
    };
    m_nextBattleEvents.Clear();
    auto& servers = MultiPlayerManager::Instance();
    if (!servers.LobbyServerAvailable) return train();
    m_nextBattleEvents.Add(servers.EventFailedFindBattleHost, train);
    m_nextBattleEvents.Add(servers.EventTeamsCreated, [](bool areReady) { // there is nobody to press the button
        if (!areReady) Search().ReadyForBattle(true);
    });
    StartFindBattle({}, BattleMode::RealtimeMultiplayer);
}

}
