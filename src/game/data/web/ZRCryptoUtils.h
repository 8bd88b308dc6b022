#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"

#include <optional>
#include <string>
#include <utility>

namespace ZR_Core {

/// The type of data that is encrypted, signed or hashed. It determines the operation and the key. `Number` means
/// that the data is neither encrypted, signed nor hashed.
ENUM(DataType, int32_t, ServerAnswer, EditorToServer, Balance, DeviceInfo = 4, Password, InviteFriends,
     ComicsSizeInfo = 8, Number)

/// The keys of a deployment, shared with its servers. RSA keys are in XML format.
struct CryptoKeys {
    std::string PasswordPublicKey;
    std::string EditorPublicKey; // a key of the servers, in spite of its name; also verifies their responses
    std::string BalancePublicKey;
    // Secret keys for the digests.
    std::string BalanceIntegrity;
    std::string DeviceInfoIntegrity;
    std::string InviteFriendsIntegrity;
    // Only available to servers and design tools.
    std::string PasswordPrivateKey;
    std::string ServerAnswerPrivateKey;
    std::string EditorPrivateKey;
};

/// Cryptography by type of data. If a type doesn't allow an operation or has no key for it, logs an assertion and
/// returns nullopt or false.
class ZRCryptoUtils {
public:
    /// Sets up the cryptography and the keys. The program calls it at start-up.
    static void Init(CryptoKeys keys);
    /// Replace a single key. Thread-safe; can be called at any time.
    static void SetBalancePublicKey(std::string xmlPublicKey);
    static void SetPasswordPrivateKey(std::string xmlPrivateKey);

    static std::optional<base::Bytes> Encrypt(base::ByteView data, DataType type);
    static std::optional<base::Bytes> Decrypt(base::ByteView data, DataType type);
    /// A keyed digest, which can only be created with the secret key.
    static std::optional<base::Bytes> GetHash(base::ByteView data, DataType type);
    /// `xmlPrivateKey` is only used for the balance, which is signed manually.
    static std::optional<base::Bytes> SignData(base::ByteView data, DataType type, std::string_view xmlPrivateKey = {});
    static bool VerifySign(base::ByteView data, base::ByteView signature, DataType type);

    struct PasswordHash {
        std::string Hash;
        std::string Salt;
    };
    /// Returns the hash and a new random salt, both in Base64.
    static PasswordHash GetPasswordHash(std::string_view password, int32_t iterations);
    static bool VerifyPassword(std::string_view password, int32_t iterations, const PasswordHash& hash);
};

}
