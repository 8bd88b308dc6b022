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
#include "arena/session/IBattleView.h"
#include "base/Format.h"
#include "base/Text.h"
#include "client/battle/session/HostLog.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/village/VillageSessionClient.h"
#include "client/workflow/IMainManagerClient.h"
#include "client/workflow/ITutorialFlow.h"
#include "client/workflow/SharedRendererWorkflow.h"
#include "core/diagnostics/Guards.h"
#include "engine/app/Application.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/AotLog.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using ZR_Core::Managers::BalanceManager;

// ---- Start and end

Task<> ClientWorkflow::HandlePreloadedState() { return CursorController::CreateInstanceAsync(); }

/// No server takes part yet: balance and village come from the game's own files.
Task<> ClientWorkflow::InitClientAsync() {
    CurrentGameState = GameState::Connecting;
    co_await JoystickInputController::CreateInstanceAsync();
    co_await UIManager::CreateInstanceAsync(SoundManager::Instance(), JoystickInputController::Instance(),
                                            EffectManager::Instance());
    co_await MemoryManager::CreateInstanceAsync();
    co_await LoadingScreen::CreateInstanceAsync();
    LoadingScreen::Instance().ShowLoadingScreenView();
    BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), engine::Folders::Content / "balance");
    VillageSessionClient::Install();
    m_village = base::Make<StoredVillage>();
    Profile::Instance().AuthenticationSettings.PlayerID = m_village->Session->AccountID;
    BeginLoadVillage(false);
}

Task<> ClientWorkflow::DisposeClientAsync() {
    co_await LevelLoadingTracker.WhenCompleted();
    EndSafely([this] { EndBattle(); });
    m_village = nullptr;
    co_await EndSafely(UIManager::DisposeInstanceAsync());
    co_await EndSafely(JoystickInputController::DisposeInstanceAsync());
    co_await EndSafely(LoadingScreen::DisposeInstanceAsync());
    co_await EndSafely(CursorController::DisposeInstanceAsync());
    Profile::FreeInstance();
    co_await EndSafely(MemoryManager::DisposeInstanceAsync());
    AotLog::Information("DisposeClientAsync Finished 1");
}

bool ClientWorkflow::CanHiddenDisconnectFromHost() const {
    if (CurrentGameState == GameState::MPBattleLoading || CurrentGameState == GameState::MPBattle) return true;
    if (CurrentGameState < GameState::TutorialBattleLoading) return false;
    if (TutorialSession && TutorialSession->BattleMode() == BattleMode::Benchmark) return false;
    return BalanceManager::Instance().GeneralSettings->CanHiddenDisconnectFromHostInSingleBattle;
}

// ---- Into a battle

void ClientWorkflow::StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {
    if (battleMode != BattleMode::Training)
        throw base::InvalidOperationException(base::Format("Unknown battle subtype : {0}", battleMode));
    BX::Core::BooleanGuard::ShouldBeTrue(arenaTypes.Count() == 1, {});
    HostLog::SendLogEventToHost("start_training_battle_button_pressed");
    LoadTutorialBattle(battleMode, arenaTypes[0]);
}

void ClientWorkflow::LoadTutorialBattle(BattleMode battleMode, ArenaType arenaType) {
    LoadLocalBattle(battleMode, arenaType, GameState::TutorialBattleLoading);
}
void ClientWorkflow::LoadSingleBattle(ArenaType arenaType, BattleMode subType) {
    LoadLocalBattle(subType, arenaType, GameState::SingleBattleLoading);
}

void ClientWorkflow::LoadLocalBattle(BattleMode battleMode, ArenaType arenaType, GameState loadingState) {
    const auto load = [self = base::Ref(this), battleMode, arenaType, loadingState] {
        self->CurrentGameState = loadingState;
        const auto settings = BalanceManager::Instance().GetBattleSettingsModded(arenaType, battleMode);
        self->TutorialSession = base::Make<TutorialBattleSession>(settings);
        self->TutorialSession->Init();
        if (!engine::Application::HasWindow()) // nobody is there to look at the result
            self->TutorialSession->EventBattleFinsihed += Method<&ClientWorkflow::LoadVillageAfterTutorial>(self.Get());
        self->BeginLoadBattle(battleMode, arenaType, loadingState);
    };
    if (const auto tutorial = BX::Core::SingletonManual<ITutorialFlow>::Instance())
        tutorial->DelayLoadBattle(battleMode, load);
    else
        load();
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
    if (auto* const boards = UI::UIMessageBoard::TryInstance()) boards->UnloadInactivePanels();
    co_await SoundManager::Instance().LoadBattleSounds(battleMode, base::ToLower(base::EnumText(arenaType)));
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
    case GameState::TutorialBattleLoading: CurrentGameState = GameState::TutorialBattle; break;
    case GameState::SingleBattleLoading: CurrentGameState = GameState::SingleBattle; break;
    default: throw base::Exception("Unknown CurrentGameState " + base::EnumText(CurrentGameState));
    }
    TutorialSession->BattleLevelLoaded();
    GameBegin();
    GameShow();
    LogBattleStart(*TutorialSession);
}

void ClientWorkflow::GameBegin() {
    if (!engine::Application::HasWindow()) // nobody is there to play
        Main().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(
            TutorialSession->GetLocalPlayerSessionInfo().AccountID);
    BattleRenderer::Instance().GameBegin(*Main().BattleController());
    InputRenderer::Instance().GameBegin(*Main().BattleController(), *TutorialSession->InputController());
    SoundManager::Instance().GameBegin();
}

void ClientWorkflow::GameShow() {
    UIManager::Instance().ShowFrontend();
    SoundManager::Instance().FadeBattleMainTheme();
    Ask(&ITutorialFlow::PlayTutorialInBattle, Main().Session()->BattleMode());
    BattleRenderer::Instance().MinimapTaskController().StartFirstTask();
    MainManager::Instance()->EventClientGameShown.SafeInvoke();
    if (BX::Core::SingletonManual<IBattleView>::Instance()) { // or there would be nothing to see
        LoadingScreen::Instance().HideLoadingScreenView();
        LoadingScreen::Instance().HACKUnloadBackView();
    }
    Ask(&ITutorialFlow::OnLoadingScreenHidden);
}

// ---- And back

FireAndForget ClientWorkflow::BeginLoadVillage(bool afterBattle) {
    CurrentGameState = GameState::VillageLoading;
    if (afterBattle) co_await SoundManager::Instance().UnloadBattleSounds();
    LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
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
    EndBattle();
    ZRStreamingManager::Instance().UnloadUnused();
    BeginLoadVillage(true);
}

void ClientWorkflow::EndBattle() {
    if (!TutorialSession) return;
    if (UIManager::Inited() && UIManager::Instance().LastGroupDeInit) UIManager::Instance().HideFrontend();
    SoundManager::Instance().GameEnd();
    if (InputRenderer::TryInstance()) InputRenderer::FreeInstance();
    if (BattleRenderer::TryInstance()) BattleRenderer::FreeInstance();
    TutorialSession->DeInit();
    TutorialSession = nullptr;
    CurrentGameState = GameState::Connecting; // until whoever ends it loads something else
    AnimInfoStorage::FreeInstance();
    CharacterLocomotionManager::FreeInstance();
}

}
