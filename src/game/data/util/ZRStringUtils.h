#pragma once

#include <string>
#include <string_view>

namespace ZR_Core::Utils {

/// Rules for what players type, and texts made in their place.
struct ZRStringUtils {
    /// From 6 to 19 letters and digits that nobody can guess.
    static std::string RandomPassword();
    /// Whether it can be the address of a mailbox. Only addresses in ASCII count.
    static bool IsEmail(std::string_view email);
    /// Whether it is an absolute address of http or https.
    static bool IsUrl(const std::string& text);
};

}
