#include "net/websockets/TlsStream.h"

#include "base/Errors.h"
#include "base/OpenSsl.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

namespace {
using Context = std::shared_ptr<SSL_CTX>;

Context MakeContext() {
    const Context context(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    base::RequireOpenSsl(context && SSL_CTX_set_default_verify_paths(context.get()));
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    // Without renegotiation, reading never has to wait for writing, or the other way round. An unexpected end is no
    // error here, because WebSockets have their own closing message.
    SSL_CTX_set_options(context.get(), SSL_OP_NO_RENEGOTIATION | SSL_OP_IGNORE_UNEXPECTED_EOF);
    SSL_CTX_set_mode(context.get(), SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    return context;
}

/// Shared by all connections, since reading the system's certificates takes 20 ms or more, which would block the
/// others. Never destroyed, since the network thread may still open a connection while the process ends.
Context SharedContext() {
    static std::mutex mutex;
    static auto& certificateFile = *new std::string; // the SSL_CERT_FILE with which `context` was created
    static auto& context = *new Context;
    const char* configured = std::getenv("SSL_CERT_FILE");
    std::lock_guard guard(mutex);
    if (!context || certificateFile != (configured ? configured : "")) {
        certificateFile = configured ? configured : "";
        context = MakeContext();
    }
    return context;
}

void UseClientCertificate(SSL* tls, const std::string& certificate) {
    const auto read = [&](auto readPem) {
        const std::unique_ptr<BIO, decltype(&BIO_free)> text(
            BIO_new_mem_buf(certificate.data(), static_cast<int>(certificate.size())), BIO_free);
        return readPem(text.get(), nullptr, nullptr, nullptr);
    };
    const std::unique_ptr<X509, decltype(&X509_free)> clientCertificate(read(PEM_read_bio_X509), X509_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(read(PEM_read_bio_PrivateKey), EVP_PKEY_free);
    base::RequireOpenSsl(clientCertificate && key && SSL_use_certificate(tls, clientCertificate.get()) &&
                         SSL_use_PrivateKey(tls, key.get()));
}

SSL* Open(int socket, const std::string& host, const std::vector<std::string>& clientCertificates) {
    std::unique_ptr<SSL, decltype(&SSL_free)> tls(SSL_new(SharedContext().get()), SSL_free);
    base::RequireOpenSsl(tls && SSL_set_fd(tls.get(), socket));
    for (const std::string& certificate : clientCertificates) UseClientCertificate(tls.get(), certificate);
    if (!X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(tls.get()), host.c_str())) { // a name, not an IP address
        base::RequireOpenSsl(SSL_set1_host(tls.get(), host.c_str()));
        SSL_set_tlsext_host_name(tls.get(), host.c_str());
    }
    return tls.release();
}

std::string FaultOf(const SSL* tls) {
    if (const long fault = SSL_get_verify_result(tls); fault != X509_V_OK) return X509_verify_cert_error_string(fault);
    const char* reason = ERR_reason_error_string(ERR_peek_last_error());
    return reason ? reason : "the connection was closed";
}
}

TlsStream::TlsStream(base::Ref<TcpStream> connection, const std::string& host,
                     const std::vector<std::string>& clientCertificates)
    : m_connection(std::move(connection)), m_tls(Open(m_connection->Handle(), host, clientCertificates), SSL_free) {}

static SSL* Accept(int socket, const ServerKey& key) {
    std::unique_ptr<SSL, decltype(&SSL_free)> tls(SSL_new(key.Context()), SSL_free);
    base::RequireOpenSsl(tls && SSL_set_fd(tls.get(), socket));
    SSL_set_accept_state(tls.get());
    return tls.release();
}
TlsStream::TlsStream(base::Ref<TcpStream> client, const ServerKey& key)
    : m_connection(std::move(client)), m_tls(Accept(m_connection->Handle(), key), SSL_free) {}

Task<base::Ref<TlsStream>> TlsStream::ConnectAsync(base::Ref<TcpStream> connection, std::string host,
                                                   std::vector<std::string> clientCertificates,
                                                   std::optional<base::InviteKey> key) {
    const auto stream = base::Ref<TlsStream>::Adopt(new TlsStream(std::move(connection), host, clientCertificates));
    if (key) SSL_set_verify(stream->m_tls.get(), SSL_VERIFY_NONE, nullptr);
    co_await stream->HandshakeAsync();
    if (key) stream->RequireKey(*key);
    co_return stream;
}

/// Called after the handshake, before any data is sent.
void TlsStream::RequireKey(const base::InviteKey& key) const {
    const X509* const certificate = SSL_get0_peer_certificate(m_tls.get());
    if (!certificate || ServerKey::HashOf(certificate) != key.Server) throw WrongServerException();
}

Task<> TlsStream::HandshakeAsync() {
    for (;;) {
        ERR_clear_error();
        const int result = SSL_connect(m_tls.get());
        if (result == 1) co_return;
        switch (SSL_get_error(m_tls.get(), result)) {
        case SSL_ERROR_WANT_READ: co_await WhenReadable(); break;
        case SSL_ERROR_WANT_WRITE: co_await WhenWritable(); break;
        default: throw base::IOException("The secure connection failed: " + FaultOf(m_tls.get()) + ".");
        }
    }
}

std::optional<size_t> TlsStream::ToByteCount(int result) {
    if (result > 0) return result;
    switch (SSL_get_error(m_tls.get(), result)) {
    case SSL_ERROR_WANT_READ:
    case SSL_ERROR_WANT_WRITE: return std::nullopt;
    case SSL_ERROR_ZERO_RETURN: return 0;
    default: throw base::IOException("The secure connection failed: " + FaultOf(m_tls.get()) + ".");
    }
}

std::optional<size_t> TlsStream::TryRead(std::span<uint8_t> buffer) {
    ERR_clear_error();
    return ToByteCount(SSL_read(m_tls.get(), buffer.data(), static_cast<int>(buffer.size())));
}

std::optional<size_t> TlsStream::TryWrite(base::ByteView bytes) {
    ERR_clear_error();
    const auto written = ToByteCount(SSL_write(m_tls.get(), bytes.data(), static_cast<int>(bytes.size())));
    if (written == 0) throw base::IOException("The secure connection has ended."); // or callers would retry forever
    return written;
}

}
