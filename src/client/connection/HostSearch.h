#pragma once

#include "core/events/Event.h"
#include "protocol/core/AsyncController.h"
#include "protocol/login/Authorization.h"

namespace MultiPlayerAsync {

/// How a login ends.
ENUM(NetworkConnectionResult, int32_t, None, HostsNotFound, HostsBusy, PingedHostsEmpty, PingedHostsNotFound,
     NeedUpdate,          // of the client
     WaitForServerUpdate, // the servers are being changed
     ConnectFailed,
     InBattle, // the player goes back into one that still runs
     Success,  // the village's host is known
     Unauthorized, InternalServerError, Maintenance,
     LinkExpired) // the one to a friend's servers

/// One login: from the master server to the host of the player's village, as the connections know it. It is complete
/// when GameFound says how it ended.
class HostSearch : public ZR_MultiplayerCore::AsyncController {
public:
    NetworkConnectionResult GameFound{};
    // In seconds.
    float WaitTime = 5; ///< for a host
    float PingTime = 3;

    /// With what went wrong, and the details.
    ActionNative<NetworkConnectionResult, const std::string&> EventErrorStartingMasterServerClient;
    ActionNative<> EventMasterServerClientConnectionLost;
    ActionNative<const ZR_MultiplayerCore::AuthorizeResult&> EventAuthorizationSuccess;
    // Tell of a newer balance that is being loaded.
    ActionNative<> EventUpdateDownloadStarted;
    ActionNative<float> EventUpdateDownloadProgressChanged; ///< the share that has come
    ActionNative<const std::string&> EventUpdateDownloaded; ///< the error, or nothing
};

}
