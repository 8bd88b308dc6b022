#pragma once

#include "base/InviteKey.h"
#include "base/Object.h"

#include <filesystem>

// Of OpenSSL.
struct ssl_ctx_st;
struct x509_st;

namespace BX::Network::WebSockets {

/// The private key of servers that friends reach from other machines, with a certificate that no authority has signed.
class ServerKey : public base::Object {
public:
    /// Creates the file if there is none. Throws if it can't be read or written. `invitation` is the secret that
    /// friends know; empty for a new one.
    explicit ServerKey(const std::filesystem::path& file, base::Bytes invitation = {});

    /// For the link to the server.
    const base::InviteKey& Invite() const noexcept { return m_invite; }
    /// Of connections that the server accepts.
    ssl_ctx_st* Context() const noexcept { return m_context.get(); }

    /// What InviteKey::Server has of the key in a certificate.
    static base::Bytes HashOf(const x509_st* certificate);

private:
    const std::unique_ptr<ssl_ctx_st, void (*)(ssl_ctx_st*)> m_context;
    base::InviteKey m_invite;
};

}
