#include "servers/accounts/Secrets.h"

#include "base/Base64.h"
#include "base/OpenSsl.h"

namespace GameServers {

/// One iteration is enough because secrets are long and random.
std::string HashSecret(std::string_view secret) {
    constexpr size_t Size = 24;
    return base::ToBase64(base::DeriveKey(secret, {}, 1, Size));
}

}
