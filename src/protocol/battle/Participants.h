#pragma once

#include "game/battle/session/SessionInfo.h"
#include "net/connections/NetworkConnection.h"

namespace ZR_MultiplayerCore {

/// Knows for the host of a battle who takes part over which connection.
struct SessionInfoPlayerFunctions {
    using Player = ZR_Core::SessionInfoPlayer;

    static void SetSessionInfoPlayer(BX::Network::NetworkConnection& connection, base::Ref<Player> player) {
        connection.Data.Set(std::move(player));
    }
    /// None before he takes part.
    static base::Ref<Player> MaybeSessionInfoPlayer(const BX::Network::NetworkConnection& connection) {
        return connection.Data.Find<Player>();
    }
    /// Throws InvalidOperationException when there is none.
    static base::Ref<Player> SessionInfoPlayer(const BX::Network::NetworkConnection& connection) {
        if (auto player = MaybeSessionInfoPlayer(connection)) return player;
        throw base::InvalidOperationException(
            base::Format("SessionInfoPlayer is not found in connection {0}.", connection.Id));
    }
};

}
