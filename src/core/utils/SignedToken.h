#pragma once

#include "base/Json.h"
#include "core/utils/RSAKey.h"

namespace BX::Core {

/// What somebody vouches for with his signature: a JSON Web Token, signed with RS256. Others know his keys as a set.
struct SignedToken {
    static std::string Sign(const base::Json& claims, const RSAKey& key);
    static base::Json KeySetOf(const RSAKey& key);
    /// The claims. Throws CryptographicException when no key of the set fits, and FormatException for what is no token.
    static base::Json Read(std::string_view token, const base::Json& keySet);
};

}
