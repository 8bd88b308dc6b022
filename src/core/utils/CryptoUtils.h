#pragma once

#include "base/Bytes.h"

#include <string>

namespace BX::Core {

/// The cryptographic functions that the protocols require. RSA keys are XML strings: <RSAKeyValue> with the components
/// in Base64.
struct ICrypter {
    virtual ~ICrypter() = default;
    /// A keyed digest (HMAC), which only holders of the key can create.
    virtual base::Bytes GetHashMD5(base::ByteView data, std::string_view key) const = 0;
    virtual base::Bytes GetMD5(base::ByteView data) const = 0;
    /// Encrypts data of any length for the holder of the private key.
    virtual base::Bytes EncryptCombine(base::ByteView data, std::string_view xmlRSAPublicKey) const = 0;
    virtual base::Bytes DecryptCombine(base::ByteView data, std::string_view xmlRSAPrivateKey) const = 0;
    virtual base::Bytes SignData(base::ByteView data, std::string_view xmlPrivateKey) const = 0;
    virtual bool VerifySign(base::ByteView data, base::ByteView signature, std::string_view xmlPublicKey) const = 0;
};

/// Forwards all calls to the installed implementation. If there is none, they throw "Set Crypter property first".
class CryptoUtils {
public:
    /// Set at start-up, before other threads use it. The object must live until the program ends.
    static inline const ICrypter* Crypter = nullptr;

    static base::Bytes GetHashMD5(base::ByteView data, std::string_view key);
    static base::Bytes GetMD5(base::ByteView data);
    static base::Bytes EncryptCombine(base::ByteView data, std::string_view xmlRSAPublicKey);
    static base::Bytes DecryptCombine(base::ByteView data, std::string_view xmlRSAPrivateKey);
    static base::Bytes SignData(base::ByteView data, std::string_view xmlPrivateKey);
    static bool VerifySign(base::ByteView data, base::ByteView signature, std::string_view xmlPublicKey);

    /// Returns the MD5 digest of a string as 32 lowercase hexadecimal digits.
    static std::string GetMD5Hash(std::string_view input);
};

}
