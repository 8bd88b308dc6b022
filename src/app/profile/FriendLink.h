#pragma once

#include <string>

/// The link to a friend's servers, "https://192.168.1.20:8470/~KEY" (see base::InviteKey). The profile that the player
/// has there lies in a folder of its own: no server may see what proves the player's account on another.
struct FriendLink {
    /// Goes over to the profile for this link, to that of the last link if there is none, or with "none" back to the
    /// player's own. To be called before anything is read from the profile. Throws base::Exception with a sentence for
    /// the player if the link can't be read.
    static void Choose(const std::string& link);
    /// The link that the current profile belongs to; empty for the player's own.
    static std::string Current();
};
