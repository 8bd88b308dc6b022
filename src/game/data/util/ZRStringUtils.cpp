/*
 * Checks what players type and creates default passwords and names. Names and passwords go through
 * IsGood, which counts characters and allows Cyrillic; e-mail addresses go through IsDotted, which
 * compares single bytes and therefore uses just the Latin part of the alphabet.
 */
#include "game/data/util/ZRStringUtils.h"

#include "base/Clock.h"
#include "base/SecureRandom.h"
#include "base/Text.h"
#include "core/utils/StringUtils.h"
#include "game/data/balance/GeneralSettings.h"
#include "net/core/Uri.h"

namespace ZR_Core::Utils {

// The 62 Latin letters and digits must stay in front: LatinAndDigits is cut off by length, and
// each Cyrillic letter takes two bytes in UTF-8.
constexpr std::string_view LettersAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789"
                                              "АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмнопрстуфхцчшщъыьэюя";
constexpr std::string_view LatinAndDigits = LettersAndDigits.substr(0, 26 + 26 + 10);

std::string ZRStringUtils::RandomPassword() {
    // SecureNumber adds 0 to 13, so the length stays within the limits of IsGoodPassword.
    const auto length = static_cast<int32_t>(6 + base::SecureNumber(14));
    return BX::Core::StringUtils::RandomString(length, LatinAndDigits);
}

std::string ZRStringUtils::DefaultPlayerNameWithRandomPostfix() {
    const int64_t seconds =
        (base::Clock::Device().UtcNow() - base::DateTime(1970, 1, 1)).Ticks() / base::TimeSpan::TicksPerSecond;
    // The number starts again from 0 after 10,000,000 seconds, about 115 days, so names can
    // repeat. It isn't padded: 1,700,000,005 seconds give "Player5".
    return "Player" + base::ToText(seconds % 10'000'000);
}

/// Empty texts are never good, even if the minimum is 0.
static bool IsGood(std::string_view text, int32_t minimum, int32_t maximum) {
    // Counted in UTF-16 units, so that a Cyrillic letter counts as 1 and not as its two UTF-8
    // bytes.
    const auto length = static_cast<int32_t>(base::Utf16Length(text));
    return length >= minimum && length <= maximum && length > 0 &&
           BX::Core::StringUtils::IsAllowedAllSymbols(text, " _", LettersAndDigits, /*allowSpaceLeft*/ false,
                                                      /*allowSpaceRight*/ false);
}

bool ZRStringUtils::IsGoodPassword(std::string_view password) { return IsGood(password, 6, 20); }
bool ZRStringUtils::IsGoodAccountName(std::string_view name, const GeneralSettingsDesc& settings) {
    return IsGood(name, settings.MinAccountNameLength, settings.MaxAccountNameLength);
}
bool ZRStringUtils::IsGoodCharacterName(std::string_view name, const GeneralSettingsDesc& settings) {
    return IsGood(name, settings.MinCharacterNameLength, settings.MaxCharacterNameLength);
}

/// True if the text consists of words that are separated by single dots and contain only letters, digits and `others`.
static bool IsDotted(std::string_view text, std::string_view others) {
    for (const std::string_view word : base::Split(text, ".")) {
        // An empty word means a dot at the beginning or the end, two dots in a row, or an empty
        // text.
        if (word.empty()) return false;
        for (const char c : word)
            if (LatinAndDigits.find(c) == std::string_view::npos && others.find(c) == std::string_view::npos)
                return false;
    }
    return true;
}

std::optional<std::string> ZRStringUtils::MayGetFormattedEmail(std::string_view email) {
    // Splits at the first "@". A second one would be in the domain, where IsDotted rejects it.
    const size_t at = email.find('@');
    const bool isAddress =
        at != email.npos && IsDotted(email.substr(0, at), "!#$%&'*+-/=?^_`{|}~") && IsDotted(email.substr(at + 1), "-");
    return isAddress ? std::optional(base::ToLower(email)) : std::nullopt;
}

bool ZRStringUtils::IsUrl(const std::string& text) {
    try {
        const auto uri = BX::Network::Uri::Parse(base::Replace(text, " ", "%20")); // the path can contain spaces
        const bool isWeb = uri.Scheme == "http" || uri.Scheme == "https";
        // The first check uses the original text and requires "://" right after the scheme, which
        // rules out "http:page". A space in the host would have become "%20" above, so a "%" there
        // is rejected.
        return isWeb && text.find("://") == uri.Scheme.size() && uri.Host.find('%') == uri.Host.npos;
    } catch (const base::FormatException&) {
        return false;
    }
}

}
