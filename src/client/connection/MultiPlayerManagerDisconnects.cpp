#include "app/benchmark/BenchmarkManager.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "async/TaskFunctions.h"
#include "client/IClientWorkflow.h"
#include "client/ITutorialFlow.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/BattleHost.h"
#include "client/connection/DelayedController.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "client/connection/VillageHost.h"
#include "logging/AotLog.h"
#include "ui/boards/UIMessageBoard.h"

// How connections end, and the messages to the player.

using Aldermoor::Logging::AotLog;
using BX::Core::SingletonManual;
using Duskel::Async::FireAndForget;
using ZR_Client::IClientWorkflow;
using ZR_MultiplayerCore::CmdDisconnectDesc;
using ZR_MultiplayerCore::DisconnectMessage;

/// True if the village host may disconnect without a message to the player, as in most battles.
static bool CanHiddenDisconnectFromHost() {
    const auto workflow = SingletonManual<IClientWorkflow>::Instance();
    return workflow && workflow->CanHiddenDisconnectFromHost();
}

// ---- Messages to the player. Only the first end of a connection is shown, because the others follow from it.

bool MultiPlayerManager::TryMarkEndShown() { return !std::exchange(m_isEndShown, true); }

void MultiPlayerManager::ShowDisconnectMessage(const std::string& message) {
    if (ZRApplication::Launched() && TryMarkEndShown()) MultiplayerHelper::ShowDisconnectBoard(message);
}

void MultiPlayerManager::ShowFailedConnect(const ServerLink::End& end) {
    if (TryMarkEndShown() && !MultiplayerHelper::HandleConnectStatusCode(end.StatusCode))
        MultiplayerHelper::ShowFailedConnectBoard(end.Details);
}

/// A bot takes over the player's fight. The next login sends the battle's key as the exit token, so that the player
/// doesn't have to return to the battle.
static void AbandonBattle() {
    auto& account = Profile::Instance().AuthenticationSettings;
    account.BattleExitToken = account.SecretBattleKey;
    account.ClearBH();
    Profile::Instance().SaveAuthenticationSettings();
    MultiplayerHelper::RestartGame();
}

void MultiPlayerManager::ShowBattleNotReached() {
    if (!TryMarkEndShown()) return;
    const int32_t port = ApiGateway::FriendServerUri().Port; // battles with friends use the eight ports after it
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BattleNotReached,
                                           {.FirstButtonCallback = Method<&AbandonBattle>(),
                                            .SecondButtonCallback = Method<&MultiplayerHelper::RestartGame>(),
                                            .Args = {std::to_string(port + 1), std::to_string(port + 8)}});
}

void MultiPlayerManager::ShowConnectionLost(const std::string& message) {
    if (std::exchange(m_unpaused, false))
        ZRApplication::BeginRestart(); // the player has just returned and hardly expects to continue at the same point
    else
        ShowDisconnectMessage(message);
}

// ---- The village host

void MultiPlayerManager::OnHostEnded(const ServerLink::End& end) {
    const auto host = std::exchange(m_host, nullptr);
    CancelEntering();
    EventDisconnectedFromHost.SafeInvoke();
    end.WasOpen ? OnVillageLost(end.Details) : ShowFailedConnect(end);
}

/// A player in a battle continues to play, and gets their village back at the next login.
void MultiPlayerManager::OnVillageLost(const std::string& details) {
    if (!CanHiddenDisconnectFromHost()) return ShowConnectionLost(details);
    ZR_Client::Shared::BenchmarkManager::FreeInstance();
    CallIfRegistered(&ZR_Client::ITutorialFlow::UnsubscribeFromController);
    DeInitVillageSession();
}

void MultiPlayerManager::OnVillageLeft() {
    m_isEndShown = false; // loading the battle has closed all messages
    if (m_village && !m_host) OnVillageLost("The village host has disconnected.");
}

void MultiPlayerManager::DisconnectFromHost() {
    if (m_host && m_host->Connection->Connected()) m_host->Fail({.Details = "Disconnected from Host", .WasOpen = true});
}

// ---- A server disconnects the player

namespace {

struct Kick {
    DisconnectMessage Error;
    UIMessageBoardType Board;
};
constexpr Kick Kicks[] = {
    {DisconnectMessage::KcOtherDeviceLogined, UIMessageBoardType::OtherDeviceLogined},
    {DisconnectMessage::WaitingForCrashTime, UIMessageBoardType::OtherDeviceLogined}, // no server sends this
    {DisconnectMessage::ServerMaintenance, UIMessageBoardType::ServerMaintenance},
    {DisconnectMessage::TMCannotConnectBattleHost, UIMessageBoardType::YourBattleIsOver},
    {DisconnectMessage::AuthorizationToLong, UIMessageBoardType::AuthorizationToLong},
    {DisconnectMessage::LoginBanned, UIMessageBoardType::YouAccountBanned},
};

UIMessageBoardType BoardFor(DisconnectMessage error) {
    const auto* const found = std::ranges::find(Kicks, error, &Kick::Error);
    return found != std::end(Kicks) ? found->Board : UIMessageBoardType::Kicked;
}

/// Removes data from the profile that must not be used for the next login.
void ClearFailedLogin(DisconnectMessage error) {
    auto& account = Profile::Instance().AuthenticationSettings;
    if (error == DisconnectMessage::InvalidBattleExitSecretKey)
        account.BattleExitToken.clear();
    else if (error == DisconnectMessage::TMCannotConnectBattleHost || error == DisconnectMessage::NeedRelogin)
        account.ClearBH();
    else
        return;
    Profile::Instance().SaveAuthenticationSettings();
}

}

void MultiPlayerManager::OnKicked(const base::Ref<CmdDisconnectDesc>& kick) {
    AotLog::Warning("Authorization: Kicked! Error: {Error}", kick->Error);
    if (CanHiddenDisconnectFromHost() && m_host && kick->ReceiveInfo().ConnectionId == m_host->Connection->Id)
        return AotLog::Warning("Hiden OnKicked {Error} {Info}", kick->Error, kick->DeveloperInfo);
    ClearFailedLogin(kick->Error);
    const bool isFirst = TryMarkEndShown();
    if (kick->Error == DisconnectMessage::NeedRelogin || kick->Error == DisconnectMessage::InvalidBattleExitSecretKey)
        return ZRApplication::BeginRestart();
    if (isFirst)
        MultiplayerHelper::ShowRestartBoard(
            BoardFor(kick->Error),
            {kick->Error == DisconnectMessage::LoginBanned ? ApiGateway::Url("support") : kick->DeveloperInfo});
    AotLog::Warning("You are kicked! {Info}", kick->DeveloperInfo);
}

// ---- The game is in the background

/// Called when the game goes into the background on a phone, where the system may interrupt its connections.
FireAndForget MultiPlayerManager::DisconnectAfterDelay() {
    m_disconnectDelay = base::CancellationSource();
    const base::CancellationToken token = m_disconnectDelay.Token();
    try {
        co_await Duskel::Async::Delay(base::TimeSpan::FromSeconds(m_forceDisconnectInBackgroundTime), token);
    } catch (const base::OperationCanceledException&) {
        co_return;
    }
    if (m_battleHost) m_battleHost->DisconnectFromBattleHost();
    DisconnectFromHost();
}

void MultiPlayerManager::OnPause(bool isPaused) {
    m_disconnectDelay.Cancel();
    m_unpaused = !isPaused;
    if (!isPaused)
        DelayedController::Instance().ScheduleAction(Method<&MultiPlayerManager::ClearUnpaused>(this), 1,
                                                     DelayedController::ActionType::Simple);
    else if (BXInfoHelperCombo::DevicePlatform() == "Android")
        DisconnectAfterDelay();
}
