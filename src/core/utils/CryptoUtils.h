#pragma once

#include "base/Bytes.h"

#include <string>

namespace BX::Core {

/// The cryptography that peers and servers expect. RSA keys are XML texts: <RSAKeyValue> with the components in Base64.
struct ICrypter {
    virtual ~ICrypter() = default;
    /// A digest that only holders of the key can make.
    virtual base::Bytes GetHashMD5(base::ByteView data, std::string_view key) const = 0;
    virtual base::Bytes GetMD5(base::ByteView data) const = 0;
    /// Data of any length for the holder of the private key.
    virtual base::Bytes EncryptCombine(base::ByteView data, std::string_view xmlRSAPublicKey) const = 0;
    virtual base::Bytes DecryptCombine(base::ByteView data, std::string_view xmlRSAPrivateKey) const = 0;
    virtual base::Bytes SignData(base::ByteView data, std::string_view xmlPrivateKey) const = 0;
    virtual bool VerifySign(base::ByteView data, base::ByteView signature, std::string_view xmlPublicKey) const = 0;
};

/// Passes every call on to the installed crypter. Without one, each throws "Set Crypter property first".
class CryptoUtils {
public:
    /// Installed at start, before other threads use it; it must live until the program ends.
    static inline const ICrypter* Crypter = nullptr;

    static base::Bytes GetHashMD5(base::ByteView data, std::string_view key);
    static base::Bytes GetMD5(base::ByteView data);
    static base::Bytes EncryptCombine(base::ByteView data, std::string_view xmlRSAPublicKey);
    static base::Bytes DecryptCombine(base::ByteView data, std::string_view xmlRSAPrivateKey);
    static base::Bytes SignData(base::ByteView data, std::string_view xmlPrivateKey);
    static bool VerifySign(base::ByteView data, base::ByteView signature, std::string_view xmlPublicKey);

    /// The MD5 digest of a text as 32 lowercase hexadecimal digits.
    static std::string GetMD5Hash(std::string_view input);
};

}
