#pragma once

#include "base/Bytes.h"

#include <memory>
#include <string>

struct evp_pkey_st;

namespace BX::Core {

/// An RSA key, with or without its private part. Invalid keys and data throw CryptographicException.
class RSAKey {
public:
    /// Reads <RSAKeyValue> with the children Modulus, Exponent and, for a private key, P, Q, DP, DQ, InverseQ and D:
    /// big-endian numbers in Base64. Malformed XML or Base64 throws another base::Exception.
    static RSAKey FromXmlString(std::string_view xmlString);

    /// Generates a new key, including its private part.
    static RSAKey Generate(int32_t bits = 1024);
    enum class Part { Public, Private };
    std::string ToXmlString(Part part) const;

    /// Uses OAEP padding with SHA-1.
    base::Bytes Encrypt(base::ByteView data) const;
    base::Bytes Decrypt(base::ByteView data) const;
    /// The hash function of signatures, which use PKCS #1 v1.5 padding.
    enum class Hash { SHA1, SHA256 };
    base::Bytes Sign(base::ByteView data, Hash hash = Hash::SHA1) const;
    bool Verify(base::ByteView data, base::ByteView signature, Hash hash = Hash::SHA1) const;

private:
    struct Free {
        void operator()(evp_pkey_st* key) const noexcept;
    };
    explicit RSAKey(evp_pkey_st* key) noexcept : m_key(key) {}
    std::unique_ptr<evp_pkey_st, Free> m_key;
};

}
