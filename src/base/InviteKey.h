#pragma once

#include "base/Bytes.h"

#include <optional>
#include <string>

namespace base {

/// The key in the link to a friend's servers. It is the first part of every path there, as in
/// "https://192.168.1.20:8470/~KEY/metagame/clans", so each connection knows it by its address:
///
/// - Clients accept only the server that owns the public key named there, whatever an authority says about the host.
/// - The server answers only requests that show the whole key.
struct InviteKey {
    static constexpr size_t ServerSize = 32, SecretSize = 16;
    Bytes Server; ///< SHA-256 of the server's public key
    Bytes Secret;

    /// The key in an address or in its path, or nullopt.
    static std::optional<InviteKey> FindIn(std::string_view url);
    /// "/~KEY"
    std::string ToPath() const;
    /// Replaces all keys in a text that others may read, such as a log.
    static std::string Hide(std::string text);
};

}
