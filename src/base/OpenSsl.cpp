#include "base/OpenSsl.h"

#include "base/Errors.h"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/evp.h>

namespace base {

/// Must run before the first use. Otherwise the library cleans up at exit, while other threads may still be using it.
[[maybe_unused]] static const int isInitialized = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

void RequireOpenSsl(bool succeeded) {
    if (succeeded) return;
    const char* reason = ERR_reason_error_string(ERR_peek_last_error());
    ERR_clear_error();
    throw reason ? CryptographicException(reason) : CryptographicException();
}

Bytes Sha256(ByteView data) {
    Bytes digest(32);
    RequireOpenSsl(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_sha256(), nullptr) == 1);
    return digest;
}

Bytes DeriveKey(std::string_view password, ByteView salt, int32_t iterations, size_t size) {
    Bytes key(size);
    RequireOpenSsl(PKCS5_PBKDF2_HMAC_SHA1(password.data(), static_cast<int>(password.size()), salt.data(),
                                          static_cast<int>(salt.size()), iterations, static_cast<int>(size),
                                          key.data()));
    return key;
}

}
