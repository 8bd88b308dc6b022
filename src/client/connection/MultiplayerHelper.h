#pragma once

#include "client/connection/ServerStatus.h"
#include "engine/device/Device.h"
#include "game/battle/queue/ConnectionStatistics.h"
#include "net/connections/ClientNetworkConnection.h"
#include "ui/boards/MessageBoardArgs.h"
#include "ui/boards/UIMessageBoardType.h"

class Character;

/// The result of an attempt to connect.
struct NetworkConnectAsyncResult {
    std::exception_ptr Exception;      ///< null if it succeeded
    std::optional<int64_t> StatusCode; ///< of a server that refused the connection
};

/// Functions that the connections to all servers share.
struct MultiplayerHelper {
    using NetworkConnectionResult = MultiPlayerAsync::NetworkConnectionResult;

    /// Makes one attempt. If the server can't be reached or refuses the connection, this is part of the result and no
    /// exception is thrown.
    static Duskel::Async::Task<NetworkConnectAsyncResult>
    ConnectAsyncEx(base::Ref<BX::Network::ClientNetworkConnection> connection, std::string serverName);

    // These translate the HTTP status with which a server has refused the connection.
    static NetworkConnectionResult GetGameFoundResultUsingStatusCode(int64_t code);
    static CompleteProcessPopupType GetLobbyCompleteProcessPopupType(std::optional<int64_t> code) {
        return ServerStatus::FromCode(code.value_or(0)).Lobby;
    }

    // ---- Messages about problems with servers. Their button restarts the game, unless the player needs a new version

    static void ShowRestartBoard(UIMessageBoardType type, MessageBoardArgs args = {});
    static void ShowFailedConnectBoard(std::string details);
    static void ShowDisconnectBoard(std::string details);
    /// The action of the button.
    static void RestartGame();
    /// Shows why a server has refused the connection. Returns false if there is no code, and leaves the message to the
    /// caller.
    static bool HandleConnectStatusCode(std::optional<int64_t> code);
    static void HandleNetworkConnectionResult(NetworkConnectionResult result);
    /// Asks the player to install a new version, or to wait until the servers have been updated.
    static void HandleUpdateRequirement(NetworkConnectionResult result);

    /// A character in the current battle, or null.
    static base::Ptr<Character> GetCharacter(uint32_t id);
};

struct NetworkReachabilityExtensions {
    static ZR_Core::NetworkReachability ToCoreNetworkReachability(engine::NetworkKind network) {
        return ZR_Core::NetworkReachability(network);
    }
};
