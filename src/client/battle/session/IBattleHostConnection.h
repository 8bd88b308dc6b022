#pragma once

#include "async/Task.h"
#include "client/battle/session/PlayerBattleInfoController.h"
#include "core/events/Event.h"
#include "net/core/CmdDesc.h"

namespace ZR_Core {
struct ClientBattleInfo;
}

/// The connection to the host of a battle, registered as SingletonManual<IBattleHostConnection>.
struct IBattleHostConnection : IBattleHostLink {
    ActionNative<> EventDisconnected;
    float BattleHostDeltaTime = 0; ///< the host's clock minus the time since this program's start, in seconds

    /// Connects, and starts the battle when the host admits the player. With `updateBattleInfo`, the profile remembers
    /// the host, so that the player can return. Pass false if `battle` comes from the profile.
    virtual void StartBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo) = 0;
    /// Returns the player to the village.
    virtual void StopBattle() = 0;
    /// Sends the message, unless the battle is over.
    virtual void Send(base::Ref<BX::Network::CmdDesc> message, BX::Network::DeliveryMethod deliveryMethod) = 0;

    /// Closes the connection without notifying the player.
    virtual Duskel::Async::Task<> StopBattleHostConnection() = 0;
    /// Closes the connection as if the host had disconnected.
    virtual void DisconnectFromBattleHost() = 0;
};
