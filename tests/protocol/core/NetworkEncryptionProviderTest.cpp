/*
 * Checks that data encrypted by one provider can be decrypted by another with the same pass
 * phrase.
 */
#include "protocol/core/NetworkEncryptionProvider.h"

#include <gtest/gtest.h>

namespace ZR_MultiplayerCore::test {
namespace {

TEST(NetworkEncryptionProvider, DecryptsWithTheSamePassPhrase) {
    const NetworkEncryptionProvider sender("0123456789abcdefghijklmn"), receiver("0123456789abcdefghijklmn");
    for (const size_t size : {0, 15, 16, 17}) {
        const base::Bytes data(size, 'x');
        const base::Bytes encrypted = sender.Encrypt(data);
        // Padding is always added: 15 bytes become 16, but 16 become 32.
        EXPECT_EQ(encrypted.size(), (size / 16 + 1) * 16);
        EXPECT_EQ(receiver.Encrypt(data), encrypted);
        EXPECT_EQ(receiver.Decrypt(encrypted), data);
    }
}

}
}
