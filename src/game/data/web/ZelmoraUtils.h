#pragma once

#include "core/collections/BXDictionary.h"

namespace ZR_Core::Utils {

/// The web portal that handles the login of its players.
struct ZelmoraUtils {
    /// Checks that login data comes from the portal, which knows the shared secret and sends its signature in the field
    /// "sig".
    static bool ValidateSignature(const std::string& appSecret, const BXDictionary<std::string, std::string>& fields);
};

}
