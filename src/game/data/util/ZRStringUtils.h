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

/// Rules for what players type, and texts made in their place.
struct ZRStringUtils {
    /// From 6 to 19 letters and digits that nobody can guess.
    static std::string RandomPassword();
    /// "Player" and a number that changes every second.
    static std::string DefaultPlayerNameWithRandomPostfix();

    // Latin and Cyrillic letters, digits, "_" and blanks between them are good, from 6 to 20 of them in a password, and
    // as many as the settings allow in a name.
    static bool IsGoodPassword(std::string_view password);
    static bool IsGoodAccountName(std::string_view name, const GeneralSettingsDesc& settings);
    static bool IsGoodCharacterName(std::string_view name, const GeneralSettingsDesc& settings);

    /// The address of a mailbox in small letters, or none for what can't be one. Only addresses in ASCII count.
    static std::optional<std::string> MayGetFormattedEmail(std::string_view email);
    static bool IsEmail(std::string_view email) { return MayGetFormattedEmail(email).has_value(); }
    /// Whether it is an absolute address of http or https.
    static bool IsUrl(const std::string& text);

    /// A number or text. Throws FormatException for what is none.
    template <class T> static T ConvertFromString(std::string_view value) {
        if constexpr (std::constructible_from<T, std::string_view>)
            return T(value);
        else
            return base::Parse<T>(value);
    }
    /// The parts of a text between the separators, without the empty ones.
    template <class T, class Convert = T (*)(std::string_view)>
    static BXList<T> StringToList(std::string_view text, char separator, Convert convert = ConvertFromString<T>) {
        BXList<T> list;
        for (const std::string_view part : base::Split(text, {&separator, 1}, base::EmptyParts::Remove))
            list.Add(convert(part));
        return list;
    }
};

}
