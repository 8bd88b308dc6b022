/*
 * Turns failed or lost server connections into results and message boards. ConnectAsyncEx returns
 * a failure as data; a caller can pass its status code to HandleConnectStatusCode, which maps the
 * code to a NetworkConnectionResult and then to a board. Which board appears can also depend on
 * ApiGateway, which tells whether the server is a friend's or local. Except on the old-version
 * board, the button gets RestartGame as its action.
 */
#include "client/connection/MultiplayerHelper.h"

#include "app/launch/ZRApplication.h"
#include "client/connection/ApiGateway.h"
#include "engine/web/Links.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TargetController.h"
#include "game/characters/Character.h"
#include "logging/AotLog.h"
#include "net/masterserver/WsNetworkExtensions.h"
#include "ui/boards/UIMessageBoard.h"

using namespace BX::Network;
using BX::MasterServer::Client::WsNetworkExtensions;
using Duskel::Async::Task;

// Both parameters are passed by value, so the coroutine's frame keeps them alive across co_await.
// Only the two exception types below become results; others leave through the task, so callers
// such as ServerLink::OpenAsync still need a catch.
Task<NetworkConnectAsyncResult> MultiplayerHelper::ConnectAsyncEx(base::Ref<ClientNetworkConnection> connection,
                                                                  std::string serverName) {
    try {
        co_await connection->ConnectAsync();
        co_return NetworkConnectAsyncResult();
    } catch (const WebSockets::WsNetworkConnectException& error) {
        WsNetworkExtensions::LogErrorMessage(error, serverName);
        const auto& response = error.Response;
        // A response means that the server answered and refused, so its code is passed on. Without
        // one the code stays empty, and HandleConnectStatusCode returns false for it.
        co_return NetworkConnectAsyncResult{std::current_exception(),
                                            response ? std::optional(response->Code) : std::nullopt};
    } catch (const NetworkConnectException& error) {
        AotLog::Error("{Message}", error.Message());
        co_return NetworkConnectAsyncResult{std::current_exception(), {}};
    }
}

base::Ptr<Character> MultiplayerHelper::GetCharacter(uint32_t id) {
    return Battle().TargetController->TryGetUidTarget<Character>(id);
}

MultiplayerHelper::NetworkConnectionResult MultiplayerHelper::GetGameFoundResultUsingStatusCode(int64_t code) {
    // A 403 counts as an expired link only on a friend's server. Elsewhere it goes through
    // ServerStatus::FromCode like the other codes.
    constexpr int64_t Forbidden = 403;
    return code == Forbidden && ApiGateway::IsFriendServer() ? NetworkConnectionResult::LinkExpired
                                                             : ServerStatus::FromCode(code).Connection;
}

// ---- Messages. A friend's servers and those on this machine may be reachable without the internet, so messages about
// them don't mention it.

void MultiplayerHelper::RestartGame() { ZRApplication::BeginRestart(); }

void MultiplayerHelper::ShowRestartBoard(UIMessageBoardType type, MessageBoardArgs args) {
    UIMessageBoard::Instance().ShowMessage(type,
                                           {.FirstButtonCallback = Method<&RestartGame>(), .Args = std::move(args)});
}

void MultiplayerHelper::ShowFailedConnectBoard(std::string details) {
    if (ApiGateway::IsFriendServer()) {
        const Uri server = ApiGateway::FriendServerUri();
        // The board gets the server's host and port here, and the details are dropped.
        return ShowRestartBoard(UIMessageBoardType::FriendNotReached,
                                {server.Host + ":" + std::to_string(server.Port)});
    }
    UIMessageBoard::Instance().ShowFailedConnectMessage(Method<&RestartGame>(), std::move(details),
                                                        /*needsNetwork*/ !ApiGateway::IsLocal());
}

void MultiplayerHelper::ShowDisconnectBoard(std::string details) {
    if (ApiGateway::IsFriendServer()) return ShowRestartBoard(UIMessageBoardType::Disconnected, {details});
    UIMessageBoard::Instance().ShowDisconnectMessage(Method<&RestartGame>(), std::move(details),
                                                     /*needsNetwork*/ !ApiGateway::IsLocal());
}

bool MultiplayerHelper::HandleConnectStatusCode(std::optional<int64_t> code) {
    // For example, 403 from a friend's server becomes LinkExpired, which
    // HandleNetworkConnectionResult finds in its table and shows as the LinkExpired board; the
    // return value is then true.
    if (code) HandleNetworkConnectionResult(GetGameFoundResultUsingStatusCode(*code));
    return code.has_value();
}

void MultiplayerHelper::HandleNetworkConnectionResult(NetworkConnectionResult result) {
    using Result = NetworkConnectionResult;
    // Results with a fixed board whose button restarts the game. A result that is neither here nor
    // an update case falls through to the connection messages at the end, so a new result needs an
    // entry if those would mislead the player.
    static constexpr std::pair<Result, UIMessageBoardType> Boards[] = {
        {Result::HostsNotFound, UIMessageBoardType::MainHostNotFound},
        {Result::HostsBusy, UIMessageBoardType::MainHostBusy},
        {Result::PingedHostsEmpty, UIMessageBoardType::PingedMainHostEmpty},
        {Result::PingedHostsNotFound, UIMessageBoardType::PingedMainHostsNotFound},
        {Result::Unauthorized, UIMessageBoardType::Unauthorized},
        {Result::InternalServerError, UIMessageBoardType::InternalServerError},
        {Result::Maintenance, UIMessageBoardType::ServerMaintenance},
        {Result::LinkExpired, UIMessageBoardType::LinkExpired},
    };
    if (result == Result::NeedUpdate || result == Result::WaitForServerUpdate) return HandleUpdateRequirement(result);
    const auto* const found = std::ranges::find(Boards, result, &std::pair<Result, UIMessageBoardType>::first);
    if (found != std::end(Boards)) return ShowRestartBoard(found->second);
    // ShowFailedConnectBoard checks IsFriendServer again, to choose between the friend's address
    // and the general message with needsNetwork set to false.
    if (ApiGateway::IsFriendServer() || ApiGateway::IsLocal()) return ShowFailedConnectBoard({});
    ShowRestartBoard(UIMessageBoardType::NoInternetConnection);
}

// Any result other than NeedUpdate shows the waiting board, so callers should pass only the two
// update results.
void MultiplayerHelper::HandleUpdateRequirement(NetworkConnectionResult result) {
    if (result != NetworkConnectionResult::NeedUpdate) return ShowRestartBoard(UIMessageBoardType::WaitForServerUpdate);
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::OldVersion,
                                           [] { engine::OpenLink(ApiGateway::Url("support/download")); });
}
