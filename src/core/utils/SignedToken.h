#pragma once

#include "base/Json.h"
#include "core/utils/RSAKey.h"

namespace BX::Core {

/// JSON Web Tokens signed with RS256. The public key is published as a key set.
struct SignedToken {
    static std::string Sign(const base::Json& claims, const RSAKey& key);
    static base::Json KeySetOf(const RSAKey& key);
    /// Returns the claims. Throws CryptographicException if no key of the set matches the signature, and
    /// FormatException if the text isn't a token.
    static base::Json Verify(std::string_view token, const base::Json& keySet);
};

}
