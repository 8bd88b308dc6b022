/*
 * Implements the ICrypter functions with OpenSSL and RSAKey. EncryptCombine encrypts the data with
 * a new Triple DES key, and uses RSA only for that key and its vector, so the length of the data
 * isn't bound by the RSA key. DecryptCombine reads the parts back in the same order.
 * RijndaelCipher is independent of this and uses AES-256 with a key and vector derived from a
 * password. Both ciphers end in RunCipher.
 */
#include "core/utils/DefaultCrypter.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Hex.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/RSAKey.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

using base::Bytes;
using base::ByteView;
using base::RequireOpenSsl;

namespace BX::Core {

namespace {
constexpr size_t KeySize = 24, VectorSize = 8, DigestSize = 16;

// The order matters: RunCipher passes the value to OpenSSL, where 0 means decrypt and 1 means
// encrypt.
enum class Direction { Decrypt, Encrypt };

Bytes RunCipher(const EVP_CIPHER* kind, Direction direction, ByteView data, ByteView key, ByteView vector) {
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 &EVP_CIPHER_CTX_free);
    // Padding makes encrypted data up to one block longer. With the 8-byte blocks of Triple DES,
    // 16 bytes become 24. The surplus is cut off at the end.
    Bytes result(data.size() + EVP_CIPHER_get_block_size(kind));
    int size = 0, lastSize = 0;
    // The chain stops at the first step that fails. The final step writes behind the bytes of the
    // update, and when decrypting it fails if the padding is wrong.
    RequireOpenSsl(EVP_CipherInit_ex(cipher.get(), kind, nullptr, key.data(), vector.data(), int(direction)) &&
                   EVP_CipherUpdate(cipher.get(), result.data(), &size, data.data(), static_cast<int>(data.size())) &&
                   EVP_CipherFinal_ex(cipher.get(), result.data() + size, &lastSize));
    result.resize(size + lastSize);
    return result;
}

Bytes TripleDES(Direction direction, ByteView data, ByteView key, ByteView vector) {
    // OpenSSL gets only pointers and reads 24 and 8 bytes from them, so shorter views would be
    // read past their end.
    if (key.size() != KeySize || vector.size() != VectorSize)
        throw base::CryptographicException(
            "Triple DES needs a key of 24 bytes and an initialization vector of 8 bytes.");
    return RunCipher(EVP_des_ede3_cbc(), direction, data, key, vector);
}

constexpr size_t RijndaelKeySize = 32, RijndaelVectorSize = 16;

/// The salt is the start of the password, so that two programs with the same password get the same key.
Bytes DeriveRijndael(std::string_view password) {
    constexpr size_t SaltSize = 8;
    constexpr int32_t Iterations = 1000;
    // A shorter password leaves zeros at the end: 5 characters fill 5 bytes, and the other 3 stay
    // 0.
    uint8_t salt[SaltSize]{};
    std::copy_n(password.data(), std::min(password.size(), SaltSize), salt);
    // One derivation gives 48 bytes. Rijndael takes the first 32 as the key and the last 16 as the
    // vector.
    return base::DeriveKey(password, salt, Iterations, RijndaelKeySize + RijndaelVectorSize);
}
Bytes Rijndael(Direction direction, ByteView data, ByteView keyAndVector) {
    return RunCipher(EVP_aes_256_cbc(), direction, data, keyAndVector.first(RijndaelKeySize),
                     keyAndVector.subspan(RijndaelKeySize));
}

ByteView ReadBlock(base::BinaryReader& reader, int32_t size) {
    // The size comes from the data itself, so it is compared with what is left: if 10 bytes
    // remain, 10 passes, while 11 and -1 throw.
    if (size < 0 || static_cast<size_t>(size) > reader.Remaining()) {
        const std::string message = "Wrong size " + std::to_string(size);
        Assert::Throw(message); // only logs
        throw base::Exception(message);
    }
    return reader.ReadBytes(size);
}
}

// Derives the key once, so that the iterations aren't repeated for each message.
RijndaelCipher::RijndaelCipher(std::string_view password) : m_keyAndVector(DeriveRijndael(password)) {}
Bytes RijndaelCipher::Encrypt(ByteView data) const { return Rijndael(Direction::Encrypt, data, m_keyAndVector); }
Bytes RijndaelCipher::Decrypt(ByteView data) const { return Rijndael(Direction::Decrypt, data, m_keyAndVector); }

void DefaultCrypter::Install() {
    // Static, because CryptoUtils keeps only a raw pointer to it. Another call installs the same
    // object again.
    static const DefaultCrypter crypter;
    CryptoUtils::Crypter = &crypter;
}

Bytes DefaultCrypter::GetHashMD5(ByteView data, std::string_view key) const {
    // OpenSSL writes through a raw pointer, so the buffer must already have the 16 bytes of an MD5
    // digest.
    Bytes digest(DigestSize);
    RequireOpenSsl(
        HMAC(EVP_md5(), key.data(), static_cast<int>(key.size()), data.data(), data.size(), digest.data(), nullptr));
    return digest;
}

Bytes DefaultCrypter::GetMD5(ByteView data) const {
    Bytes digest(DigestSize);
    RequireOpenSsl(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_md5(), nullptr));
    return digest;
}

Bytes DefaultCrypter::EncryptCombine(ByteView data, std::string_view xmlRSAPublicKey) const {
    const RSAKey rsa = RSAKey::FromXmlString(xmlRSAPublicKey);
    uint8_t key[KeySize];
    constexpr uint8_t vector[VectorSize]{}; // can be 0, since each key is used only once
    base::FillSecurely(key);
    const Bytes parts[] = {rsa.Encrypt(key), rsa.Encrypt(vector), EncryptTripleDES(data, key, vector)};

    base::BinaryWriter writer;
    // All sizes come before the blocks, as DecryptCombine expects. For 10 bytes of data, the third
    // size is 16 because of the padding.
    for (const Bytes& part : parts) writer.WriteCount(part.size());
    for (const Bytes& part : parts) writer.WriteBytes(part);
    return base::ToBytes(writer.Written());
}

Bytes DefaultCrypter::DecryptCombine(ByteView data, std::string_view xmlRSAPrivateKey) const {
    base::BinaryReader reader(data);
    // Declarators are initialized from left to right, so the sizes are read in the order in which
    // they were written.
    const auto keySize = reader.Read<int32_t>(), vectorSize = reader.Read<int32_t>(), size = reader.Read<int32_t>();
    const ByteView key = ReadBlock(reader, keySize), vector = ReadBlock(reader, vectorSize);
    const ByteView encrypted = ReadBlock(reader, size);
    const RSAKey rsa = RSAKey::FromXmlString(xmlRSAPrivateKey);
    // The decrypted key and vector can have any length that the sender chose; TripleDES checks
    // both.
    return DecryptTripleDES(encrypted, rsa.Decrypt(key), rsa.Decrypt(vector));
}

Bytes DefaultCrypter::SignData(ByteView data, std::string_view xmlPrivateKey) const {
    return RSAKey::FromXmlString(xmlPrivateKey).Sign(data);
}

bool DefaultCrypter::VerifySign(ByteView data, ByteView signature, std::string_view xmlPublicKey) const {
    return RSAKey::FromXmlString(xmlPublicKey).Verify(data, signature);
}

Bytes DefaultCrypter::EncryptTripleDES(ByteView data, ByteView key, ByteView vector) const {
    return TripleDES(Direction::Encrypt, data, key, vector);
}

Bytes DefaultCrypter::DecryptTripleDES(ByteView data, ByteView key, ByteView vector) const {
    return TripleDES(Direction::Decrypt, data, key, vector);
}

// Returns the key as 48 hexadecimal digits and the vector as 16. EncryptTripleDES takes raw bytes,
// so callers must decode them first. The vector is random here, as nothing limits this key to one
// message.
DefaultCrypter::TripleDESKey DefaultCrypter::GenerateKeyTripleDES() const {
    uint8_t key[KeySize], vector[VectorSize];
    base::FillSecurely(key);
    base::FillSecurely(vector);
    return {base::ToHex(key), base::ToHex(vector)};
}

}
