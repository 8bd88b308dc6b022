#pragma once

#include "base/InviteKey.h"
#include "base/Object.h"

#include <filesystem>

// OpenSSL types.
struct ssl_ctx_st;
struct x509_st;

namespace BX::Network::WebSockets {

/// The private key for connections of friends on other machines, with a self-signed certificate.
class ServerKey : public base::Object {
public:
    /// Creates the file if it doesn't exist. Throws if it can't be read or written. `secret` becomes the secret in
    /// Invite(); if empty, a new one is generated.
    explicit ServerKey(const std::filesystem::path& file, base::Bytes secret = {});

    /// The key in the link that friends get.
    const base::InviteKey& Invite() const noexcept { return m_invite; }
    /// For the connections that the server accepts.
    ssl_ctx_st* Context() const noexcept { return m_context.get(); }

    /// Returns the hash of the key in a certificate, as stored in InviteKey::Server.
    static base::Bytes HashOf(const x509_st* certificate);

private:
    const std::unique_ptr<ssl_ctx_st, void (*)(ssl_ctx_st*)> m_context;
    base::InviteKey m_invite;
};

}
