#pragma once

#include "core/collections/BXDictionary.h"

namespace ZR_Core::Utils {

/// For logins through Zelmora, a website with games.
struct ZelmoraUtils {
    /// Checks that login data comes from Zelmora, which knows the shared secret and sends a signature in the field
    /// "sig".
    static bool ValidateSignature(const std::string& appSecret, const BXDictionary<std::string, std::string>& fields);
};

}
