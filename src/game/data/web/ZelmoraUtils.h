#pragma once

#include "core/collections/BXDictionary.h"

namespace ZR_Core::Utils {

/// The web portal that signs its players in.
struct ZelmoraUtils {
    /// Whether login data comes from the portal, which shares the secret and puts its signature in the field "sig".
    static bool ValidateSignature(const std::string& appSecret, const BXDictionary<std::string, std::string>& fields);
};

}
