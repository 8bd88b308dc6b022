#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/singletons/EndSafely.h"
#include "app/singletons/EngineAsync.h"
#include "app/sound/SoundManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/web/ConnectionException.h"
#include "client/ITutorialFlow.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/actions/BuildingActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "core/storage/ILocalPrefs.h"
#include "engine/app/Application.h"
#include "engine/routine/MainThreadWork.h"
#include "game/balance/BalanceManager.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/AotLog.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/TutorialController.h"

// The end of a battle, and the way to the village, also after the login.

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

/// The buildings whose upgrades the game's screens offer. The balance has levels for others, too.
static constexpr VillageBuildingType UpgradedBuildings[] = {VillageBuildingType::GreatHall, VillageBuildingType::Smithy,
                                                            VillageBuildingType::Shrine, VillageBuildingType::Drakkar};

/// Upgrades the building with the lowest silver price, unless an upgrade is already running.
static void UpgradeCheapestBuilding() {
    base::Ptr<VillageBuilding> chosen;
    int32_t lowest = std::numeric_limits<int32_t>::max();
    for (const auto& [type, building] : Buildings().Buildings()) {
        if (building->IsUpgrading()) return;
        if (std::ranges::find(UpgradedBuildings, type) == std::end(UpgradedBuildings) ||
            !building->IsUpgradeAvailable() || !PlayerTutorial().IsBuildingAvailable(type))
            continue;
        const auto next = Balance().GetBuildingUpgradeDesc(type, building->Level());
        if (next->CostResourceType != ResourceType::Silver || next->Cost >= lowest) continue;
        chosen = building;
        lowest = next->Cost;
    }
    if (chosen) PlayerActions::BuildingStartUpgrade(*chosen);
}

FireAndForget ClientWorkflow::BeginLoadVillage(bool afterBattle) {
    co_await LoadVillageAsync(afterBattle);
    // Only tests set LoginResources.
    if (!m_isVillageShown || LoginResources || engine::Application::HasWindow()) co_return;
    UpgradeCheapestBuilding(); // without a window, there is no player to choose
    StartNextBattle();
}

Task<> ClientWorkflow::LoadVillageAsync(bool afterBattle) {
    const auto loading = LevelLoadingTracker.TrackSingly();
    SetGameState(GameState::VillageLoading);
    if (afterBattle) co_await SoundManager::Instance().UnloadBattleSounds();
    auto& screen = LoadingScreen::Instance();
    const bool isFirstTime = HasVillage() && PlayerTutorial().IsFirstTutorialPackagePlaying();
    screen.CurrentViewType =
        isFirstTime ? LoadingScreen::ViewType::TutorialVillageFirstEntrance : LoadingScreen::ViewType::Village;
    co_await screen.LoadAsync(SceneTypeUtils::ToSceneName(SceneType::PlayerVillage));
    if (co_await LoadSeasonAsync()) co_await ShowVillageAsync();
}

/// Returns false if the host is disconnected. A message then tells the player, unless they have already seen one.
Task<bool> ClientWorkflow::LoadSeasonAsync() {
    if (LoginResources) co_return true;                 // a test without servers
    if (!MultiPlayerManager::Inited()) co_return false; // the game has ended in the meantime
    try {
        if (!MultiPlayerManager::Instance().HostConnection())
            throw ConnectionException("The village host has disconnected.");
        co_await PlayerSeason().Get({});
        co_return true;
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw;
    } catch (const base::Exception& error) {
        AotLog::Error(std::current_exception(), "Failed to enter the village.");
        MultiPlayerManager::Instance().ShowDisconnectMessage(error.Message());
    }
    co_return false;
}

/// Returns true only the first time, because players want to continue immediately on later visits.
static bool TryMarkIntroSeen() {
    constexpr const char* SeenKey = "IsVillageIntroSeen";
    auto& device = BX::Core::Engine::LocalPrefs();
    if (device.GetInt(SeenKey) != 0) return false;
    device.SetInt(SeenKey, 1);
    return true;
}

Task<> ClientWorkflow::ShowVillageAsync() {
    engine::MainThreadWork::Expect(std::chrono::seconds(5)); // speeds up the loading
    SetGameState(GameState::Village);
    if (NeedVillageIntroShow) NeedVillageIntroShow = TryMarkIntroSeen();
    m_isVillageShown = true;
    co_await CameraManagerVillage::CreateInstanceAsync();
    CameraManagerVillage::Instance().SetMainCamera("camera_village");
    co_await SoundManager::Instance().LoadVillageSounds();
    m_villageRenderer = base::Make<VillageRenderer>();
    m_villageRenderer->Init(NeedVillageIntroShow);
    auto& screens = UIManager::Instance();
    co_await screens.ShowVillageFrontendAsync({});
    if (std::exchange(NeedVillageIntroShow, false)) {
        screens.ShowVillageIntro();
    } else {
        CameraManagerVillage::Instance().SetMainCamera("camera_village"); // again, to reset its input
        CallIfRegistered(&ITutorialFlow::PlayTutorialInVillage);
    }
    LoadingScreen::Instance().HideLoadingScreenView();
    LoadingScreen::Instance().HACKUnloadBackView();
    engine::MainThreadWork::Expect({});
    AotLog::Information("The village is shown.");
    MultiPlayerManager::Instance().OnLoadingScreenHided();
    CallIfRegistered(&UI::IMessagesController::TryShowAnyMessage);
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
    if (!BX::Core::SingletonManual<IBattleVillage>::Instance()) { // the connection to the village was lost
        ZRApplication::BeginRestart();
        co_return;
    }
    co_await EngineAsync::Update(); // the battle may still be raising the event that led here
    co_await StopReplay();
    if (m_gameState <= GameState::Village) co_return; // the player pressed the button twice
    EndBattle();
    ZRStreamingManager::Instance().UnloadUnused();
    BeginLoadVillage(/*afterBattle*/ true);
}

void ClientWorkflow::OnBattleStopped() {
    EndBattle();
    ZRStreamingManager::Instance().UnloadUnused();
    // Without a village session, BattleHost restarts the game after this event. The game then has to know that the
    // player comes from a battle.
    s_comesFromBattle = !MultiPlayerManager::Instance().IsVillageSessionValid();
    if (!s_comesFromBattle) BeginLoadVillage(/*afterBattle*/ true);
}

Task<> ClientWorkflow::StopReplay() {
    return ReplaySession ? EndSafely(ReplaySession->StopReplayConnection()) : Task();
}

void ClientWorkflow::EndBattle() {
    const auto host = MultiPlayerManager::Inited() ? MultiPlayerManager::Instance().BattleHost() : nullptr;
    if (!TutorialSession && !ReplaySession && !(host && host->CurSession)) return;
    EndSafely([] {
        const auto hideScreens = UIManager::Inited() ? UIManager::Instance().LastGroupDeInit : nullptr;
        if (hideScreens) hideScreens();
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
    SetGameState(GameState::Connecting); // until the caller loads something else
    AnimInfoStorage::FreeInstance();
    CharacterLocomotionManager::FreeInstance();
}

}
