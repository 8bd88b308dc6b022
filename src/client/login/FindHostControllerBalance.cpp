/*
 * Loads the balance from the update folder and can fetch a newer one. DownloadBalance starts a
 * coroutine that passes its progress and its result to the main thread, where OnBalanceDownloaded
 * stores the version and resumes the login. The download, its token and m_timeoutLeft belong
 * together: the time is set when a download starts and emptied when its result arrives.
 */
#include "app/loading/LoadingScreen.h"
#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/login/FindHostController.h"
#include "client/login/IAuthorizationScreen.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/balance/GameSettingsUpdater.h"
#include "logging/AotLog.h"
#include "services/support/HTTPUtils.h"
#include "ui/manager/UIManager.h"

// The master server refuses players with an old balance, and sends the version that they need.

namespace MultiPlayerAsync {

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using ZR_MultiplayerCore::ClientRemoteConfiguration;

/// Returns false if the balance is missing or damaged, so that it is downloaded again. Throws if this happens a second
/// time.
bool FindHostController::LoadBalance() {
    try {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           ZR_Client::Utils::StringUtils::GetUpdatePath());
        return true;
    } catch (const base::Exception&) {
        // The first failure gets false from the exchange and goes on to clear the folder. The next
        // one gets true and rethrows, even after a successful load in between, as success doesn't
        // reset the flag.
        if (std::exchange(m_hasLostBalance, true)) throw;
        AotLog::Warning(std::current_exception(), "The balance can't be read.");
        MultiPlayerManager::ClearUpdatesFolder();
        return false;
    }
}

void FindHostController::DownloadBalance(const ClientRemoteConfiguration& configuration) {
    if (LoadingScreen::Inited()) LoadingScreen::Instance().ShowLoadingScreenView();
    EventUpdateDownloadStarted.SafeInvoke();
    HTTPUtils::SendDownloadUpdateStartToServerAsync();
    DownloadBalanceAsync(configuration);
    UIManager::UnblockUI();
}

// The configuration is taken by value, because a reference to the caller's object could dangle
// once the coroutine has suspended.
FireAndForget FindHostController::DownloadBalanceAsync(ClientRemoteConfiguration configuration) {
    m_download = base::CancellationSource();
    const base::CancellationToken token = m_download.Token();
    const ZR_Core::DownloadSettings settings{.Version = configuration.UpdateVersion,
                                             .UpdatePath = ZR_Client::Utils::StringUtils::GetUpdatePath(),
                                             .Compressed = configuration.IsDownloadUpdateCompressed};
    // A progress report sets this back to the full DownloadTimeout, so a long download keeps its
    // whole allowance as long as progress arrives.
    m_timeoutLeft = DownloadTimeout;
    std::string error;
    try {
        co_await ZR_Core::GameSettingsUpdater::DownloadUpdateAsync(
            settings, token, [self = base::Ref(this), token](float fraction) {
                self->ExecuteInMainThread([self = self.Get(), token, fraction] {
                    // A cancellation can arrive between queuing this call and running it, so the
                    // token is checked here, on the main thread.
                    if (token.IsCancellationRequested()) return;
                    self->m_timeoutLeft = DownloadTimeout;
                    self->EventUpdateDownloadProgressChanged.SafeInvoke(fraction);
                });
            });
    } catch (...) {
        AotLog::Error(std::current_exception(), "Unable to download update");
        error = base::ErrorMessage(std::current_exception());
        // OnBalanceDownloaded takes an empty text for success. Without this fallback, an exception
        // with no message would save the failed version as downloaded.
        if (error.empty()) error = "Unable to download update";
    }
    if (!token.IsCancellationRequested())
        ExecuteInMainThread([this, version = settings.Version, error] { OnBalanceDownloaded(version, error); });
}

void FindHostController::OnBalanceDownloaded(int32_t version, const std::string& error) {
    m_timeoutLeft.reset();
    AotLog::Warning(error.empty() ? "Authorization: Downloaded update!"
                                  : "Authorization: Error when downloading update!");
    // For version 57, success saves 57 and an error saves -1. This comes before RepeatAuthorize,
    // so that the repeated login finds the new value in the profile.
    Profile::Instance().AuthenticationSettings.UpdateVersion = error.empty() ? version : -1;
    Profile::Instance().SaveAuthenticationSettings();
    const auto* const screen = UIManager::AuthorizationContainer.As<IAuthorizationScreen>();
    if (!error.empty())
        UIManager::Instance().TryShowAuthorization();
    else if (!screen || !screen->IsLogInPanelShown()) // otherwise the log-in panel repeats its own login
        RepeatAuthorize();
    EventUpdateDownloaded.SafeInvoke(error);
}

}
