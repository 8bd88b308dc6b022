#include "client/workflow/LauncherClient.h"

#include "app/crashes/CrashReporter.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "arena/bridge/Bridge.h"
#include "base/Describe.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/LocalServers.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/LegalShortcutsSettings.h"
#include "client/workflow/MainManager.h"
#include "engine/app/Application.h"
#include "engine/render/Camera.h"
#include "engine/resources/Resources.h"
#include "engine/routine/MainThread.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "engine/web/Links.h"
#include "game/data/web/WWWBridge.h"
#include "services/adverts/AdMobBridge.h"
#include "services/analytics/ZRAppsFlyer.h"
#include "services/support/HTTPUtils.h"
#include "ui/boards/UIMessageBoardReduced.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"

namespace ZR_Client {
DESCRIBE(LegalShortcutsSettings, Base<engine::Asset>, _privacyUrl, _userAgreementUrl)
}

namespace ZR_EngineLauncher::Client {

using BX::Core::Engine::TextManager;
using Duskel::Async::Task;

DESCRIBE(LauncherClient, Base<engine::Component>, _loadingHolder, _click)

/// The screen is black while nothing else is drawn.
void LauncherClient::HandleAwake() {
    auto& camera = engine::Scene::Create("IdleCamera", &GetObject()).Add<engine::Camera>();
    camera.Layers = {};
    camera.Depth = std::numeric_limits<float>::lowest();
    camera.Clear = engine::CameraClear::Color;
    camera.Background = {0, 0, 0, 1};
}

void LauncherClient::InitStaticSettings() {
    static Vevozu::Engine::Bridge bridge;
    m_bridge.emplace(bridge);
    EngineStaticSettings::Init();
    ZR_Core::Utils::WWWBridgeImplementation::GetClientVersion = &BXInfoHelperCombo::GetBuildVersion;
    HTTPUtils::Gateway = &ApiGateway::Url;
    HTTPUtils::IsGatewayOpen = &ApiGateway::IsAvailable;
    HTTPUtils::Install();
}

/// Starts the servers early, since they need about as long as everything before the login. If they can't start, the
/// login reports it.
static void LaunchServers() {
    if (!ZR_Client::ClientWorkflow::NeedsLocalServers()) return;
    try {
        LocalServers::Instance().Launch();
    } catch (const base::IOException&) {
    }
}

Task<> LauncherClient::HandleLaunch() {
    co_await ZR_Client::AdMobBridge::InitAsync();
    co_await ZRAppsFlyer::CreateInstanceAsync();
    co_await CursorController::CreateInstanceAsync(); // survives restarts, since it knows the player's device
    if (!co_await AskForPrivacyPolicyAsync()) {
        BX::Analytics::Client::CrashReporter::ApplicationQuit(); // ends the program with the next frame
        co_await m_end.Task();
    }
    engine::DestroyNow(_loadingHolder);
    LaunchServers();
}

/// Opens the privacy policy in the browser, or shows it in the message that asks for consent.
static void ShowPrivacyPolicy() {
    using ZR_Client::LegalShortcutsSettings;
    const auto links = engine::Resources::Load<LegalShortcutsSettings>(LegalShortcutsSettings::Path);
    if (links && engine::OpenLink(links->PrivacyUrl())) return;
    std::string text;
    for (const char* part : {"legal_privacy_1", "legal_privacy_2", "legal_privacy_3"})
        text += (text.empty() ? "" : "\n\n") + StringExt::Translate(part);
    UIMessageBoardReduced::Instance().CurrentMessage()->SetMessage(text);
}

/// Asks for consent to the use of the player's data, unless it has been given on this device. The message supports
/// keyboards and gamepads like all later ones. The object that reads these devices is normally created with the
/// screens, so this function creates a temporary one.
Duskel::Async::Task<bool> LauncherClient::AskForPrivacyPolicyAsync() {
    auto& account = Profile::Instance().AuthenticationSettings;
    if (account.IsPrivacyPolicyAccepted || !engine::Application::HasWindow())
        co_return true; // without a window, nobody can answer
    TrackEvent(ZRAppsFlyerEvents::EulaShown);
    co_await JoystickInputController::CreateInstanceAsync();
    const Duskel::Async::TaskCompletionSource<bool> answer;
    const auto withClick = [this](auto action) {
        return [this, action] {
            if (_click) _click->Play();
            action();
        };
    };
    UIMessageBoardReduced::Instance().ShowMessage(
        UIMessageBoardType::ConfirmPrivacyPolicy,
        {.FirstButtonCallback = withClick([answer] { answer.TrySetResult(true); }),
         .SecondButtonCallback = withClick(ShowPrivacyPolicy),
         .ThirdButtonCallback = withClick([answer] { answer.TrySetResult(false); })});
    const bool isAccepted = co_await answer.Task();
    const bool hasVillage = UIMessageBoardReduced::Instance().HasVillage(); // accepted with "I have a village"
    UIMessageBoardReduced::Instance().HidePanel();
    if (!isAccepted) {
        TrackEvent(ZRAppsFlyerEvents::EulaRejected);
        co_return false;
    }
    UIMessageBoardReduced::FreeInstance();
    co_await JoystickInputController::DisposeInstanceAsync();
    TrackEvent(ZRAppsFlyerEvents::EulaAccepted);
    TrackEvent(ZRAppsFlyerEvents::PrivacyAgreementAccepted);
    account.IsPrivacyPolicyAccepted = true;
    if (hasVillage) account.IsAutoRegistrationSkipped = true; // the player logs in, perhaps after losing their device
    Profile::Instance().SaveAuthenticationSettings();
    co_return true;
}

Task<> LauncherClient::CreateMainManagerAsync() { return MainManager::CreateInstanceAsync(); }
Task<> LauncherClient::WhenReadyToRestart() {
    return MainManager::Inited() ? MainManager::Instance().Workflow().LevelLoadingTracker.WhenCompleted() : Task();
}
Task<> LauncherClient::DisposeMainManagerAsync() { return MainManager::DisposeInstanceAsync(); }

Task<> LauncherClient::QuitApplicationAsync() {
    if (ZRAppsFlyer::Inited()) co_await ZRAppsFlyer::DisposeInstanceAsync();
    if (MainManager::Inited()) co_await MainManager::Instance().OnApplicationQuitAsync();
}

void LauncherClient::HandlePause(bool isPaused) { MainManager::Instance().OnApplicationPause(isPaused); }
void LauncherClient::HandleFocus(bool hasFocus) { MainManager::Instance().OnApplicationFocus(hasFocus); }

void LauncherClient::OnDestroyed() {
    m_end.TrySetCanceled();
    MainManager::ReleaseInstance();
    LocalServers::FreeInstance();
    Launcher::OnDestroyed();
}

void LauncherClient::AppendApplicationInfo(std::string& builder) {
    std::string android, gateway, user, device, language, battle = "-2"; // -2: the battle is unknown
    if (engine::MainThread::IsCurrent()) { // other threads can't read the main thread's data
        if (const Profile* profile = Profile::TryInstance()) {
            const auto& account = profile->AuthenticationSettings;
            android = profile->DeviceInfoSettings.AndroidID;
            gateway = account.ApiGatewayUrl();
            user = base::ToText(account.PlayerID);
            device = base::ToText(profile->DeviceInfoSettings.DeviceID);
            battle = base::ToText(account.BattleID);
        }
        if (const TextManager* texts = TextManager::TryInstance()) language = texts->CurrentLanguage();
    }
    const auto append = [&](const char* label, const std::string& value) { builder += label + value + "\n"; };
    append("AndroidID: ", android);
    append("ApiGateway: ", gateway);
    append("UserID: ", user);
    append("DeviceID: ", device);
    append("BattleID: ", battle);
    append("Language: ", language);
}

}
