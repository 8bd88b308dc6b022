#include "client/connection/MultiplayerHelper.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TargetController.h"
#include "game/characters/Character.h"
#include "logging/AotLog.h"
#include "net/masterserver/WsNetworkExtensions.h"

using namespace BX::Network;
using BX::MasterServer::Client::WsNetworkExtensions;
using Duskel::Async::Task;

Task<NetworkConnectAsyncResult> MultiplayerHelper::ConnectAsyncEx(base::Ref<ClientNetworkConnection> connection,
                                                                  std::string serverName) {
    try {
        co_await connection->ConnectAsync();
        co_return NetworkConnectAsyncResult();
    } catch (const WebSockets::WsNetworkConnectException& error) {
        WsNetworkExtensions::LogErrorMessage(error, serverName);
        const auto& response = error.Response;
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
