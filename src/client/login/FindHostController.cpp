/*
 * Runs one login in steps that Tick drives: connect to the master server, log in, then ask for a
 * host until one is found or the time is up. The server's events mostly queue an action instead of
 * changing the state at once, and Tick runs the queue right after it has updated the server
 * client. Tick also counts down the time limits. A login ends in Finish, which sets Complete and
 * leaves the outcome in GameFound. Init has to come before the first Tick, and DeInit undoes its
 * subscriptions and closes the connection.
 */
#include "client/login/FindHostController.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"
#include "base/Clock.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "game/battle/IMainManager.h"
#include "logging/AotLog.h"
#include "services/analytics/IAnalytics.h"
#include "services/support/NewPlayerLog.h"
#include "ui/manager/UIManager.h"

namespace MultiPlayerAsync {

using Aldermoor::Logging::AotLog;
using BX::MasterServer::CmdConnectedToMasterServerDesc;
using BX::MasterServer::FindHostsResult;

/// A client has one player.
struct FindHostController::SinglePlayerAdapter final : MasterServerClient::IAdapter {
    int32_t GetPlayersCount() const override { return 1; }
    int32_t GetPlayersLimit() const override { return 1; }
    int32_t GetCurrentGameType() const override { return 0; }
};

// Works only inside a catch block, because it reads the exception that is being handled. Without a
// main manager, just the log entry is written.
static void SaveCrashLog(const std::string& what) {
    const std::string log = what + base::ErrorText(std::current_exception());
    AotLog::Error("{Log}", log);
    if (const auto manager = BX::Core::SingletonManual<IMainManager>::Instance()) manager->SaveClientCrashLog(log);
}

void FindHostController::Install() {
    // Stores a factory instead of an instance, so each search gets a new controller with fresh
    // fields.
    MultiPlayerManager::MakeHostSearch = [] { return base::Make<FindHostController>(); };
}

// ---- Start and end

void FindHostController::Init() {
    HostSearch::Init();
    m_lastTick = base::Clock::Device().Elapsed();
    // The outcome if the time runs out before the server has said anything about hosts.
    GameFound = NetworkConnectionResult::HostsNotFound;
    auto& server = MasterServerClient::Instance();
    server.BundleVersion = BXInfoHelperCombo::BundleVersion();
    // These subscriptions have their own list because StartNetworking begins with StopNetworking,
    // which clears the other two lists.
    m_searchEvents.Add(server.EventOldVersion, Method<&FindHostController::OnOldVersion>(this));
    m_searchEvents.Add(server.EventHostsFound, Method<&FindHostController::OnHostsFound>(this));
    m_searchEvents.Add(server.EventHostsNotFound, Method<&FindHostController::OnHostsNotFound>(this));
    StartNetworking();
}

void FindHostController::DeInit() {
    m_download.Cancel();
    MasterServerClient::Instance().CancelFindGame();
    m_searchEvents.Clear();
    StopNetworking();
    // Emptied after the subscriptions are gone, since the queued actions hold a plain pointer to
    // this controller.
    m_executeInMainThread.Clear();
    HostSearch::DeInit();
}

// Doesn't check Complete, so the last call decides GameFound. Cancel and Fail therefore return
// early if the login has already ended.
void FindHostController::Finish(NetworkConnectionResult result) {
    m_findHost = false;
    m_timeoutLeft.reset();
    GameFound = result;
    Complete = true;
}

// Leaves the connection open. StopNetworking, for example from DeInit, closes it.
void FindHostController::Cancel() {
    if (Complete) return;
    HostsFound = false;
    Finish(NetworkConnectionResult::HostsNotFound);
}

/// Ends the login. The player gets a message, and has to restart the game.
void FindHostController::Fail(NetworkConnectionResult result, const std::string& error) {
    if (Complete) return;
    StopNetworking();
    UIManager::UnblockUI(/*unlock*/ true);
    // Listeners get the specific result, while GameFound becomes ConnectFailed in every case.
    // Complete is still false during the event.
    EventErrorStartingMasterServerClient.SafeInvoke(result, error);
    Finish(NetworkConnectionResult::ConnectFailed);
}

// ---- The connection

void FindHostController::StartNetworking() {
    StopNetworking();
    auto& server = MasterServerClient::Instance();
    m_sessionEvents.Add(server.EventClientStarted, Method<&FindHostController::OnMasterServerClientStarted>(this));
    m_sessionEvents.Add(server.EventClientConnectFailed,
                        Method<&FindHostController::OnMasterServerClientConnectFailed>(this));
    server.HostListUpdateTime = server.HostDataUpdateTime = 10;
    // Covers the connection attempt: if the client reports neither a start nor a failure within 30
    // seconds, Tick calls Fail. It has to follow StopNetworking, which resets it.
    m_timeoutLeft = AnswerTimeout;
    try {
        server.Start(ApiGateway::Url(Path), std::make_unique<SinglePlayerAdapter>());
        // Goes through the queue because the handler clears m_sessionEvents, and this subscription
        // with it, which shouldn't happen while the event is being raised.
        m_sessionEvents.Add(server.EventConnectionLost, [this](const BX::Network::NetworkDisconnectInfo&) {
            ExecuteInMainThread([this] { OnMasterServerClientConnectionLost(); });
        });
    } catch (...) {
        constexpr char What[] = "Exception while starting MasterServerClient: ";
        const std::string error = What + base::ErrorText(std::current_exception());
        SaveCrashLog(What);
        // Differs from Fail: GameFound becomes HostsNotFound, and Complete is already true when
        // listeners hear of the error.
        StopNetworking();
        Cancel();
        EventErrorStartingMasterServerClient.SafeInvoke(NetworkConnectionResult::ConnectFailed, error);
    }
}

void FindHostController::StopNetworking() {
    m_timeoutLeft.reset();
    m_answerEvents.Clear();
    m_sessionEvents.Clear();
    // Comes after the subscriptions are cleared, so a stop made here doesn't reach the handler of
    // EventClientStopped, which would queue another StopNetworking.
    MasterServerClient::Instance().Stop();
}

void FindHostController::OnMasterServerClientStarted() {
    LogNewPlayerEvent("OnMasterServerClientStarted");
    TrackEvent(ZRAppsFlyerEvents::MasterServerConnectSuccess);
    ExecuteInMainThread([this] {
        m_timeoutLeft.reset();
        // Added once the client runs, so that a stop from elsewhere also clears the timeout and
        // the subscriptions.
        m_sessionEvents.Add(MasterServerClient::Instance().EventClientStopped,
                            [this] { ExecuteInMainThread([this] { StopNetworking(); }); });
        LogInAutomatically();
    });
}

void FindHostController::OnMasterServerClientConnectFailed(std::optional<int64_t> statusCode) {
    LogNewPlayerEvent("OnMasterServerClientConnectFailed");
    TrackEvent(ZRAppsFlyerEvents::MasterServerConnectFailed);
    ExecuteInMainThread([this, statusCode] {
        Fail(statusCode ? MultiplayerHelper::GetGameFoundResultUsingStatusCode(*statusCode)
                        : NetworkConnectionResult::ConnectFailed,
             "Client connect failed");
    });
}

// Unlike Fail, this leaves Complete false: the login is interrupted, not ended. Clearing
// m_findHost keeps Tick from searching without a connection.
void FindHostController::OnMasterServerClientConnectionLost() {
    if (Complete) return;
    StopNetworking();
    m_download.Cancel();
    m_findHost = false;
    UIManager::Instance().TryShowAuthorization();
    UIManager::UnblockUI(/*unlock*/ true);
    EventMasterServerClientConnectionLost.SafeInvoke();
}

void FindHostController::OnOldVersion(CmdConnectedToMasterServerDesc::ResultType result) {
    LogNewPlayerEvent("OnOldVersion_" + base::EnumText(result));
    ExecuteInMainThread([this, result] {
        using enum CmdConnectedToMasterServerDesc::ResultType;
        Finish(result == NeedUpdate ? NetworkConnectionResult::NeedUpdate
                                    : NetworkConnectionResult::WaitForServerUpdate);
    });
}

// ---- The host

void FindHostController::OnHostsFound() {
    ExecuteInMainThread([this] {
        GameFound = NetworkConnectionResult::PingedHostsNotFound; // in case the time is up before SearchHost succeeds
        HostsFound = true;
    });
}

void FindHostController::OnHostsNotFound(FindHostsResult result) {
    ExecuteInMainThread([this, result] {
        if (result == FindHostsResult::HostsBusy) GameFound = NetworkConnectionResult::HostsBusy;
        if (result == FindHostsResult::HostsNotFound) GameFound = NetworkConnectionResult::HostsNotFound;
        // Starts the pause before the next request. The value has been empty since the last
        // request was sent, so a new one waits for this answer and then two more seconds.
        m_timeToRequest = TimeToRequest;
    });
}

void FindHostController::SearchHost(float deltaTime) {
    auto& server = MasterServerClient::Instance();
    m_curWaitTime += deltaTime;
    // The limit is for the whole search; a new request doesn't restart it. GameFound holds the
    // latest known reason, for example HostsBusy from the last answer.
    if (m_curWaitTime >= WaitTime) {
        server.CancelFindGame();
        HostsFound = false;
        return Finish(GameFound);
    }
    if (HostsFound) ExecuteInMainThread([this] { Finish(NetworkConnectionResult::Success); }); // in the next Tick
    // Empty means that a request is still open. StartFindHost sets 0, so the first request goes
    // out at once. After an answer the value is 2, and with frames of 0.5 seconds it reaches 0 in
    // the fourth.
    if (!m_timeToRequest || (*m_timeToRequest -= deltaTime) > 0) return;
    const auto& account = Profile::Instance().AuthenticationSettings;
    server.FindGame(account.PlayerID, account.PlayerToken);
    m_timeToRequest.reset();
}

// ---- Every frame

void FindHostController::Tick() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // If the game was frozen, most of that time doesn't count, because the server's answers weren't handled either.
    constexpr float MaxFrameTime = 1;
    // The exchange returns the previous time and stores the current one for the next frame. After
    // a freeze of 5 seconds, the step is cut to 1, so a timeout of 30 falls to 29 and not to 25.
    const auto deltaTime =
        std::min(static_cast<float>((now - std::exchange(m_lastTick, now)).TotalSeconds()), MaxFrameTime);
    HostSearch::Tick();
    // An error in the update is only logged, and the timeout still ends a login that gets no
    // answer. An error in a queued action below ends the login immediately.
    try {
        MasterServerClient::Instance().Update(deltaTime);
    } catch (...) {
        SaveCrashLog("Exception while updating MasterServerClient: ");
    }
    try {
        m_executeInMainThread.Run();
    } catch (...) { // the data from the server can't be used
        AotLog::Error(std::current_exception(), "The login has failed.");
        return Fail(NetworkConnectionResult::ConnectFailed, base::ErrorMessage(std::current_exception()));
    }
    if (Complete) return;
    // Checked after the queue has run, so an answer handled in this Tick has already cleared the
    // timeout and counts as in time.
    if (m_timeoutLeft && (*m_timeoutLeft -= deltaTime) <= 0)
        return Fail(NetworkConnectionResult::ConnectFailed, "The master server doesn't answer.");
    if (m_findHost) SearchHost(deltaTime);
}

}
