#include "game/data/util/ZRStringUtils.h"

#include "base/SecureRandom.h"
#include "base/Text.h"
#include "core/utils/StringUtils.h"
#include "game/data/balance/GeneralSettings.h"
#include "net/core/Uri.h"

namespace ZR_Core::Utils {

constexpr std::string_view LatinAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

std::string ZRStringUtils::RandomPassword() {
    const auto length = static_cast<int32_t>(6 + base::SecureNumber(14));
    return BX::Core::StringUtils::RandomString(length, LatinAndDigits);
}

bool ZRStringUtils::IsGoodAccountName(std::string_view name, const GeneralSettingsDesc& settings) {
    constexpr std::string_view Cyrillic = "АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмнопрстуфхцчшщъыьэюя";
    static const std::string letters = std::string(LatinAndDigits) + std::string(Cyrillic);
    const auto length = static_cast<int32_t>(base::Utf16Length(name));
    return length >= settings.MinAccountNameLength && length <= settings.MaxAccountNameLength && length > 0 &&
           BX::Core::StringUtils::IsAllowedAllSymbols(name, " _", letters, false, false);
}

/// Words of letters, digits and `others`, with a dot between each two.
static bool IsDotted(std::string_view text, std::string_view others) {
    for (const std::string_view word : base::Split(text, ".")) {
        if (word.empty()) return false;
        for (const char c : word)
            if (LatinAndDigits.find(c) == std::string_view::npos && others.find(c) == std::string_view::npos)
                return false;
    }
    return true;
}

bool ZRStringUtils::IsEmail(std::string_view email) {
    const size_t at = email.find('@');
    return at != email.npos && IsDotted(email.substr(0, at), "!#$%&'*+-/=?^_`{|}~") &&
           IsDotted(email.substr(at + 1), "-");
}

bool ZRStringUtils::IsUrl(const std::string& text) {
    try {
        const std::string scheme = BX::Network::Uri::Parse(text).Scheme;
        return scheme == "http" || scheme == "https";
    } catch (const base::FormatException&) {
        return false;
    }
}

}
