/*
 * Signs JSON claims as a token of three Base64url parts joined by dots, and checks such tokens
 * against a key set. The signature covers the first two parts in their encoded form. RSAKey does
 * the cryptography, and its XML format serves as the bridge to and from the key set.
 */
#include "core/utils/SignedToken.h"

#include "base/Base64.h"
#include "base/Text.h"

namespace BX::Core {

using base::AsBytes;
using base::Json;

static std::string ToBase64Url(const Json& value) { return base::ToBase64Url(AsBytes(value.ToString())); }

std::string SignedToken::Sign(const Json& claims, const RSAKey& key) {
    const std::string text = ToBase64Url(Json::Object{{"alg", "RS256"}, {"typ", "JWT"}}) + "." + ToBase64Url(claims);
    return text + "." + base::ToBase64Url(key.Sign(AsBytes(text), RSAKey::Hash::SHA256));
}

Json SignedToken::KeySetOf(const RSAKey& key) {
    const std::string xml = key.ToXmlString(RSAKey::Part::Public);
    const auto component = [&](const std::string& name) {
        // Adds the name's length and 2 for the angle brackets, so for Modulus the value starts 9
        // characters after the tag does. Base64 contains no '<', so the next one ends the value.
        const size_t start = xml.find("<" + name + ">") + name.size() + 2;
        return base::ToBase64Url(base::FromBase64(xml.substr(start, xml.find('<', start) - start)));
    };
    return Json::Object{
        {"keys", Json::Array{Json::Object{
                     {"kty", "RSA"}, {"alg", "RS256"}, {"n", component("Modulus")}, {"e", component("Exponent")}}}}};
}

static RSAKey KeyOf(const Json& key) {
    const auto component = [&](const char* name) {
        // The key set uses Base64url, while RSAKey reads ordinary Base64.
        return base::ToBase64(base::FromBase64Url(key[name].Get<std::string>("")));
    };
    return RSAKey::FromXmlString("<RSAKeyValue><Modulus>" + component("n") + "</Modulus><Exponent>" + component("e") +
                                 "</Exponent></RSAKeyValue>");
}

Json SignedToken::Verify(std::string_view token, const Json& keySet) {
    const std::vector<std::string_view> parts = base::Split(token, ".");
    if (parts.size() != 3) throw base::FormatException("The token doesn't have three parts.");
    // For a.b.c this is a.b, exactly the characters that were signed. Encoding the JSON again
    // could give different text.
    const std::string_view text = token.substr(0, token.rfind('.'));
    const base::Bytes signature = base::FromBase64Url(parts[2]);
    // Keys are tried in order, skipping other types, and the claims are parsed only after a match.
    // Without a keys array, the token is rejected below.
    if (const auto* const keys = keySet["keys"].As<Json::Array>())
        for (const Json& key : *keys)
            if (key["kty"].Get<std::string>("") == "RSA" &&
                KeyOf(key).Verify(AsBytes(text), signature, RSAKey::Hash::SHA256))
                return Json::Parse(base::AsText(base::FromBase64Url(parts[1])));
    throw base::CryptographicException("The token isn't signed by any of the known keys.");
}

}
