#include "core/utils/DefaultCrypter.h"
#include "core/utils/RSAKey.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "servers/accounts/Accounts.h"

using BX::Core::RSAKey;

/// Decrypts a password that was sent to the servers. The input is tried twice: as the whole encrypted message, and as
/// the data of a message whose keys are valid.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // The position of the data's size, and the size of encrypted empty data.
    constexpr size_t SizeOffset = 2 * sizeof(int32_t), Padding = 8;
    static const base::Bytes envelope = [] {
        BX::Core::DefaultCrypter::Install();
        const RSAKey key = RSAKey::Generate(1024);
        ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(key.ToXmlString(RSAKey::Part::Private));
        return BX::Core::CryptoUtils::EncryptCombine({}, key.ToXmlString(RSAKey::Part::Public));
    }();
    GameServers::DecryptPassword({data, size});

    base::Bytes filled(envelope.begin(), envelope.end() - Padding);
    filled.insert(filled.end(), data, data + size);
    const auto count = static_cast<int32_t>(size);
    std::memcpy(filled.data() + SizeOffset, &count, sizeof count);
    GameServers::DecryptPassword(filled);
    return 0;
}
