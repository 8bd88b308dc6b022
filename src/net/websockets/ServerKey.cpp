#include "net/websockets/ServerKey.h"

#include "base/File.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace BX::Network::WebSockets {

/// Creates a key with a certificate that practically never expires: clients only check the key.
static void MakeKey(const std::filesystem::path& file) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), BIO_free);
    constexpr long Day = 86'400, Century = 36'525 * Day;
    base::RequireOpenSsl(key && certificate && text);
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -Day);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), Century);
    X509_NAME* const name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("Rimehold"), -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    base::RequireOpenSsl(X509_set_pubkey(certificate.get(), key.get()) &&
                         X509_sign(certificate.get(), key.get(), EVP_sha256()) &&
                         PEM_write_bio_X509(text.get(), certificate.get()) &&
                         PEM_write_bio_PrivateKey(text.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr));
    const uint8_t* content = nullptr;
    const long size = BIO_get_mem_data(text.get(), &content);
    base::WriteFile(file, {content, static_cast<size_t>(size)}, base::FilePermissions::OwnerOnly);
}

ServerKey::ServerKey(const std::filesystem::path& file, base::Bytes secret)
    : m_context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free) {
    if (!exists(file)) MakeKey(file);
    SSL_CTX* const context = m_context.get();
    base::RequireOpenSsl(context && SSL_CTX_set_min_proto_version(context, TLS1_3_VERSION) &&
                         SSL_CTX_use_certificate_file(context, file.c_str(), SSL_FILETYPE_PEM) &&
                         SSL_CTX_use_PrivateKey_file(context, file.c_str(), SSL_FILETYPE_PEM));
    SSL_CTX_set_options(context, SSL_OP_IGNORE_UNEXPECTED_EOF); // the protocol inside has its own way to end
    SSL_CTX_set_mode(context, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    m_invite.Server = HashOf(SSL_CTX_get0_certificate(context));
    m_invite.Secret = std::move(secret);
    if (!m_invite.Secret.empty()) return;
    m_invite.Secret.resize(base::InviteKey::SecretSize);
    base::FillSecurely(m_invite.Secret);
}

base::Bytes ServerKey::HashOf(const X509* certificate) {
    uint8_t* key = nullptr;
    const int size = i2d_X509_PUBKEY(X509_get_X509_PUBKEY(certificate), &key);
    base::RequireOpenSsl(size > 0);
    const std::unique_ptr<uint8_t, void (*)(uint8_t*)> owner(key, [](uint8_t* bytes) { OPENSSL_free(bytes); });
    return base::Sha256({key, static_cast<size_t>(size)});
}

}
