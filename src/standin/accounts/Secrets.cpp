#include "standin/accounts/Secrets.h"

#include "base/Base64.h"
#include "base/OpenSsl.h"

namespace StandIn {

/// One iteration is enough because secrets are long and random.
std::string HashOfSecret(std::string_view secret) {
    constexpr size_t Size = 24;
    return base::ToBase64(base::DeriveKey(secret, {}, 1, Size));
}

}
