/*
 * Chooses the operation and the key for each type of data and leaves the cryptography itself to
 * CryptoUtils. The keys are shared state behind a mutex: Init must fill them before use, and two
 * of them can be replaced later while other threads read. A type that doesn't fit an operation, or
 * a missing private key, is logged and gives nullopt or false. Password hashes are separate from
 * this and use no stored key.
 */
#include "game/data/web/ZRCryptoUtils.h"

#include "base/Base64.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/DefaultCrypter.h"

#include <shared_mutex>

#include <openssl/crypto.h>

namespace ZR_Core {

using base::Bytes;
using base::ByteView;
using BX::Core::CryptoUtils;

namespace {
// Stored password hashes depend on both sizes: VerifyPassword rejects any other length. In Base64
// they take 44 and 32 characters.
constexpr size_t SaltSize = 32, HashSize = 24;
std::shared_mutex s_keysMutex;
CryptoKeys s_keys;

// Returns a copy made under the lock, so the slow cryptography runs without it and isn't affected
// if the key is replaced meanwhile.
std::string ReadKey(std::string CryptoKeys::*key) {
    std::shared_lock guard(s_keysMutex);
    return s_keys.*key;
}
void ReplaceKey(std::string CryptoKeys::*key, std::string value) {
    std::lock_guard guard(s_keysMutex);
    s_keys.*key = std::move(value);
}

// The nullopt lets callers log and fail in one return statement.
std::nullopt_t FailAssertion(const std::string& message) {
    BX::Core::Assert::Throw(message);
    return std::nullopt;
}
std::nullopt_t FailUnknownType(DataType type) { return FailAssertion("Unknown data type " + base::EnumText(type)); }

Bytes DeriveHash(std::string_view password, ByteView salt, int32_t iterations) {
    return base::DeriveKey(password, salt, iterations, HashSize);
}
}

void ZRCryptoUtils::Init(CryptoKeys keys) {
    BX::Core::DefaultCrypter::Install();
    std::lock_guard guard(s_keysMutex);
    s_keys = std::move(keys);
}
void ZRCryptoUtils::SetBalancePublicKey(std::string xmlPublicKey) {
    ReplaceKey(&CryptoKeys::BalancePublicKey, std::move(xmlPublicKey));
}
void ZRCryptoUtils::SetPasswordPrivateKey(std::string xmlPrivateKey) {
    ReplaceKey(&CryptoKeys::PasswordPrivateKey, std::move(xmlPrivateKey));
}

std::optional<Bytes> ZRCryptoUtils::Encrypt(ByteView data, DataType type) {
    switch (type) {
    case DataType::Password: return CryptoUtils::EncryptCombine(data, ReadKey(&CryptoKeys::PasswordPublicKey));
    case DataType::EditorToServer: return CryptoUtils::EncryptCombine(data, ReadKey(&CryptoKeys::EditorPublicKey));
    default: return FailUnknownType(type);
    }
}

std::optional<Bytes> ZRCryptoUtils::Decrypt(ByteView data, DataType type) {
    // Checked first because the choice of key below takes every type other than Password for
    // ServerAnswer.
    if (type != DataType::Password && type != DataType::ServerAnswer) return FailUnknownType(type);
    const std::string key =
        ReadKey(type == DataType::Password ? &CryptoKeys::PasswordPrivateKey : &CryptoKeys::ServerAnswerPrivateKey);
    if (key.empty())
        return FailAssertion("Decrypting of " + base::EnumText(type) +
                             "-data allowed only on Server with manual input of RSA-key in security reasons!");
    return CryptoUtils::DecryptCombine(data, key);
}

std::optional<Bytes> ZRCryptoUtils::GetHash(ByteView data, DataType type) {
    switch (type) {
    case DataType::Balance: return CryptoUtils::GetHashMD5(data, ReadKey(&CryptoKeys::BalanceIntegrity));
    case DataType::DeviceInfo: return CryptoUtils::GetHashMD5(data, ReadKey(&CryptoKeys::DeviceInfoIntegrity));
    case DataType::InviteFriends: return CryptoUtils::GetHashMD5(data, ReadKey(&CryptoKeys::InviteFriendsIntegrity));
    default: return FailUnknownType(type);
    }
}

std::optional<Bytes> ZRCryptoUtils::SignData(ByteView data, DataType type, std::string_view xmlPrivateKey) {
    if (type != DataType::Balance && type != DataType::EditorToServer) return FailUnknownType(type);
    // Only the balance uses the caller's key; for EditorToServer the argument is ignored.
    const std::string key =
        type == DataType::Balance ? std::string(xmlPrivateKey) : ReadKey(&CryptoKeys::EditorPrivateKey);
    if (key.empty())
        return FailAssertion("Signing of " + base::EnumText(type) +
                             "-data allowed only from Editor with manual input of RSA-key in security reasons!");
    return CryptoUtils::SignData(data, key);
}

bool ZRCryptoUtils::VerifySign(ByteView data, ByteView signature, DataType type) {
    switch (type) {
    // In spite of its name, EditorPublicKey is the servers' public key.
    case DataType::ServerAnswer: return CryptoUtils::VerifySign(data, signature, ReadKey(&CryptoKeys::EditorPublicKey));
    case DataType::Balance: return CryptoUtils::VerifySign(data, signature, ReadKey(&CryptoKeys::BalancePublicKey));
    // EditorToServer data also ends here: this class can sign it but not verify it.
    default: FailUnknownType(type); return false;
    }
}

ZRCryptoUtils::PasswordHash ZRCryptoUtils::GetPasswordHash(std::string_view password, int32_t iterations) {
    // The salt is new on each call, so equal passwords get different hashes.
    Bytes salt(SaltSize);
    base::FillSecurely(salt);
    return {base::ToBase64(DeriveHash(password, salt, iterations)), base::ToBase64(salt)};
}

// `iterations` must be the number given to GetPasswordHash, since PasswordHash doesn't contain it;
// another number gives another hash and so false.
bool ZRCryptoUtils::VerifyPassword(std::string_view password, int32_t iterations, const PasswordHash& hash) {
    const Bytes salt = base::FromBase64(hash.Salt);
    if (salt.size() != SaltSize) return false;
    const Bytes expected = base::FromBase64(hash.Hash), derived = DeriveHash(password, salt, iterations);
    // The sizes are compared first because CRYPTO_memcmp reads the same number of bytes from both.
    // Its duration doesn't depend on where they differ.
    return expected.size() == derived.size() && CRYPTO_memcmp(expected.data(), derived.data(), derived.size()) == 0;
}

}
