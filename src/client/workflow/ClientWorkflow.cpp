#include "client/workflow/ClientWorkflow.h"

#include "app/effects/EffectManager.h"
#include "app/loading/LoadingScreen.h"
#include "app/memory/MemoryManager.h"
#include "app/profile/Profile.h"
#include "app/singletons/EndSafely.h"
#include "app/sound/SoundManager.h"
#include "app/texts/StringExt.h"
#include "client/IMainManagerClient.h"
#include "client/ITutorialFlow.h"
#include "client/battle/session/BattleVoiceController.h"
#include "client/commentary/Commentator.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/BattleHost.h"
#include "client/connection/DelayedController.h"
#include "client/connection/LocalServers.h"
#include "client/connection/MPLogFilter.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "client/login/FindHostController.h"
#include "client/village/PlayersVillage.h"
#include "client/workflow/ObbDownloader.h"
#include "engine/app/Application.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "services/analytics/ZRFirebaseAnalytics.h"
#include "services/reminders/FirebaseMessaging.h"
#include "services/reminders/LocalNotificationManager.h"
#include "services/reminders/PushNotifications.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXVK.h"
#include "services/support/ExternalServices.h"
#include "services/support/LogEventController.h"
#include "services/voice/VivoxVoiceManager.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"

// Start and end of the client.

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;
using Notifications::LocalNotificationManager;

Task<> ClientWorkflow::HandlePreloadedState() {
    using BX::Network::Engine::MPLogFilter;
    if (!MPLogFilter::Inited()) co_await MPLogFilter::CreateInstanceAsync();
    BX::Network::MPLogger::SetFilter(base::Ref(&MPLogFilter::Instance()));
    if (BX::Core::SingletonManual<IExpansionFiles>::Instance())
        co_await ObbDownloader::DownloadAsync();
    else
        TrackEvent(ZRAppsFlyerEvents::InstallStageResourcesOk); // the game is complete from the start
}

/// Without a window, nobody can press the button that restarts the game.
static void RestartUnattended() {
    using enum UI::UIMessageBoardType;
    constexpr UI::UIMessageBoardType RestartBoards[] = {FailedConnect,    Disconnected,     Kicked,
                                                        YourBattleIsOver, MainHostNotFound, NoInternetConnection,
                                                        FriendNotReached, BattleNotReached, NotEnoughSpace};
    const auto board = engine::As<ZRMessageBoardPanel>(UIMessageBoard::Instance().CurrentMessage());
    if (board && std::ranges::count(RestartBoards, board->MessageType()))
        DelayedController::Instance().ScheduleAction(Method<&MultiplayerHelper::RestartGame>(), 5,
                                                     DelayedController::ActionType::Simple);
}

/// If the servers on this machine take long to start, shows the player why.
static void ShowServerStartupStep() {
    const std::string& step = LocalServers::Instance().StartupStep();
    if (step.empty())
        LoadingScreen::Instance().ShowLoadingScreenView();
    else
        LoadingScreen::Instance().ShowText(StringExt::Translate("loading_servers_" + step));
}
static Task<> AwaitServersAsync(Task<> servers) {
    const base::Ref<LocalServers> local(&LocalServers::Instance());
    Subscriptions subscriptions;
    subscriptions.Add(local->EventStartupStepChanged, Method<&ShowServerStartupStep>());
    if (!local->StartupStep().empty()) ShowServerStartupStep();
    co_await servers;
}

/// The game's own servers simulate social networks for which no address is set. Anybody can sign in there as anybody
/// else, so these networks are removed if friends can join.
static void RemoveUnavailableNetworks() {
    if (!ApiGateway::IsFriendServer() && LocalServers::Instance().FriendsAddress.empty()) return;
    using enum SocialNetwork::AuthorizeType;
    for (const auto& [type, service] : {std::pair(Facebook, "facebook"), std::pair(Vkontakte, "vk")})
        if (ExternalServices::Find(service).Address.empty()) SocialNetwork::Remove(type);
}

Task<> ClientWorkflow::InitClientAsync() {
    SetGameState(GameState::Connecting);
    BXFacebook::InitInstance().LogEvent(FacebookEvents::ActivateApp, {});
    BXVK::InitInstance();
    RemoveUnavailableNetworks();
    const Task servers = StartServersAsync(); // they take a moment to start
    co_await JoystickInputController::CreateInstanceAsync();
    co_await UIManager::CreateInstanceAsync(SoundManager::Instance(), JoystickInputController::Instance(),
                                            EffectManager::Instance());
    VivoxVoiceManager::InitInstance();
    m_voices = base::Make<BattleVoiceController>();
    co_await LocalNotificationManager::CreateInstanceAsync(MainManager::Instance().Get());
    co_await MemoryManager::CreateInstanceAsync();
    InstallVillage();
    BattleHost::Install();
    MultiPlayerAsync::FindHostController::Install();
    co_await MultiPlayerManager::CreateInstanceAsync();
    m_subscriptions.Add(MultiPlayerManager::Instance().EventFindHostCompleted,
                        Method<&ClientWorkflow::OnFindHostCompleted>(this));
    m_subscriptions.Add(MultiPlayerManager::Instance().EventFindBattleHost,
                        Method<&ClientWorkflow::OnFindBattleHost>(this));
    m_subscriptions.Add(MultiPlayerManager::Instance().EventBattleStopped,
                        Method<&ClientWorkflow::OnBattleStopped>(this));
    if (Commentator::Say) m_commentator = base::Make<Commentator>();
    BattleHost::IsUnattended = !engine::Application::HasWindow() && !LogIn; // only tests set LogIn
    if (BattleHost::IsUnattended)
        m_subscriptions.Add(BX::Core::SingletonManual<IMessageBoardEvents>::Instance()->EventShowMessage,
                            Method<&RestartUnattended>());
    co_await LoadingScreen::CreateInstanceAsync();
    co_await ZRFirebaseAnalytics::InitAsync();
    co_await ZRFirebaseMessaging::InitAsync();
    PushNotifications::InitInstance(); // exists until the program ends
    LoadingScreen::Instance().ShowLoadingScreenView();
    CallIfRegistered(&IDeveloperMenu::Open);
    try {
        co_await AwaitServersAsync(servers);
        if (LogIn) {
            LogIn(*this);
        } else {
            LogEventController::InitInstance();
            MultiPlayerManager::Instance().StartNetworking();
        }
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw;
    } catch (...) {
        AotLog::Error(std::current_exception(), "The login can't start.");
        MultiplayerHelper::ShowFailedConnectBoard(base::ErrorMessage(std::current_exception()));
    }
}

bool ClientWorkflow::NeedsLocalServers() { return !LogIn && ApiGateway::IsLocal(); }

/// Also restarts servers on this machine that have stopped since the last login.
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
    m_commentator = nullptr;
    EndSafely([] { CallIfRegistered(&IDeveloperMenu::Close); });
    ZRFirebaseAnalytics::Dispose();
    ZRFirebaseMessaging::Dispose();
    EndSafely([] { LogEventController::FreeInstance(); });
    EndSafely([] { CallIfRegistered(&ITutorialFlow::UnloadTutorial); });
    co_await StopReplay();
    EndSafely([this] { EndBattle(); });
    m_voices = nullptr;
    EndSafely([] { VivoxVoiceManager::FreeInstance(); });
    co_await EndSafely(UIManager::DisposeInstanceAsync());
    co_await EndSafely(DisposeVillage());
    co_await EndSafely(JoystickInputController::DisposeInstanceAsync());
    co_await EndSafely(LoadingScreen::DisposeInstanceAsync());
    co_await EndSafely(MultiPlayerManager::DisposeInstanceAsync());
    BXVK::FreeInstance();
    BXFacebook::FreeInstance();
    LoginResources = nullptr;
    DelayedController::FreeInstance();
    co_await EndSafely(LocalNotificationManager::DisposeInstanceAsync());
    Profile::FreeInstance();
    co_await EndSafely(MemoryManager::DisposeInstanceAsync());
    AotLog::Information("DisposeClientAsync Finished 1");
}

bool ClientWorkflow::CanHiddenDisconnectFromHost() const {
    if (m_isVillageShown) return false;
    if (m_gameState == GameState::MPBattleLoading || m_gameState == GameState::MPBattle) return true;
    if (m_gameState < GameState::TutorialBattleLoading) return false;
    if (TutorialSession && TutorialSession->BattleMode() == BattleMode::Benchmark) return false;
    return Rules().CanHiddenDisconnectFromHostInSingleBattle;
}

}
