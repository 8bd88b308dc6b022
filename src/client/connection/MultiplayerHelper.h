#pragma once

#include "client/connection/ServerStatus.h"
#include "engine/device/Device.h"
#include "game/battle/queue/ConnectionStatistics.h"
#include "net/connections/ClientNetworkConnection.h"
#include "ui/boards/MessageBoardArgs.h"
#include "ui/boards/UIMessageBoardType.h"

class Character;

/// What became of an attempt to connect.
struct NetworkConnectAsyncResult {
    std::exception_ptr Exception;      ///< none: it is connected
    std::optional<int64_t> StatusCode; ///< of a server that refused
};

/// What the ways to all servers share.
struct MultiplayerHelper {
    using NetworkConnectionResult = MultiPlayerAsync::NetworkConnectionResult;

    /// One attempt. A server that can't be reached or refuses is a result and no error.
    static Duskel::Async::Task<NetworkConnectAsyncResult>
    ConnectAsyncEx(base::Ref<BX::Network::ClientNetworkConnection> connection, std::string serverName);

    static NetworkConnectionResult GetGameFoundResultUsingStatusCode(int64_t code);
    static CompleteProcessPopupType GetLobbyCompleteProcessPopupType(std::optional<int64_t> code) {
        return ServerStatus::Of(code.value_or(0)).Lobby;
    }

    // ---- Boards whose button starts the game anew, which is the way out of all that goes wrong with servers

    static void ShowRestartBoard(UIMessageBoardType type, MessageBoardArgs args = {});
    static void ShowFailedConnectBoard(std::string details);
    static void ShowDisconnectBoard(std::string details);
    /// What the button does.
    static void RestartGame();
    /// False without a code: the caller knows more.
    static bool HandleConnectStatusCode(std::optional<int64_t> code);
    static void HandleNetworkConnectionResult(NetworkConnectionResult result);
    /// The player needs another version, or has to wait for one of the servers.
    static void HandleUpdateRequirement(NetworkConnectionResult result);

    /// A fighter of the present battle, or none.
    static base::Ptr<Character> GetCharacter(uint32_t id);
};

struct NetworkReachabilityExtensions {
    static ZR_Core::NetworkReachability ToCoreNetworkReachability(engine::NetworkKind network) {
        return ZR_Core::NetworkReachability(network);
    }
};
