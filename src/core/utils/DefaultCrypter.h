#pragma once

#include "core/utils/CryptoUtils.h"

namespace BX::Core {

/// AES-256 in CBC mode with PKCS #7 padding. The key is derived from the password once.
class RijndaelCipher {
public:
    explicit RijndaelCipher(std::string_view password);
    base::Bytes Encrypt(base::ByteView data) const;
    base::Bytes Decrypt(base::ByteView data) const;

private:
    const base::Bytes m_keyAndVector;
};

/// The algorithms that the servers use as well: HMAC-MD5, MD5, RSA with Triple DES, and RSA signatures with SHA-1.
class DefaultCrypter : public ICrypter {
public:
    /// Installs it in CryptoUtils. Must be called at program start, before CryptoUtils is used.
    static void Install();

    base::Bytes GetHashMD5(base::ByteView data, std::string_view key) const override;
    base::Bytes GetMD5(base::ByteView data) const override;
    /// Returns three int32 lengths, then the Triple DES key and the initialisation vector encrypted with RSA, then the
    /// data encrypted with Triple DES.
    base::Bytes EncryptCombine(base::ByteView data, std::string_view xmlRSAPublicKey) const override;
    base::Bytes DecryptCombine(base::ByteView data, std::string_view xmlRSAPrivateKey) const override;
    base::Bytes SignData(base::ByteView data, std::string_view xmlPrivateKey) const override;
    bool VerifySign(base::ByteView data, base::ByteView signature, std::string_view xmlPublicKey) const override;

    /// CBC mode with PKCS #7 padding. The key has 24 bytes, the initialisation vector 8.
    base::Bytes EncryptTripleDES(base::ByteView data, base::ByteView key, base::ByteView vector) const;
    base::Bytes DecryptTripleDES(base::ByteView data, base::ByteView key, base::ByteView vector) const;
    /// A generated key and initialisation vector, in hexadecimal digits.
    struct TripleDESKey {
        std::string Key;
        std::string Vector;
    };
    TripleDESKey GenerateKeyTripleDES() const;

    base::Bytes EncryptRijndael(base::ByteView data, std::string_view password) const {
        return RijndaelCipher(password).Encrypt(data);
    }
    base::Bytes DecryptRijndael(base::ByteView data, std::string_view password) const {
        return RijndaelCipher(password).Decrypt(data);
    }
};

}
