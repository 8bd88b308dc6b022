/*
 * Offers static cryptographic functions that are independent of the implementation: each call
 * looks up the installed ICrypter and passes its arguments on. GetMD5Hash adds a step of its own,
 * the conversion of the digest to hexadecimal text. Crypter must be set first, for example by
 * DefaultCrypter::Install.
 */
#include "core/utils/CryptoUtils.h"

#include "base/Errors.h"
#include "base/Hex.h"

using base::Bytes;
using base::ByteView;

namespace BX::Core {

namespace {
// Checked at each call, since the pointer is null until start-up code sets it.
const ICrypter& InstalledCrypter() {
    if (!CryptoUtils::Crypter) throw base::Exception("Set Crypter property first");
    return *CryptoUtils::Crypter;
}
}

Bytes CryptoUtils::GetHashMD5(ByteView data, std::string_view key) { return InstalledCrypter().GetHashMD5(data, key); }

Bytes CryptoUtils::GetMD5(ByteView data) { return InstalledCrypter().GetMD5(data); }

Bytes CryptoUtils::EncryptCombine(ByteView data, std::string_view xmlRSAPublicKey) {
    return InstalledCrypter().EncryptCombine(data, xmlRSAPublicKey);
}

Bytes CryptoUtils::DecryptCombine(ByteView data, std::string_view xmlRSAPrivateKey) {
    return InstalledCrypter().DecryptCombine(data, xmlRSAPrivateKey);
}

Bytes CryptoUtils::SignData(ByteView data, std::string_view xmlPrivateKey) {
    return InstalledCrypter().SignData(data, xmlPrivateKey);
}

bool CryptoUtils::VerifySign(ByteView data, ByteView signature, std::string_view xmlPublicKey) {
    return InstalledCrypter().VerifySign(data, signature, xmlPublicKey);
}

std::string CryptoUtils::GetMD5Hash(std::string_view input) { return base::ToHex(GetMD5(base::AsBytes(input))); }

}
