#pragma once

#include "core/utils/DefaultCrypter.h"

namespace ZR_MultiplayerCore {

/// A cipher for what two programs send each other, if both know the pass phrase. No connection of the client needs it:
/// they are encrypted by their transports.
class NetworkEncryptionProvider {
public:
    explicit NetworkEncryptionProvider(std::string passPhrase) : m_passPhrase(std::move(passPhrase)) {}

    base::Bytes Encrypt(base::ByteView data) const {
        return BX::Core::DefaultCrypter().EncryptRijndael(data, m_passPhrase);
    }
    base::Bytes Decrypt(base::ByteView data) const {
        return BX::Core::DefaultCrypter().DecryptRijndael(data, m_passPhrase);
    }

private:
    const std::string m_passPhrase;
};

}
