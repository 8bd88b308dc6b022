#pragma once

#include "core/events/Event.h"
#include "protocol/core/AsyncController.h"
#include "protocol/login/Authorization.h"

namespace MultiPlayerAsync {

/// The result of a login.
ENUM(NetworkConnectionResult, int32_t, None, HostsNotFound, HostsBusy, PingedHostsEmpty, PingedHostsNotFound,
     NeedUpdate,          // the client is too old
     WaitForServerUpdate, // a friend's servers are too old
     ConnectFailed,
     InBattle, // the player returns to a battle that is still running
     Success,  // the village host is known
     Unauthorized, InternalServerError, Maintenance,
     LinkExpired) // the link to a friend's servers

/// One login, from the master server to the host of the player's village. This is the part that MultiPlayerManager
/// uses; FindHostController implements it. When the login is complete, GameFound has the result.
class HostSearch : public ZR_MultiplayerCore::AsyncController {
public:
    NetworkConnectionResult GameFound{};
    // In seconds.
    float WaitTime = 5; ///< the time limit for finding a host
    float PingTime = 3; ///< has no effect

    /// With the kind of error and its details.
    ActionNative<NetworkConnectionResult, const std::string&> EventErrorStartingMasterServerClient;
    ActionNative<> EventMasterServerClientConnectionLost;
    ActionNative<const ZR_MultiplayerCore::AuthorizeResult&> EventAuthorizationSuccess;
    // Report the download of a newer balance.
    ActionNative<> EventUpdateDownloadStarted;
    ActionNative<float> EventUpdateDownloadProgressChanged; ///< the fraction that has been downloaded
    ActionNative<const std::string&> EventUpdateDownloaded; ///< the error, or an empty string
};

}
