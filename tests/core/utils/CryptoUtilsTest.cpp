/*
 * Checks digests, signatures and combined encryption against fixed results and with damaged input.
 * CryptoUtils passes its work to the installed Crypter, which the fixture sets before each test
 * and removes afterwards. The fixed key pair lets results of another implementation be compared or
 * decrypted. The last two tests expect wrong sizes and unusable keys to end in particular
 * exceptions.
 */
#include "base/Base64.h"
#include "base/Errors.h"
#include "base/Hex.h"
#include "core/utils/DefaultCrypter.h"

#include <gtest/gtest.h>

using base::AsBytes;
using base::AsText;
using base::Bytes;
using base::FromBase64;

namespace BX::Core {
namespace {

// A key pair for these tests, and data that another implementation created with it.
const std::string PublicParts =
    "<Modulus>38KKf2EVXoM5S+ris1n2XZvQ0dhY9HbUio/JgTND1zfzLAAZ7VvoL5FsWMnZOKwdw89aOEQ33D0JVQ8CCQex7q2ZFh2RniTtlrVTs5Ma"
    "0GHVntwLva4nubujoER6nj142Kj5f2c+GqLLn7Yo2+P+2qDGkxSJ9bRgqBQmJYPD9nU=</Modulus><Exponent>AQAB</Exponent>";
const std::string PrivateParts =
    "<P>+ALckAwGg6Ygrp+BK5oCeN2dN8A9e/q6TpG82ZVhcx0wg+JJO74Uvnxte9Qu1yLsBNnP9sr/sNOGQCudZvDyNQ==</P>"
    "<Q>5vezKnptC/NU614q7PvEKy3XGJdEx3+MfffHYzHO3zvf6z7T01gv7G0HVY7oRfEmCCJYU4hErftfPsGm4jt7QQ==</Q>"
    "<DP>TiwQu3Ke5wYJDSGHhGfB2bj4oib8+kQYT0WOggKcubz8msVLkgIi5buwgrRpozQFsq246DAqEeFKUpWswlK19Q==</DP>"
    "<DQ>1M2+b1HzbQJa6K2PwV/LA7mtqEOfpGw5psqIFDYNFBNXoaj2hJCJPz3JdyQ/kEm6r93tIbG5DdBAllLYjzMcwQ==</DQ>"
    "<InverseQ>g3Ps7Ej70aOFwRKuW/lxVRm/WCzaIezWz4Qd3ZsvVWWUnafYRk9HQEeChzgKqMVkyPMZE+Jyj39TX4xAsj40HQ==</InverseQ>"
    "<D>dGRTepLbdMA5i53wsm53UpX8d0tcaj1trW3B2Wz7OvYljZu34NnP2v6AJ2dHkM0m5nXzbhU+IVe2hQI7gsr36EBKAYl/g3UNv/"
    "LiOx2mGj0Y7iyh"
    "Yc7JzmFFaZMv6FtHuvUr82v7vLcmdD1wCj2WXyNRRV9ON8xU96x7W90IegE=</D>";
// The keys are put together when the program starts. Within one source file this happens from top
// to bottom, so the parts must be defined above the keys.
const std::string PublicKey = "<RSAKeyValue>" + PublicParts + "</RSAKeyValue>";
const std::string PrivateKey = "<RSAKeyValue>" + PublicParts + PrivateParts + "</RSAKeyValue>";
constexpr const char* SignatureOfAbc = "NzeHAbY2eChQOrObxvaFiyl9SVQEzS6cnDVOCp9UjYOG8N86m2C11nmNtsxkvk2RKBSHVlvXzP4Aj7c"
                                       "TL53xO46as0WTf2OuYdz4jVWWQ/bEuET53gj+"
                                       "1Rbj/iY/HSG3HjSU1qfgYYucCuhqSfzVZUvR1qN6xgACsraIzk+JKr8=";
constexpr const char* CombinedValhalla =
    "gAAAAIAAAAAQAAAAGznh43s8wa70OlVs/uGYaWd7Y8apLNL6lGrv1QgxP/zGyVhVAPtaBX3RFgC+9dGJyM7wW/fRc2yka43sGlFywgesU8XY0O7b"
    "ZkAZjKerkJwiWJwBC9ZyIItJyXOvanjHaG0xWSQ2oojqCBJi8wqhz8Nst8IgIurz+nTcZOd+zdBzbI9z03mrNyT6v1LUs7cJBXIEQ9kvhQwJE3C3"
    "0wd5l6WmnKZpKy+HpEX9WIU2e+Wekii6I0nAFh0G30EQUaPAuv2DIcmr3yt2uqyw3jfobJw0Qex+iirin3XCq+/Bbq9e6QKOulV/FiJ/NZEjZx1O"
    "snF48NDjC1sUzhPQr6bCiGGPkfgbCLmdUHb5Sg94n28=";

// Removing the crypter matters for the test without this fixture, which expects none and may run
// after the others.
struct CryptoUtilsTest : testing::Test {
    CryptoUtilsTest() { DefaultCrypter::Install(); }
    ~CryptoUtilsTest() override { CryptoUtils::Crypter = nullptr; }
};

// Catches only base::Exception and what derives from it. The text "no error" makes a missing
// exception visible in the comparison.
std::string ErrorMessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const base::Exception& error) {
        return error.Message();
    }
    return "no error";
}

// Uses plain TEST, so no crypter is installed.
TEST(CryptoUtils, FailsUntilACrypterIsInstalled) {
    EXPECT_EQ(ErrorMessageOf([] { CryptoUtils::GetMD5Hash("abc"); }), "Set Crypter property first");
    // The arguments are all empty, yet the missing crypter is what gets reported, so it is checked
    // before they are.
    EXPECT_EQ(ErrorMessageOf([] { CryptoUtils::VerifySign({}, {}, ""); }), "Set Crypter property first");
}

TEST_F(CryptoUtilsTest, MakesTheDigestsOfTheStandards) {
    // The digest comes as 32 lowercase hex digits, and an empty text is valid input.
    EXPECT_EQ(CryptoUtils::GetMD5Hash(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(CryptoUtils::GetMD5Hash("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    // Unlike GetMD5Hash, GetHashMD5 makes a keyed digest (HMAC). The key is "Jefe".
    EXPECT_EQ(base::ToHex(CryptoUtils::GetHashMD5(AsBytes("what do ya want for nothing?"), "Jefe")),
              "750c783e6ab0b503eaa86e310a5db738");
}

TEST_F(CryptoUtilsTest, MakesTheSameSignaturesAsOtherImplementations) {
    const Bytes signature = CryptoUtils::SignData(AsBytes("abc"), PrivateKey);
    // A fixed text can be expected because the same data and key must give the same signature each
    // time.
    EXPECT_EQ(base::ToBase64(signature), SignatureOfAbc);
    EXPECT_TRUE(CryptoUtils::VerifySign(AsBytes("abc"), signature, PublicKey));
    EXPECT_FALSE(CryptoUtils::VerifySign(AsBytes("abd"), signature, PublicKey));
    // An empty signature is simply wrong: the answer is false, not an exception.
    EXPECT_FALSE(CryptoUtils::VerifySign(AsBytes("abc"), {}, PublicKey));
}

TEST_F(CryptoUtilsTest, DecryptsItsOwnBlobsAndThoseOfOtherImplementations) {
    EXPECT_EQ(AsText(CryptoUtils::DecryptCombine(FromBase64(CombinedValhalla), PrivateKey)), "Valhalla");
    // The empty text and one whose length is already a multiple of 8 are the edge cases of the
    // padding.
    for (const std::string& text : {std::string(), std::string(1000, 'x')}) {
        const Bytes blob = CryptoUtils::EncryptCombine(AsBytes(text), PublicKey);
        // The sizes of the parts, the encrypted key and vector, and the text, padded to a multiple of 8 bytes.
        EXPECT_EQ(blob.size(), 12 + 128 + 128 + text.size() / 8 * 8 + 8);
        EXPECT_EQ(AsText(CryptoUtils::DecryptCombine(blob, PrivateKey)), text);
    }
}

TEST_F(CryptoUtilsTest, RefusesABlobWithWrongSizes) {
    const auto messageFor = [](size_t sizeOffset, uint8_t byte) {
        Bytes blob = FromBase64(CombinedValhalla);
        // Overwrites one of the sizes at the start of the blob. All 4 bytes get the same value, so
        // the byte order doesn't matter.
        std::fill_n(blob.begin() + sizeOffset, 4, byte);
        return ErrorMessageOf([&] { CryptoUtils::DecryptCombine(blob, PrivateKey); });
    };
    // 0x01010101 is 16,843,009, far more than the blob contains.
    EXPECT_EQ(messageFor(0, 0x01), "Wrong size 16843009");
    // Sizes are signed, so four bytes of 0xFF are -1, which must be refused as well.
    EXPECT_EQ(messageFor(4, 0xFF), "Wrong size -1");
}

TEST_F(CryptoUtilsTest, RejectsTextsThatAreNotPrivateKeys) {
    const auto sign = [](const std::string& key) { CryptoUtils::SignData(AsBytes("abc"), key); };
    // The parts are complete, but the root element has the wrong name.
    EXPECT_EQ(ErrorMessageOf([&] { sign("<Key>" + PublicParts + PrivateParts + "</Key>"); }), "Invalid XML RSA key.");
    // Here the element is never closed, and in the next case the modulus isn't Base64. Both are
    // errors of the form, hence FormatException.
    EXPECT_THROW(sign("<RSAKeyValue>"), base::FormatException);
    EXPECT_THROW(sign("<RSAKeyValue><Modulus>!</Modulus></RSAKeyValue>"), base::FormatException);
    // Well-formed, but the modulus is empty. From here on the text can be read and the key can't
    // be used, which gives CryptographicException.
    EXPECT_THROW(sign("<RSAKeyValue><Exponent>AQAB</Exponent><Modulus/></RSAKeyValue>"), base::CryptographicException);
    // A public key has no private parts, so it can neither sign nor, in the next case, decrypt.
    EXPECT_THROW(sign(PublicKey), base::CryptographicException);
    EXPECT_THROW(CryptoUtils::DecryptCombine(FromBase64(CombinedValhalla), PublicKey), base::CryptographicException);
}

}
}
