#pragma once

#include "async/Task.h"
#include "client/battle/session/PlayerBattleInfoController.h"
#include "core/events/Event.h"
#include "net/core/CmdDesc.h"

namespace ZR_Core {
struct ClientBattleInfo;
}

/// The connection to the host of a battle. It registers itself as SingletonManual<IBattleHostConnection>.
struct IBattleHostConnection : IBattleHostLink {
    ActionNative<> EventDisconnected;
    float BattleHostDeltaTime = 0; ///< seconds that his clock is ahead of the time since this program's start

    /// Connects, and plays as soon as the host lets the player in. The profile remembers where, for who comes back,
    /// unless it is where that comes from.
    virtual void StartBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo) = 0;
    /// The player goes back to his village.
    virtual void StopBattle() = 0;
    /// Drops what nobody waits for any more.
    virtual void Send(base::Ref<BX::Network::CmdDesc> message, BX::Network::DeliveryMethod deliveryMethod) = 0;

    // End the connection with the game, or after a long pause: without a word, or as if the host had gone.
    virtual Duskel::Async::Task<> StopBattleHostConnection() = 0;
    virtual void DisconnectFromBattleHost() = 0;
};
