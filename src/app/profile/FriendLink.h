#pragma once

#include <string>

/// The link to a friend's servers, such as "https://192.168.1.20:8470/~KEY" (see base::InviteKey). The player's profile
/// on those servers has a folder of its own, so that no server gets the player's credentials for another server.
struct FriendLink {
    /// Selects the profile for this link. An empty link selects the most recent one again, and "none" selects the
    /// player's own profile. Must be called before the profile is read. If the link is invalid, throws base::Exception
    /// with a message for the player.
    static void Choose(const std::string& link);
    /// Returns the link of the current profile. Empty for the player's own.
    static std::string Current();
};
