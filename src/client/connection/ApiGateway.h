#pragma once

#include "net/core/Uri.h"

#include <string>
#include <string_view>

/// The address through which the player reaches all servers.
struct ApiGateway {
    /// True if the player uses the default server, and it is on this machine. The game's servers then use any free port
    /// (see LocalServers).
    static bool IsLocal();
    /// True if the player is a guest on a friend's servers.
    static bool IsFriendServer();
    /// The address of the friend's servers. The port is always set.
    static BX::Network::Uri FriendServerUri();
    /// If IsLocal, false until the servers have reported their port: before that, another program may be listening at
    /// Url. Otherwise always true.
    static bool IsAvailable();
    /// The address with the path appended. Throws InvalidOperationException if a server on another machine would be
    /// used without encryption, because others could then read the token of the player's account.
    static std::string Url(std::string_view path);
};
