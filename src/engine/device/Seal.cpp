#include "engine/device/Seal.h"

#include "base/Errors.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"

#include <openssl/evp.h>

namespace engine {

namespace {
// Encrypted data consists of a unique nonce, the ciphertext, and a tag that authenticates both.
constexpr size_t NonceSize = 12;
constexpr size_t TagSize = 16;

enum Direction { Decrypt, Encrypt };

/// When encrypting, creates the tag. When decrypting, returns false if the tag doesn't match the data.
bool Crypt(Direction direction, const SealKey& key, const uint8_t* nonce, base::ByteView from, uint8_t* to,
           uint8_t* tag) {
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 &EVP_CIPHER_CTX_free);
    int size = 0;
    base::RequireOpenSsl(
        EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce, int(direction)) &&
        EVP_CipherUpdate(cipher.get(), to, &size, from.data(), int(from.size())));
    if (direction == Decrypt)
        return EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_SET_TAG, TagSize, tag) &&
               EVP_CipherFinal_ex(cipher.get(), to, &size);
    base::RequireOpenSsl(EVP_CipherFinal_ex(cipher.get(), to, &size) &&
                         EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, TagSize, tag));
    return true;
}
}

base::Bytes Seal(base::ByteView data, const SealKey& key) {
    base::Bytes sealed(NonceSize + data.size() + TagSize);
    base::FillSecurely({sealed.data(), NonceSize});
    uint8_t* const content = sealed.data() + NonceSize;
    Crypt(Encrypt, key, sealed.data(), data, content, content + data.size());
    return sealed;
}

base::Bytes Unseal(base::ByteView sealed, const SealKey& key) {
    if (sealed.size() < NonceSize + TagSize) throw base::CryptographicException("The sealed data is truncated.");
    base::Bytes data(sealed.size() - NonceSize - TagSize);
    base::Bytes tag = base::ToBytes(sealed.last(TagSize));
    if (!Crypt(Decrypt, key, sealed.data(), sealed.subspan(NonceSize, data.size()), data.data(), tag.data()))
        throw base::CryptographicException("The sealed data was changed, or sealed with another key.");
    return data;
}

}
