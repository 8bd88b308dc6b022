#pragma once

#include "core/utils/DefaultCrypter.h"

namespace ZR_MultiplayerCore {

/// A cipher for what two programs send each other, if both know the pass phrase. No connection of the client needs it:
/// they are encrypted by their transports.
class NetworkEncryptionProvider {
public:
    explicit NetworkEncryptionProvider(std::string_view passPhrase) : m_cipher(passPhrase) {}

    base::Bytes Encrypt(base::ByteView data) const { return m_cipher.Encrypt(data); }
    base::Bytes Decrypt(base::ByteView data) const { return m_cipher.Decrypt(data); }

private:
    const BX::Core::RijndaelCipher m_cipher;
};

}
