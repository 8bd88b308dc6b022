#include "protocol/core/NetworkEncryptionProvider.h"

#include <gtest/gtest.h>

namespace ZR_MultiplayerCore::test {
namespace {

TEST(NetworkEncryptionProvider, TwoWithTheSamePassPhraseUnderstandEachOther) {
    const NetworkEncryptionProvider here("0123456789abcdefghijklmn"), there("0123456789abcdefghijklmn");
    for (const size_t size : {0, 15, 16, 17}) {
        const base::Bytes data(size, 'x');
        const base::Bytes encrypted = here.Encrypt(data);
        EXPECT_EQ(encrypted.size(), (size / 16 + 1) * 16);
        EXPECT_EQ(there.Encrypt(data), encrypted);
        EXPECT_EQ(there.Decrypt(encrypted), data);
    }
}

}
}
