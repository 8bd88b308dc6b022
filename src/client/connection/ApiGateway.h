#pragma once

#include "net/core/Uri.h"

#include <string>
#include <string_view>

/// The one address of all servers that the player talks to, as his profile has it.
struct ApiGateway {
    /// The profile has nothing but the default server, and that is on this machine: there the servers of the game take
    /// whatever port is free, see LocalServers.
    static bool IsLocal();
    /// The player is a guest on a friend's servers.
    static bool IsFriends();
    /// Where the friend's servers are. The port is always given.
    static BX::Network::Uri FriendsPlace();
    /// False while those of this machine haven't told yet where they listen: somebody else may listen at Url.
    static bool IsOpen();
    /// With that path behind it. Throws InvalidOperationException for a server elsewhere that asks for no encryption:
    /// everybody on the way could read what proves the player's account.
    static std::string Url(std::string_view path);
};
