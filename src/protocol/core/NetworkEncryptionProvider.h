#pragma once

#include "core/utils/DefaultCrypter.h"

namespace ZR_MultiplayerCore {

/// Encrypts messages between two programs that share a pass phrase. Nothing uses it at the moment.
class NetworkEncryptionProvider {
public:
    explicit NetworkEncryptionProvider(std::string_view passPhrase) : m_cipher(passPhrase) {}

    base::Bytes Encrypt(base::ByteView data) const { return m_cipher.Encrypt(data); }
    base::Bytes Decrypt(base::ByteView data) const { return m_cipher.Decrypt(data); }

private:
    const BX::Core::RijndaelCipher m_cipher;
};

}
