#include "client/workflow/ClientWorkflow.h"

#include "app/effects/EffectManager.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/memory/MemoryManager.h"
#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/ticking/EngineAsync.h"
#include "app/utils/EndSafely.h"
#include "app/web/ConnectionException.h"
#include "arena/bridge/IBattleView.h"
#include "base/Format.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "client/ITutorialFlow.h"
#include "client/battle/session/BattleVoiceController.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/BattleHost.h"
#include "client/connection/DelayedController.h"
#include "client/connection/LocalServers.h"
#include "client/connection/MPLogFilter.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "client/lobby/BattleSearch.h"
#include "client/login/FindHostController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/workflow/ObbDownloader.h"
#include "client/workflow/SharedRendererWorkflow.h"
#include "core/diagnostics/Guards.h"
#include "engine/app/Application.h"
#include "engine/app/MainThreadWork.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Texture.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/AotLog.h"
#include "services/analytics/IAnalytics.h"
#include "services/networks/ISocialNetworks.h"
#include "services/support/LogEventController.h"
#include "services/voice/VivoxVoiceManager.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"
#include "village/session/TutorialController.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using ZR_Core::Managers::BalanceManager;

// ---- Start and end

Task<> ClientWorkflow::HandlePreloadedState() {
    using BX::Network::Engine::MPLogFilter;
    if (!MPLogFilter::Inited()) co_await MPLogFilter::CreateInstanceAsync();
    BX::Network::MPLogger::SetFilter(base::Ref(&MPLogFilter::Instance()));
    co_await CursorController::CreateInstanceAsync();
    if (BX::Core::SingletonManual<IExpansionFiles>::Instance())
        co_await ObbDownloader::DownloadAsync();
    else
        TrackEvent("Install_Stage_ResourcesOk"); // the game came whole
}

Task<> ClientWorkflow::InitClientAsync() {
    CurrentGameState = GameState::Connecting;
    Ask(&IFacebook::LogEvent, "fb_mobile_activate_app", EventParams());
    const Task servers = StartServersAsync(); // it takes them a moment
    co_await JoystickInputController::CreateInstanceAsync();
    co_await UIManager::CreateInstanceAsync(SoundManager::Instance(), JoystickInputController::Instance(),
                                            EffectManager::Instance());
    VivoxVoiceManager::InitInstance();
    m_voices = base::Make<BattleVoiceController>();
    co_await MemoryManager::CreateInstanceAsync();
    VillageSessionClient::Install();
    BattleHost::Install();
    MultiPlayerAsync::FindHostController::Install();
    co_await MultiPlayerManager::CreateInstanceAsync();
    m_subscriptions.Add(MultiPlayerManager::Instance().EventFindHostCompleted,
                        Method<&ClientWorkflow::OnFindHostCompleted>(this));
    m_subscriptions.Add(MultiPlayerManager::Instance().EventFindBattleHost,
                        Method<&ClientWorkflow::OnFindBattleHost>(this));
    m_subscriptions.Add(MultiPlayerManager::Instance().EventBattleStopped,
                        Method<&ClientWorkflow::OnBattleStopped>(this));
    co_await LoadingScreen::CreateInstanceAsync();
    LoadingScreen::Instance().ShowLoadingScreenView();
    Ask(&IDeveloperMenu::Open);
    try {
        co_await servers;
        if (LogIn) {
            LogIn(*this);
        } else {
            LogEventController::InitInstance();
            MultiPlayerManager::Instance().StartNetworking();
        }
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw;
    } catch (...) {
        AotLog::Error(std::current_exception(), "Nobody can log in.");
        MultiplayerHelper::ShowFailedConnectBoard(base::ErrorMessage(std::current_exception()));
    }
}

bool ClientWorkflow::NeedsLocalServers() { return !LogIn && ApiGateway::IsLocal(); }

/// Those on this machine may have ended since the last time.
Task<> ClientWorkflow::StartServersAsync() {
    return NeedsLocalServers() ? LocalServers::Instance().StartAsync() : Task();
}

void ClientWorkflow::OnFindHostCompleted() {
    UIManager::Instance().TryHideAuthorization();
    auto& screen = LoadingScreen::Instance();
    screen.CurrentViewType = LoadingScreen::ViewType::Village;
    screen.CurrentBattleMode = BattleMode::RealtimeMultiplayer;
    screen.ShowLoadingScreenView();
}

Task<> ClientWorkflow::DisposeClientAsync() {
    co_await LevelLoadingTracker.WhenCompleted();
    m_subscriptions.Clear();
    EndSafely([] { Ask(&IDeveloperMenu::Close); });
    EndSafely([] { LogEventController::FreeInstance(); });
    co_await StopReplay();
    EndSafely([this] { EndBattle(); });
    m_voices = nullptr;
    EndSafely([] { VivoxVoiceManager::FreeInstance(); });
    co_await EndSafely(UIManager::DisposeInstanceAsync());
    co_await EndSafely(DisposeVillage());
    co_await EndSafely(JoystickInputController::DisposeInstanceAsync());
    co_await EndSafely(LoadingScreen::DisposeInstanceAsync());
    co_await EndSafely(MultiPlayerManager::DisposeInstanceAsync());
    Guest = nullptr;
    DelayedController::FreeInstance();
    co_await EndSafely(CursorController::DisposeInstanceAsync());
    Profile::FreeInstance();
    co_await EndSafely(MemoryManager::DisposeInstanceAsync());
    AotLog::Information("DisposeClientAsync Finished 1");
}

bool ClientWorkflow::CanHiddenDisconnectFromHost() const {
    if (m_isVillageShown) return false;
    if (CurrentGameState == GameState::MPBattleLoading || CurrentGameState == GameState::MPBattle) return true;
    if (CurrentGameState < GameState::TutorialBattleLoading) return false;
    if (TutorialSession && TutorialSession->BattleMode() == BattleMode::Benchmark) return false;
    return BalanceManager::Instance().GeneralSettings->CanHiddenDisconnectFromHostInSingleBattle;
}

// ---- Into a battle

static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }

void ClientWorkflow::StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                                 std::optional<int32_t> raidProgressId) {
    if (ZR::MetagameService::IsMultiplayer(battleMode)) {
        HostLog::SendLogEventToHost("start_lobby_button_pressed");
        const auto village = VillageSessionClient::Current();
        if (village->VillageController->IsRaidAvalible()) {
            BX::Core::BooleanGuard::ShouldBeTrue(raidProgressId.has_value(), "HasValue");
            village->SetCurrentRaidProgress(*raidProgressId);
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
    const auto village = VillageSessionClient::Current();
    if (village->VillageController->IsInBattleGroup())
        return Search().TryInitBattleGroupReadyForBattleController(village->BattleGroup.ArenaTypes,
                                                                   village->BattleGroup.BattleMode);
    auto& selected = Profile::Instance().SelectedStorage;
    StartFindBattle(selected.SelectedArenaTypes(), selected.SelectedBattleMode);
}

void ClientWorkflow::StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {
    Search().StartFindBattle(arenaTypes, battleMode);
}

void ClientWorkflow::LoadTutorialBattle(BattleMode battleMode, ArenaType arenaType) {
    DelayLocalBattle(battleMode, arenaType, GameState::TutorialBattleLoading);
}
void ClientWorkflow::LoadSingleBattle(ArenaType arenaType, BattleMode subType) {
    DelayLocalBattle(subType, arenaType, GameState::SingleBattleLoading);
}

/// As soon as the tutorial has time for it.
static void DelayBattle(BattleMode battleMode, const std::function<void()>& load) {
    if (const auto tutorial = BX::Core::SingletonManual<ITutorialFlow>::Instance())
        tutorial->DelayLoadBattle(battleMode, load);
    else
        load();
}

void ClientWorkflow::DelayLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    DelayBattle(battleMode, [self = base::Ref(this), battleMode, arenaType, loadingState] {
        self->LoadLocalBattle(battleMode, arenaType, loadingState);
    });
}

void ClientWorkflow::LoadReplayBattle(int32_t battleID, ZR_Core::ReplayData replay, int32_t accountID) {
    CurrentGameState = GameState::ReplayBattleLoading;
    const BattleMode battleMode = replay.BattleMode;
    DelayBattle(battleMode, [self = base::Ref(this), battleID, replay = std::move(replay), accountID] {
        self->ReplaySession = base::Make<ReplayBattleSession>(battleID, replay, accountID);
        self->ReplaySession->Init();
        self->BeginLoadBattle(replay.BattleMode, replay.ArenaType, GameState::ReplayBattleLoading);
    });
}

FireAndForget ClientWorkflow::LoadLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    CurrentGameState = loadingState;
    co_await LoadSmileysAsync();
    TutorialSession =
        base::Make<TutorialBattleSession>(BalanceManager::Instance().GetBattleSettingsModded(arenaType, battleMode));
    TutorialSession->Init();
    if (!engine::Application::HasWindow()) // nobody is there to look at the result
        TutorialSession->EventBattleFinsihed += Method<&ClientWorkflow::LoadVillageAfterTutorial>(this);
    co_await LoadBattleAsync(battleMode, arenaType);
}

/// Without an answer he has those of before.
Task<> ClientWorkflow::LoadSmileysAsync() {
    try {
        if (const auto village = VillageSessionClient::Current())
            co_await village->SmileyController->GetSmileysAsync({});
    } catch (...) {
        if (!VillageSessionClient::IsRequestFailure(std::current_exception())) throw;
    }
}

/// The arena is loaded once he has let the player in.
void ClientWorkflow::OnFindBattleHost(const ZR_Core::ClientBattleInfo& battle) {
    m_nextBattle.Clear();
    LoadingScreen& screen = LoadingScreen::Instance();
    screen.CurrentViewType = LoadingScreen::ViewType::Battle;
    screen.CurrentBattleMode = battle.BattleMode;
    screen.CurrentArena = battle.ArenaType;
    CurrentGameState = GameState::MPBattleLoading;
}

static FireAndForget LeaveFinishedBattle() {
    co_await EngineAsync::Update(); // the battle is the caller
    MultiPlayerManager::Instance().BattleHost()->StopBattle();
}

void ClientWorkflow::LoadMultiplayerBattle(ArenaType arena) {
    if (!engine::Application::HasWindow()) // nobody is there to look at the result
        Main().Session()->EventSessionStateChanged += [](BattleSessionState state) {
            if (state == BattleSessionState::BattleFinished) LeaveFinishedBattle();
        };
    BeginLoadBattle(BattleMode::RealtimeMultiplayer, arena, GameState::MPBattleLoading);
}

FireAndForget ClientWorkflow::BeginLoadBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    CurrentGameState = loadingState;
    co_await LoadBattleAsync(battleMode, arenaType);
}

static LoadingScreen::ViewType ViewFor(BattleMode mode, LoadingScreen::ViewType present) {
    switch (mode) {
    case BattleMode::RealtimeMultiplayer:
    case BattleMode::Rating:
    case BattleMode::Benchmark:
    case BattleMode::WeeklyMod: return LoadingScreen::ViewType::Battle;
    case BattleMode::Tutorial: return LoadingScreen::ViewType::TutorialFirstBattle;
    case BattleMode::Training:
    case BattleMode::Replay: return LoadingScreen::ViewType::Training;
    default: return present;
    }
}

Task<> ClientWorkflow::LoadBattleAsync(BattleMode battleMode, ArenaType arenaType) {
    if (m_isVillageShown) {
        co_await UIManager::Instance().HideVillageFrontendAsync();
        co_await DisposeVillage();
    }
    if (auto* const boards = UI::UIMessageBoard::TryInstance()) boards->UnloadInactivePanels();
    if (CurrentGameState == GameState::MPBattleLoading) MultiPlayerManager::Instance().DisconnectFromHost();
    co_await SoundManager::Instance().LoadBattleSounds(battleMode, base::ToLower(base::EnumText(arenaType)));
    UIManager::Instance().TryHideAuthorization();
    LoadingScreen& screen = LoadingScreen::Instance();
    screen.CurrentBattleMode = Main().Session()->BattleMode();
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
    switch (CurrentGameState) {
    case GameState::MPBattleLoading: return OnMultiplayerBattleLoaded();
    case GameState::ReplayBattleLoading:
        CurrentGameState = GameState::ReplayBattle;
        ReplaySession->GameBegin();
        GameBegin();
        return HostLog::LogScreenLoading();
    case GameState::TutorialBattleLoading: CurrentGameState = GameState::TutorialBattle; break;
    case GameState::SingleBattleLoading: CurrentGameState = GameState::SingleBattle; break;
    default: throw base::Exception("Unknown CurrentGameState " + base::EnumText(CurrentGameState));
    }
    TutorialSession->BattleLevelLoaded();
    GameBegin();
    GameShow();
    LogBattleStart(*TutorialSession);
}

/// The host shows the battle, if he is still there.
void ClientWorkflow::OnMultiplayerBattleLoaded() {
    const auto& host = MultiPlayerManager::Instance().BattleHost();
    if (!host->IsConnected()) return;
    CurrentGameState = GameState::MPBattle;
    host->BattleLevelLoaded();
    GameBegin();
    HostLog::LogScreenLoading();
}

void ClientWorkflow::GameBegin() {
    if (!engine::Application::HasWindow() && Main().IsLocalBattleLogic()) // nobody is there to play
        Main().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(Main().Session()->AccountID());
    BattleRenderer::Instance().GameBegin(*Main().BattleController());
    if (!Main().IsReplay()) InputRenderer::Instance().GameBegin(*Main().BattleController(), PlayersInput());
    SoundManager::Instance().GameBegin();
}

/// Gives back what loading took. Pictures that nobody has seen by now are seen seldom or never, so their pixels go too.
static FireAndForget LetGoOfUnseenPictures() {
    constexpr int FirstFrames = 60; // in which his screen is built
    for (int i = 0; i < FirstFrames; ++i) co_await EngineAsync::Update();
    for (const auto& asset : engine::Resources::Loaded())
        if (const auto* texture = dynamic_cast<const engine::Texture*>(asset.Get())) texture->ReleasePixels();
    engine::Device::Current().ReturnMemory();
}

void ClientWorkflow::GameShow() {
    Main().IsReplay() ? UIManager::Instance().ShowReplayFrontend() : UIManager::Instance().ShowFrontend();
    SoundManager::Instance().FadeBattleMainTheme();
    Ask(&ITutorialFlow::PlayTutorialInBattle, Main().Session()->BattleMode());
    BattleRenderer::Instance().MinimapTaskController().StartFirstTask();
    MainManager::Instance()->EventClientGameShown.SafeInvoke();
    if (BX::Core::SingletonManual<IBattleView>::Instance()) { // or there would be nothing to see
        LoadingScreen::Instance().HideLoadingScreenView();
        LoadingScreen::Instance().HACKUnloadBackView();
    }
    AotLog::Information("The battle is shown.");
    LetGoOfUnseenPictures();
    Ask(&ITutorialFlow::OnLoadingScreenHidden);
}

// ---- And back

FireAndForget ClientWorkflow::BeginLoadVillage(bool afterBattle) {
    co_await LoadVillageAsync(afterBattle);
    if (m_isVillageShown && !Guest && !engine::Application::HasWindow())
        StartNextBattle(); // nobody is there to choose one
}

/// With others, or for training where nobody can be found.
void ClientWorkflow::StartNextBattle() {
    const auto train = [this] {
        m_nextBattle.Clear();
        LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
    };
    m_nextBattle.Clear();
    auto& servers = MultiPlayerManager::Instance();
    if (!servers.LobbyServerAvailable) return train();
    m_nextBattle.Add(servers.EventFailedFindBattleHost, train);
    m_nextBattle.Add(servers.EventTeamsCreated, [](bool areReady) { // nobody could press the button
        if (!areReady) Search().ReadyForBattle(true);
    });
    StartFindBattle({}, BattleMode::RealtimeMultiplayer);
}

Task<> ClientWorkflow::LoadVillageAsync(bool afterBattle) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    CurrentGameState = GameState::VillageLoading;
    if (afterBattle) co_await SoundManager::Instance().UnloadBattleSounds();
    auto& screen = LoadingScreen::Instance();
    const auto village = VillageSessionClient::Current();
    const bool isFirstTime = village && village->TutorialController->IsFirstTutorialPackagePlaying();
    screen.CurrentViewType =
        isFirstTime ? LoadingScreen::ViewType::TutorialVillageFirstEntrance : LoadingScreen::ViewType::Village;
    co_await screen.LoadAsync(SceneTypeUtils::ToSceneName(SceneType::PlayerVillage));
    if (co_await LoadSeasonAsync()) co_await ShowVillageAsync();
}

/// False when the host has gone: then the player hears of it, if he hasn't yet.
Task<bool> ClientWorkflow::LoadSeasonAsync() {
    if (Guest) co_return true;
    try {
        if (!MultiPlayerManager::Instance().HostConnection()) throw ConnectionException("The host has gone.");
        co_await PlayersVillage().SeasonController->Get({});
        co_return true;
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw;
    } catch (const base::Exception& error) {
        AotLog::Error(std::current_exception(), "The player can't enter his village.");
        MultiPlayerManager::Instance().ShowDisconnectMessage(error.Message());
    }
    co_return false;
}

Task<> ClientWorkflow::ShowVillageAsync() {
    engine::MainThreadWork::Expect(std::chrono::seconds(5)); // nobody sees these frames
    CurrentGameState = GameState::Village;
    m_isVillageShown = true;
    co_await CameraManagerVillage::CreateInstanceAsync();
    CameraManagerVillage::Instance().SetMainCamera("camera_village");
    co_await SoundManager::Instance().LoadVillageSounds();
    m_villageRenderer = base::Make<VillageRenderer>();
    m_villageRenderer->Init(NeedVillageIntroShow);
    auto& screens = UIManager::Instance();
    co_await screens.ShowVillageFrontendAsync({});
    if (std::exchange(NeedVillageIntroShow, false) && screens.VillageIntroContainer.IsServed()) {
        screens.ShowVillageIntro();
    } else {
        CameraManagerVillage::Instance().SetMainCamera("camera_village");
        Ask(&ITutorialFlow::PlayTutorialInVillage);
    }
    LoadingScreen::Instance().HideLoadingScreenView();
    LoadingScreen::Instance().HACKUnloadBackView();
    engine::MainThreadWork::Expect({});
    AotLog::Information("The village is shown.");
    MultiPlayerManager::Instance().OnLoadingScreenHided();
    Ask(&UI::IMessagesController::TryShowAnyMessage);
}

Task<> ClientWorkflow::DisposeVillage() {
    if (!std::exchange(m_isVillageShown, false)) co_return;
    co_await EndSafely(SoundManager::Instance().UnloadVillageSounds());
    EndSafely([this] {
        if (const auto village = std::exchange(m_villageRenderer, nullptr)) village->Dispose();
    });
    co_await EndSafely(CameraManagerVillage::DisposeInstanceAsync());
}

void ClientWorkflow::LoadVillageAfterTutorial() {
    const auto load = [self = base::Ref(this)] { self->LoadVillageAfterSinglePlayerBattle(); };
    if (const auto tutorial = BX::Core::SingletonManual<ITutorialFlow>::Instance())
        tutorial->DelayLoadVillage(TutorialSession->BattleMode(), load);
    else
        load();
}

FireAndForget ClientWorkflow::LoadVillageAfterSinglePlayerBattle() {
    if (!BX::Core::SingletonManual<IBattleVillage>::Instance()) {
        ZRApplication::BeginRestart();
        co_return;
    }
    co_await EngineAsync::Update(); // the battle may be the caller
    co_await StopReplay();
    EndBattle();
    ZRStreamingManager::Instance().UnloadUnused();
    BeginLoadVillage(true);
}

void ClientWorkflow::OnBattleStopped() {
    EndBattle();
    ZRStreamingManager::Instance().UnloadUnused();
    s_comesFromBattle = !MultiPlayerManager::Instance().IsVillageSessionValid();
    if (!s_comesFromBattle) BeginLoadVillage(true);
}

Task<> ClientWorkflow::StopReplay() {
    return ReplaySession ? EndSafely(ReplaySession->StopReplayConnection()) : Task();
}

void ClientWorkflow::EndBattle() {
    const auto host = MultiPlayerManager::Inited() ? MultiPlayerManager::Instance().BattleHost() : nullptr;
    if (!TutorialSession && !ReplaySession && !(host && host->CurSession)) return;
    EndSafely([] {
        const auto hide = UIManager::Inited() ? UIManager::Instance().LastGroupDeInit : nullptr;
        if (hide) hide();
    });
    EndSafely([] { SoundManager::Instance().GameEnd(); });
    EndSafely([] {
        if (InputRenderer::TryInstance()) InputRenderer::FreeInstance();
    });
    EndSafely([] {
        if (BattleRenderer::TryInstance()) BattleRenderer::FreeInstance();
    });
    EndSafely([&] {
        if (TutorialSession) TutorialSession->DeInit();
        if (ReplaySession) ReplaySession->DeInit();
        if (host) host->DeInitBattleSession();
    });
    TutorialSession = nullptr;
    ReplaySession = nullptr;
    CurrentGameState = GameState::Connecting; // until whoever ends it loads something else
    AnimInfoStorage::FreeInstance();
    CharacterLocomotionManager::FreeInstance();
}

}
