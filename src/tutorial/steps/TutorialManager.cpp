#include "tutorial/steps/TutorialManager.h"

#include "app/assets/AssetProvider.h"
#include "app/profile/Profile.h"
#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/workflow/MainManager.h"
#include "core/serialization/JsonSerializer.h"
#include "engine/app/Application.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "logging/AotLog.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/metagame/TutorialCommands.h"
#include "services/analytics/Client.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/UISpin.h"
#include "village/session/TutorialController.h"

using Aldermoor::Logging::AotLog;
using BX::Network::CmdDesc;
using Duskel::Async::FireAndForget;
using Duskel::Async::TaskAbandonedException;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ZR_Core::TutorialSaveData, PackageID, ScreenID, TutorialBattleData)
DESCRIBE(TutorialManager, Base<engine::Component>, m_templatePathPrefix, m_tutorialSettings)

namespace {
/// Gives the game access to the tutorial.
class TutorialLauncher final : public ZR_Client::ITutorialLauncher {
    Duskel::Async::Task<> OpenAsync() override { return TutorialManager::CreateInstanceAsync(); }
    Duskel::Async::Task<> CloseAsync() override { return TutorialManager::DisposeInstanceAsync(); }

    BX::Core::Registered<ITutorialLauncher> m_registered{*this};
};
TutorialLauncher tutorialLauncher;

/// Null before the login, and during a battle if the connection to the village host is lost.
base::Ptr<TutorialController> FindTutorialController() { return HasVillage() ? &PlayerTutorial() : nullptr; }

/// Also true while the player's group gets ready.
bool IsSearchingBattle() { return CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess); }
}

// ---- Start and end

TutorialManager::Task<> TutorialManager::InitAsync() {
    m_components = base::Make<TutorialComponentsContainer>();
    m_locker = base::Make<::InputLocker>();
    m_registered.emplace(*this);
    return {};
}

TutorialManager::Task<> TutorialManager::DisposeAsync() {
    m_requests.Cancel();
    co_await m_loading.WhenCompleted();
    UnloadTutorial();
    m_registered.reset();
    m_locker = nullptr;
    m_components = nullptr;
    co_await SingletonSceneObjectManual::DisposeAsync();
}

void TutorialManager::Tick() {
    m_locker->Tick();
    if (m_isLessonWaiting && CanBeginLesson() && !IsSearchingBattle())
        CallIfRegistered(&ZR_Client::UI::IMessagesController::TryShowAnyMessage); // can lead to TryBeginWaitingLesson
    if (!m_screen) return;
    try {
        m_screen->Tick();
    } catch (...) {
        CloseBrokenScreen();
    }
}

// ---- Unlocked features

bool TutorialManager::IsRunesAvailable() const {
    const auto progress = FindTutorialController();
    return !progress || progress->IsBuildingAvailable(VillageBuildingType::Shrine);
}
bool TutorialManager::IsMaterialsAvailable() const {
    const auto progress = FindTutorialController();
    return !progress || progress->IsBuildingAvailable(VillageBuildingType::Smithy);
}
bool TutorialManager::IsCardsAvailable() const {
    const auto progress = FindTutorialController();
    return !progress || progress->IsCardsAvailable();
}
bool TutorialManager::IsFirstTutorialPackagePlaying() const {
    const auto progress = FindTutorialController();
    return progress && progress->IsFirstTutorialPackagePlaying();
}
bool TutorialManager::IsFirstTutorialBattleFinished() const {
    const auto progress = FindTutorialController();
    return !progress || progress->IsFirstTutorialBattleFinished();
}
bool TutorialManager::IsArenaTypeAvailable(ArenaType type) {
    return !HasVillage() || PlayerTutorial().IsArenaTypeAvailable(type, Village().Level());
}

// ---- Loading screens

void TutorialManager::SubscribeToController() {
    const auto progress = FindTutorialController();
    if (!progress || std::exchange(m_isSubscribed, true)) return;
    m_controllerEvents.Add(progress->EventTutorialScreenPlay, Method<&TutorialManager::OnScreenDue>(this));
    m_controllerEvents.Add(progress->EventScreenFinished, Method<&TutorialManager::OnTutorialScreenFinished>(this));
    m_controllerEvents.Add(progress->EventPackageFinished, Method<&TutorialManager::OnTutorialPackageFinished>(this));
}

void TutorialManager::UnsubscribeFromController() {
    m_controllerEvents.Clear();
    m_isSubscribed = false;
}

/// Catches all errors, because they would end the connection at every login.
TutorialManager::Task<> TutorialManager::LoadTutorialAsync() {
    if (!engine::Application::HasWindow()) co_return; // without a window, the tutorial isn't visible
    try {
        UnloadTutorial();
        co_await m_loading.WhenCompleted(); // a screen from the previous login
        SubscribeToController();
        const bool isAlreadyCompleted = co_await SendSavedFinishAsync();
        const auto progress = FindTutorialController();
        if (!isAlreadyCompleted && progress && progress->CanStartNextScreen()) {
            m_isLessonWaiting = !progress->IsFirstTutorialPackagePlaying(); // the first package can start with a battle
            if (!m_isLessonWaiting)
                co_await LoadTutorialScreenPlayerAsync(progress->CurrentPackageID(), progress->CurrentScreenID());
        }
        co_await m_loading.WhenCompleted(); // the screen that the host's answer has started
    } catch (const TaskAbandonedException&) {
        throw;
    } catch (...) {
        AotLog::Error(std::current_exception(), "Failed to start the tutorial. Trying again at the next login.");
    }
}

/// The first package, a package in progress and those that the player has started play immediately. All others wait.
void TutorialManager::OnScreenDue(int32_t packageID, int32_t screenID) {
    const auto& package = *BalanceManager::Instance().TutorialPackageDescs[packageID];
    m_isLessonWaiting = packageID != m_packageID && packageID != TutorialController::FirstTutorialPackageID &&
                        package.StartType != ZR_Core::TutorialStartType::ManualStart;
    m_isLessonNew = m_isLessonWaiting;
    if (!m_isLessonWaiting) PlayTutorialScreenAsync(packageID, screenID);
}

bool TutorialManager::TryBeginWaitingLesson() {
    const auto progress = FindTutorialController();
    if (!m_isLessonWaiting || !CanBeginLesson() || IsSearchingBattle() || !progress) return false;
    m_isLessonWaiting = m_isLessonNew = false;
    if (!progress->CanStartNextScreen()) return false;
    PlayTutorialScreenAsync(progress->CurrentPackageID(), progress->CurrentScreenID());
    return true;
}

/// Does nothing if the screen is already loading or playing: rewards of tasks can raise EventTutorialScreenPlay again.
FireAndForget TutorialManager::PlayTutorialScreenAsync(int32_t packageID, int32_t screenID) {
    if ((m_screen || m_loading.IsTracking()) && packageID == m_packageID && screenID == m_screenID) co_return;
    BX::Core::ReferenceTypeGuard::ShouldBeNull(m_screen, "CurrentScreenPlayer");
    co_await LoadTutorialScreenPlayerAsync(packageID, screenID);
    if (m_screen && m_screen->SceneType() == m_currentSceneType) PlayTutorial();
}

/// If the screen can't be loaded, the player continues without it.
TutorialManager::Task<> TutorialManager::LoadTutorialScreenPlayerAsync(int32_t packageID, int32_t screenID) {
    const auto loading = m_loading.TrackSingly();
    const UIBlock block;
    // After the first battle, the player gets notifications without having to log in again.
    if (IsFirstTutorialBattleFinished())
        CallIfRegistered(&BX::Analytics::Client::IPushNotifications::RegisterRemoteNotification);
    m_packageID = packageID;
    m_screenID = screenID;
    EventPackagePlayingChanged.SafeInvoke();
    try {
        const auto screen = co_await AssetProvider::Instance().LoadSceneObjectAsync<TutorialScreenPlayer>(
            base::Format("{0}{1}_{2}", m_templatePathPrefix, packageID, screenID), {},
            {.Enabled = false, .Parent = GetObject()});
        if (m_packageID == packageID && m_screenID == screenID)
            m_screen = screen;
        else
            engine::Destroy(screen->GetObject()); // no longer needed
    } catch (const TaskAbandonedException&) {
        throw;
    } catch (...) {
        AotLog::Error(std::current_exception(), "Failed to load screen {Screen} of the tutorial package {Package}.",
                      screenID, packageID);
        OnFinishTutorial();
    }
}

bool TutorialManager::ShouldLoadTutorialBattle() const {
    return m_screen && m_screen->SceneType() == TutorialSceneType::TutorialBattle;
}

void TutorialManager::LoadCurrentTutorialBattle() {
    MainManager::Instance()->Workflow().LoadTutorialBattle(CurrentBattleMode(), CurrentArenaType());
}

BattleMode TutorialManager::CurrentBattleMode() const {
    return ShouldLoadTutorialBattle() ? m_screen->BattleMode() : BattleMode{};
}
ArenaType TutorialManager::CurrentArenaType() const {
    return ShouldLoadTutorialBattle() ? m_screen->ArenaType() : ArenaType{};
}

// ---- Playing screens

/// UnloadTutorial ends the tutorial before a multiplayer battle, and the login after the battle restarts it. If the
/// battle is cancelled, there is no login, so this function restarts the tutorial.
void TutorialManager::PlayTutorialInVillage() {
    m_currentSceneType = TutorialSceneType::Village;
    if (m_screen) return PlayTutorial();
    m_hasHadLesson = false;
    m_isLessonWaiting |= std::exchange(m_isLessonDeclined, false);
    if (m_isSubscribed || !engine::Application::HasWindow()) return;
    SubscribeToController();
    const auto progress = FindTutorialController();
    if (progress && progress->CanStartNextScreen())
        OnScreenDue(progress->CurrentPackageID(), progress->CurrentScreenID());
}

void TutorialManager::PlayTutorialInBattle(BattleMode battleMode) {
    m_currentSceneType =
        battleMode == BattleMode::Benchmark ? TutorialSceneType::Benchmark : TutorialSceneType::TutorialBattle;
    if (m_screen) PlayTutorial();
}

void TutorialManager::PlayTutorial() {
    m_locker->LockInput();
    if (HasVillage()) {
        PlayerPopups().IsNeedCreatePopup = false;
        PlayerPopups().ForceQuitPopups();
    }
    try {
        m_screen->Play();
    } catch (...) {
        CloseBrokenScreen();
    }
}

/// Counts the silver that the screen has paid, also if the player already knew its subject.
void TutorialManager::OnTutorialScreenFinished(int32_t packageID, int32_t screenID) {
    const auto& lesson = *BalanceManager::Instance().TutorialPackageDescs[packageID];
    for (const ZR_Core::RewardDesc& reward : lesson.TutorialScreenDict[screenID].Rewards) {
        const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
        if (money && money->ResourceType == ResourceType::Silver) m_paidSilver += money->ResourceCount;
    }
}

/// Ignores packages other than the current one.
void TutorialManager::OnTutorialPackageFinished(int32_t packageID) {
    if (packageID == m_packageID) OnFinishTutorial();
}

/// Also called when the player postpones the lesson. Unlocks the input, and shows the notices that had to wait.
void TutorialManager::OnFinishTutorial() {
    m_packageID = m_screenID = -1;
    EventPackagePlayingChanged.SafeInvoke();
    IsAnyScreenFinished = IsInvitationSkipped = false;
    const int32_t silver = std::exchange(m_paidSilver, 0);
    if (HasVillage()) {
        auto& popups = PlayerPopups();
        popups.IsNeedCreatePopup = true;
        if (silver > 0) popups.Register(CompleteProcessArgs::LessonPaid(silver));
        popups.RemindOfDice();
    }
    if (UIManager::SubpanelsContainer) UIManager::SubpanelsContainer.Instance()->ClearPanelStack();
    m_locker->UnlockInput();
}

/// One of the steps may be the caller, so the screen is destroyed at the end of the frame.
void TutorialManager::UnloadCurrentScreenPlayer() {
    const auto screen = std::exchange(m_screen, nullptr);
    if (!screen) return;
    // In the village, input stays locked until the package has ended.
    if (screen->SceneType() == TutorialSceneType::TutorialBattle) m_locker->UnlockInput();
    screen->Stop();
    engine::Destroy(screen->GetObject());
}

void TutorialManager::UnloadTutorial() {
    UnloadCurrentScreenPlayer();
    OnFinishTutorial();
    m_isLessonWaiting = m_isLessonNew = m_isLessonDeclined = m_hasHadLesson = false;
    UnsubscribeFromController();
    m_delayedLoad = nullptr;
}

void TutorialManager::CloseScreen() {
    UnloadCurrentScreenPlayer();
    OnFinishTutorial();
    LoadDelayedScene();
}
/// The screen comes back after the next login.
void TutorialManager::CloseBrokenScreen() {
    AotLog::Error(std::current_exception(), "Screen {Screen} of the tutorial package {Package} has failed.", m_screenID,
                  m_packageID);
    CloseScreen();
}
void TutorialManager::Postpone(TutorialScreenPlayer& screen) {
    if (m_screen != engine::Handle(screen)) return;
    CloseScreen();
    m_isLessonWaiting = m_hasHadLesson = true; // the lesson waits until the next return to the village
    CallIfRegistered(&ZR_Client::UI::IMessagesController::TryShowAnyMessage);
}
void TutorialManager::Decline(TutorialScreenPlayer& screen) {
    if (m_screen != engine::Handle(screen)) return;
    Postpone(screen);
    m_isLessonWaiting = m_hasHadLesson = false; // the player can still start another lesson
    m_isLessonDeclined = true;
}

// ---- Delayed scene changes

void TutorialManager::DelayLoadVillage(BattleMode battleMode, std::function<void()> load) {
    DelayLoadScene(battleMode, TutorialSceneType::Village, std::move(load));
}
void TutorialManager::DelayLoadBattle(BattleMode battleMode, std::function<void()> load) {
    DelayLoadScene(battleMode, TutorialSceneType::TutorialBattle, std::move(load));
}

void TutorialManager::DelayLoadScene(BattleMode battleMode, TutorialSceneType sceneType, std::function<void()> load) {
    const bool isNeverDelayed = battleMode == BattleMode::Benchmark || ZR::MetagameService::IsMultiplayer(battleMode) ||
                                (battleMode == BattleMode::Training && sceneType == TutorialSceneType::Village);
    if (isNeverDelayed || !m_screen || m_screen->SceneType() == sceneType || m_screen->NeverLoadSceneDelayed())
        return load();
    m_delayedLoad = std::move(load);
}

void TutorialManager::LoadDelayedScene() {
    if (const auto load = std::exchange(m_delayedLoad, nullptr)) load();
}

// ---- The end of a screen

TutorialManager::Task<> TutorialManager::FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                                   std::optional<ZR_Core::TutorialBattleData> battle) {
    if (m_screen != engine::Handle(screen)) return {};
    IsAnyScreenFinished = !force;
    if (m_screenID == BalanceManager::Instance().TutorialPackageDescs[m_packageID]->StartScreenID)
        IsInvitationSkipped = force;
    UnloadCurrentScreenPlayer();
    return ReportFinishAsync({m_packageID, m_screenID, std::move(battle)});
}

/// If the host doesn't answer, the player continues as if the package were complete, and sees the rest after the next
/// login.
TutorialManager::Task<> TutorialManager::ReportFinishAsync(TutorialSaveData finished) {
    {
        const UIBlock block;
        if (const std::exception_ptr error = co_await SendFinishTutorialScreenAsync(finished)) {
            const std::string text = base::ErrorMessage(error);
            if (finished.TutorialBattleData) {
                AotLog::Error(error,
                              "Error on command SendFinishTutorialScreenTrainingBattleAsync. Save to profile. "
                              "Error = '{0}'.",
                              text);
                SaveToProfile(finished);
            } else if (TutorialController::IsFirstBattle(finished.PackageID, finished.ScreenID)) {
                AotLog::Error(error, "Error on command SendFinishTutorialScreenAsync. Save to profile. Error = '{0}'.",
                              text);
                SaveToProfile(finished);
            } else {
                AotLog::Error(error, "Error on command SendFinishTutorialScreenAsync error = '{0}'.", text);
            }
            if (m_locker) OnFinishTutorial(); // otherwise the tutorial has been closed in the meantime
        }
    }
    LoadDelayedScene();
}

/// Returns null, or the error if the request has failed. After the host's answer, the village is updated as well,
/// which can start the next screen.
TutorialManager::Task<std::exception_ptr> TutorialManager::SendFinishTutorialScreenAsync(TutorialSaveData finished) {
    const base::CancellationToken token = m_requests.Token();
    try {
        auto& servers = MultiPlayerManager::Instance();
        if (finished.TutorialBattleData) {
            auto message = CmdDesc::Get<ZR_MultiplayerCore::CmdFinishTutorialScreenTrainingBattleDesc>();
            message->TutorialBattleData = *finished.TutorialBattleData;
            co_await servers.SendToHostRequestAsync(std::move(message), token);
        } else {
            co_await servers.SendToHostRequestAsync(CmdDesc::Get<ZR_MultiplayerCore::CmdFinishTutorialScreenDesc>(),
                                                    token);
        }
        token.ThrowIfCancellationRequested();
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        co_return std::current_exception();
    }
    if (HasVillage()) {
        if (finished.TutorialBattleData)
            PlayerSession().FinishTutorialScreenTrainingBattle(*finished.TutorialBattleData);
        else
            PlayerSession().FinishTutorialScreen(/*saveProgress*/ true);
    }
    co_return nullptr;
}

void TutorialManager::SaveToProfile(const TutorialSaveData& finished) {
    const std::string json = JsonSerializer::ToJson(finished);
    const auto* const package = BalanceManager::Instance().TutorialPackageDescs.Find(finished.PackageID);
    if (!package)
        return GameProgram().SaveClientCrashLog(base::Format(
            "Attempted to save invalid tutorial package to profile: {0} Data: {1}", finished.PackageID, json));
    if ((*package)->CanReUse) return; // the player can start it again
    Profile::Instance().AuthenticationSettings.TutorialFinishData.Add(json);
    Profile::Instance().SaveAuthenticationSettings();
}

static std::optional<ZR_Core::TutorialSaveData> ParseSavedFinish(const std::string& json) {
    try {
        return JsonSerializer::FromJson<ZR_Core::TutorialSaveData>(json);
    } catch (const base::Exception& error) {
        AotLog::Warning("Failed to read a saved tutorial result: {Error}", error.Message());
        return {};
    }
}

/// Reports a finished screen that the host didn't get last time. True if this was the current screen, which the player
/// has already completed.
TutorialManager::Task<bool> TutorialManager::SendSavedFinishAsync() {
    const auto saved = []() -> auto& { return Profile::Instance().AuthenticationSettings.TutorialFinishData; };
    const auto progress = FindTutorialController();
    if (saved().empty() || !progress) co_return false;
    const auto finished = ParseSavedFinish(saved()[0]);
    // Unless the balance allows battles to continue without the host, the player repeats the screen.
    const bool isCurrentScreen = finished && finished->PackageID == progress->CurrentPackageID() &&
                                 finished->ScreenID == progress->CurrentScreenID() && progress->CanStartNextScreen() &&
                                 Rules().CanHiddenDisconnectFromHostInSingleBattle;
    if (isCurrentScreen && co_await SendFinishTutorialScreenAsync(*finished))
        co_return true; // sending has failed, so the result is kept for the next login
    saved().Clear();
    Profile::Instance().SaveAuthenticationSettings();
    co_return isCurrentScreen;
}
