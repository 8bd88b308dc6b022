#pragma once

#include "game/battle/session/SessionInfo.h"
#include "net/connections/NetworkConnection.h"

namespace ZR_MultiplayerCore {

/// Finds the player of a connection, on the host of a battle.
struct SessionInfoPlayerFunctions {
    using Player = ZR_Core::SessionInfoPlayer;

    static void SetSessionInfoPlayer(BX::Network::NetworkConnection& connection, base::Ref<Player> player) {
        connection.Data.Set(std::move(player));
    }
    /// Null if the client hasn't joined the battle yet.
    static base::Ref<Player> MaybeSessionInfoPlayer(const BX::Network::NetworkConnection& connection) {
        return connection.Data.Find<Player>();
    }
    /// Throws InvalidOperationException if there is none.
    static base::Ref<Player> SessionInfoPlayer(const BX::Network::NetworkConnection& connection) {
        if (auto player = MaybeSessionInfoPlayer(connection)) return player;
        throw base::InvalidOperationException(
            base::Format("SessionInfoPlayer is not found in connection {0}.", connection.Id));
    }
};

}
