#include "client/workflow/LauncherClient.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "arena/bridge/Bridge.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "client/workflow/MainManager.h"
#include "engine/app/MainThread.h"
#include "engine/template/Instantiate.h"
#include "game/data/web/WWWBridge.h"

namespace ZR_EngineLauncher::Client {

using BX::Core::Engine::TextManager;
using Task = Duskel::Async::Task<>;

DESCRIBE(LauncherClient, Base<engine::Component>, _loadingHolder)

void LauncherClient::InitStaticSettings() {
    static Vevozu::Engine::Bridge bridge;
    BX::Core::SingletonManual<Vevozu::Engine::IBridge>::SetInstance(&bridge);
    EngineStaticSettings::Init();
    ZR_Core::Utils::WWWBridgeImplementation::GetClientVersion = &BXInfoHelperCombo::GetBuildVersion;
}

Task LauncherClient::HandleLaunch() {
    engine::DestroyNow(_loadingHolder);
    return {};
}

Task LauncherClient::CreateMainManagerAsync() { return MainManager::CreateInstanceAsync(); }
Task LauncherClient::WhenReadyToRestart() {
    return MainManager::Inited() ? MainManager::Instance().Workflow().LevelLoadingTracker.WhenCompleted() : Task();
}
Task LauncherClient::DisposeMainManagerAsync() { return MainManager::DisposeInstanceAsync(); }

Task LauncherClient::QuitApplicationAsync() {
    return MainManager::Inited() ? MainManager::Instance().OnApplicationQuitAsync() : Task();
}

void LauncherClient::HandlePause(bool isPaused) { MainManager::Instance().OnApplicationPause(isPaused); }
void LauncherClient::HandleFocus(bool hasFocus) { MainManager::Instance().OnApplicationFocus(hasFocus); }

void LauncherClient::OnDestroyed() {
    MainManager::ForgetInstance();
    Launcher::OnDestroyed();
}

void LauncherClient::AppendApplicationInfo(std::string& builder) {
    std::string android, gateway, user, device, battle = "-2", language;
    if (engine::MainThread::IsCurrent()) { // others can't read what belongs to it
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
