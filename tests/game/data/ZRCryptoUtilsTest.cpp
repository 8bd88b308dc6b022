/*
 * Checks the encryption, signing and password hashing of ZRCryptoUtils with RSA keys that are
 * generated for the run. The keys are installed once, before the first test, and the tests share
 * them as static state. Data goes from Encrypt to Decrypt, or from SignData to VerifySign, and the
 * DataType given on both sides selects the key. An unsupported type or a missing key gives an
 * empty result, not an exception.
 */
#include "game/data/web/ZRCryptoUtils.h"

#include "core/utils/DefaultCrypter.h"
#include "core/utils/RSAKey.h"
#include "game/data/records/SocialRecords.h"

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

using BX::Core::RSAKey;

struct ZRCryptoUtilsTest : testing::Test {
    static CryptoKeys NewKeys() {
        const RSAKey password = RSAKey::Generate(), editor = RSAKey::Generate(), balance = RSAKey::Generate();
        CryptoKeys keys;
        keys.PasswordPublicKey = password.ToXmlString(RSAKey::Part::Public);
        keys.PasswordPrivateKey = password.ToXmlString(RSAKey::Part::Private);
        keys.EditorPublicKey = editor.ToXmlString(RSAKey::Part::Public);
        keys.EditorPrivateKey = editor.ToXmlString(RSAKey::Part::Private);
        keys.BalancePublicKey = balance.ToXmlString(RSAKey::Part::Public);
        // This key is kept in the fixture and not passed to Init, so a test has to hand it to
        // SignData to sign balance data.
        BalancePrivateKey = balance.ToXmlString(RSAKey::Part::Private);
        keys.BalanceIntegrity = "0123456789abcdef0123456789abcdef";
        return keys;
    }
    static void SetUpTestSuite() { ZRCryptoUtils::Init(NewKeys()); }

    static inline std::string BalancePrivateKey;
    const base::Bytes Data = base::ToBytes(base::AsBytes("axe and shield"));
};

TEST_F(ZRCryptoUtilsTest, DecryptsEncryptedData) {
    const auto first = ZRCryptoUtils::Encrypt(Data, DataType::Password);
    // Equal input has to give different output each time, or two ciphertexts would reveal that
    // their contents are the same.
    EXPECT_NE(first, ZRCryptoUtils::Encrypt(Data, DataType::Password));
    EXPECT_EQ(ZRCryptoUtils::Decrypt(*first, DataType::Password), Data);
    // Three sizes, the encrypted key and initialization vector, and a block of padding.
    EXPECT_EQ(ZRCryptoUtils::Encrypt({}, DataType::Password)->size(), 12u + 128 + 128 + 8);
    const BX::Core::DefaultCrypter crypter;
    EXPECT_EQ(crypter.DecryptRijndael(crypter.EncryptRijndael(Data, "raven"), "raven"), Data);
}

TEST_F(ZRCryptoUtilsTest, EncryptsTheTokensOfOtherServices) {
    const FacebookData facebook("17", "axe and shield", "");
    // The constructor has already encrypted the token with the password key, so decrypting the
    // field returns the plain second argument.
    EXPECT_EQ(ZRCryptoUtils::Decrypt(facebook.FacebookToken, DataType::Password), Data);
    EXPECT_TRUE(facebook.IsValid());
    EXPECT_FALSE(VKData().IsValid());
}

TEST_F(ZRCryptoUtilsTest, RecognizesTheTypeOfASignature) {
    const auto answer = ZRCryptoUtils::SignData(Data, DataType::EditorToServer); // servers also sign with this key
    EXPECT_TRUE(ZRCryptoUtils::VerifySign(Data, *answer, DataType::ServerAnswer));
    EXPECT_FALSE(ZRCryptoUtils::VerifySign(Data, *answer, DataType::Balance));
    const auto balance = ZRCryptoUtils::SignData(Data, DataType::Balance, BalancePrivateKey);
    EXPECT_TRUE(ZRCryptoUtils::VerifySign(Data, *balance, DataType::Balance));
    const RSAKey next = RSAKey::Generate();
    // The new public key counts at once for later checks, so the signature made with the old
    // private key stops matching.
    ZRCryptoUtils::SetBalancePublicKey(next.ToXmlString(RSAKey::Part::Public));
    EXPECT_FALSE(ZRCryptoUtils::VerifySign(Data, *balance, DataType::Balance));
    // Init runs once for the suite, so the replaced public key outlives this test. The stored
    // private key has to change with it, or later balance signatures wouldn't match.
    BalancePrivateKey = next.ToXmlString(RSAKey::Part::Private);
    EXPECT_TRUE(ZRCryptoUtils::VerifySign(Data, *ZRCryptoUtils::SignData(Data, DataType::Balance, BalancePrivateKey),
                                          DataType::Balance));
}

TEST_F(ZRCryptoUtilsTest, RejectsUnsupportedTypesAndMissingKeys) {
    EXPECT_FALSE(ZRCryptoUtils::GetHash(Data, DataType::Password));
    EXPECT_FALSE(ZRCryptoUtils::Encrypt(Data, DataType::Number));
    EXPECT_FALSE(ZRCryptoUtils::SignData(Data, DataType::Balance));     // needs a private key
    EXPECT_FALSE(ZRCryptoUtils::Decrypt(Data, DataType::ServerAnswer)); // ServerAnswerPrivateKey isn't set
    EXPECT_EQ(ZRCryptoUtils::GetHash(Data, DataType::Balance)->size(), 16u);
}

TEST_F(ZRCryptoUtilsTest, ChecksPasswords) {
    auto hash = ZRCryptoUtils::GetPasswordHash("hugin", 10);
    // The same password gives another hash on each call because the salt is new.
    EXPECT_NE(hash.Hash, ZRCryptoUtils::GetPasswordHash("hugin", 10).Hash);
    EXPECT_TRUE(ZRCryptoUtils::VerifyPassword("hugin", 10, hash));
    EXPECT_FALSE(ZRCryptoUtils::VerifyPassword("munin", 10, hash));
    // The salt stored beside the hash takes part in the check, so even the right password fails
    // once four characters are missing.
    hash.Salt = hash.Salt.substr(4);
    EXPECT_FALSE(ZRCryptoUtils::VerifyPassword("hugin", 10, hash));
}

}
}
