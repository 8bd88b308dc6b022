#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"

#include <optional>
#include <string>
#include <utility>

namespace ZR_Core {

/// What is encrypted, signed or hashed. It decides the operation and the key.
ENUM(DataType, int32_t, ServerAnswer, EditorToServer, Balance, DeviceInfo = 4, Password, InviteFriends,
     ComicsSizeInfo = 8, Number)

/// The deployment's keys, which its servers share. RSA keys are XML texts.
struct CryptoKeys {
    std::string PasswordPublicKey;
    std::string EditorPublicKey; // also verifies the answers of servers
    std::string BalancePublicKey;
    // Key texts of the digests.
    std::string BalanceIntegrity;
    std::string DeviceInfoIntegrity;
    std::string InviteFriendsIntegrity;
    // Only servers and design tools have these.
    std::string PasswordPrivateKey;
    std::string ServerAnswerPrivateKey;
    std::string EditorPrivateKey;
};

/// Cryptography by kind of data. What a kind doesn't allow, or has no key for, is logged as a failed assertion and
/// gives nothing.
class ZRCryptoUtils {
public:
    /// Installs the crypter and the keys. The program calls it at start.
    static void Init(CryptoKeys keys);
    /// Replace one key. Any thread, at any time.
    static void SetBalancePublicKey(std::string xmlPublicKey);
    static void SetPasswordPrivateKey(std::string xmlPrivateKey);

    static std::optional<base::Bytes> Encrypt(base::ByteView data, DataType type);
    static std::optional<base::Bytes> Decrypt(base::ByteView data, DataType type);
    /// A digest that only holders of the key text can make.
    static std::optional<base::Bytes> GetHash(base::ByteView data, DataType type);
    /// The key is only read for the balance, which is signed by hand.
    static std::optional<base::Bytes> SignData(base::ByteView data, DataType type, std::string_view xmlPrivateKey = {});
    static bool VerifySign(base::ByteView data, base::ByteView signature, DataType type);

    struct PasswordHash {
        std::string Hash;
        std::string Salt;
    };
    /// Both in Base64, with a new salt each time.
    static PasswordHash GetPasswordHash(std::string_view password, int32_t iterations);
    static bool VerifyPassword(std::string_view password, int32_t iterations, const PasswordHash& hash);
};

}
