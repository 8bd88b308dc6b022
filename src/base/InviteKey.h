#pragma once

#include "base/Bytes.h"

#include <optional>
#include <string>

namespace base {

/// The key in the link to a friend's server. It is the first part of every path on that server, as in
/// "https://192.168.1.20:8470/~KEY/metagame/clans", so every connection gets it from the URL. Both sides check it:
///
/// - Clients only accept the server that owns the public key in the link, whatever a certificate authority says about
/// the host.
/// - The server only answers requests that contain the full key. Only the pages that e-mails link to need no key.
struct InviteKey {
    static constexpr size_t ServerSize = 32, SecretSize = 16;
    Bytes Server; ///< SHA-256 of the server's public key
    Bytes Secret;

    /// The key in a URL or its path, or nullopt.
    static std::optional<InviteKey> FindIn(std::string_view url);
    /// "/~KEY"
    std::string ToPath() const;
    /// Masks all keys in a text that others may read, such as a log.
    static std::string Mask(std::string text);
};

}
