#pragma once

#include "base/Text.h"
#include "core/collections/BXList.h"

#include <optional>
#include <string>
#include <string_view>

namespace ZR_Core {
struct GeneralSettingsDesc;
}

namespace ZR_Core::Utils {

/// Validates player input, generates default values for it, and parses lists.
struct ZRStringUtils {
    /// Returns 6 to 19 cryptographically random letters and digits.
    static std::string RandomPassword();
    /// "Player" followed by a number that changes every second.
    static std::string DefaultPlayerNameWithRandomPostfix();

    // These accept Latin and Cyrillic letters, digits and "_", and spaces except at the beginning and the end.
    // Passwords must have 6 to 20 characters; the length of names is limited by the settings.
    static bool IsGoodPassword(std::string_view password);
    static bool IsGoodAccountName(std::string_view name, const GeneralSettingsDesc& settings);
    static bool IsGoodCharacterName(std::string_view name, const GeneralSettingsDesc& settings);

    /// Returns the e-mail address in lower case, or nullopt if it is invalid. Only ASCII addresses are supported.
    static std::optional<std::string> MayGetFormattedEmail(std::string_view email);
    static bool IsEmail(std::string_view email) { return MayGetFormattedEmail(email).has_value(); }
    /// True for absolute http and https URLs.
    static bool IsUrl(const std::string& text);

    /// Converts a text to a number or a string. Throws FormatException if it is invalid.
    template <class T> static T ConvertFromString(std::string_view value) {
        if constexpr (std::constructible_from<T, std::string_view>)
            return T(value);
        else
            return base::Parse<T>(value);
    }
    /// Splits a text at the separators and skips empty parts.
    template <class T, class Convert = T (*)(std::string_view)>
    static BXList<T> StringToList(std::string_view text, char separator, Convert convert = ConvertFromString<T>) {
        BXList<T> list;
        for (const std::string_view part : base::Split(text, {&separator, 1}, base::EmptyParts::Remove))
            list.Add(convert(part));
        return list;
    }
};

}
