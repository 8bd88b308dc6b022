#pragma once

#include <string>
#include <string_view>

namespace ZR_Core {
struct GeneralSettingsDesc;
}

namespace ZR_Core::Utils {

/// Rules for what players type, and texts made in their place.
struct ZRStringUtils {
    /// From 6 to 19 letters and digits that nobody can guess.
    static std::string RandomPassword();
    /// Whether players may be called so: Latin and Cyrillic letters, digits, "_" and blanks between them, and as many
    /// as the settings allow.
    static bool IsGoodAccountName(std::string_view name, const GeneralSettingsDesc& settings);
    /// Whether it can be the address of a mailbox. Only addresses in ASCII count.
    static bool IsEmail(std::string_view email);
    /// Whether it is an absolute address of http or https.
    static bool IsUrl(const std::string& text);
};

}
