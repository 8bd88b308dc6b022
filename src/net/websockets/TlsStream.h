#pragma once

#include "base/Errors.h"
#include "net/websockets/ServerKey.h"
#include "net/websockets/TcpStream.h"

struct ssl_st; // an OpenSSL type

namespace BX::Network::WebSockets {

/// The server doesn't have the key that the link contains.
BASE_EXCEPTION(WrongServerException, base::IOException,
               "The server at this address isn't the one that the link was created for.")

/// TLS 1.2 or later over TCP: to a server with a valid certificate for its host, to the server of an invitation link,
/// or from a client.
class TlsStream : public ByteStream {
public:
    /// Fails with an IOException that describes the problem with the server. With a `key`, only the server that has it
    /// is accepted, whatever its certificate says.
    static Duskel::Async::Task<base::Ref<TlsStream>> ConnectAsync(base::Ref<TcpStream> connection, std::string host,
                                                                  std::vector<std::string> clientCertificates,
                                                                  std::optional<base::InviteKey> key = {});
    /// For the server side. The handshake takes place during the first reads.
    TlsStream(base::Ref<TcpStream> client, const ServerKey& key);

    std::optional<size_t> TryRead(std::span<uint8_t> buffer) override;
    std::optional<size_t> TryWrite(base::ByteView bytes) override;
    Duskel::Async::Task<> WhenReadable() override { return m_connection->WhenReadable(); }
    Duskel::Async::Task<> WhenWritable() override { return m_connection->WhenWritable(); }
    void Abort() noexcept override { m_connection->Abort(); }

private:
    TlsStream(base::Ref<TcpStream> connection, const std::string& host,
              const std::vector<std::string>& clientCertificates);
    Duskel::Async::Task<> HandshakeAsync();
    void RequireKey(const base::InviteKey& key) const;
    std::optional<size_t> ToByteCount(int result);

    const base::Ref<TcpStream> m_connection;
    const std::unique_ptr<ssl_st, void (*)(ssl_st*)> m_tls;
};

}
