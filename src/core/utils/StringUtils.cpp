/*
 * Formats text for logs, generates random strings and checks which characters a text contains. The
 * last two take text apart by whole characters instead of bytes, so a character of several bytes
 * is never split.
 */
#include "core/utils/StringUtils.h"

#include "base/SecureRandom.h"
#include "base/Text.h"

namespace BX::Core {

std::string StringUtils::WrapStackTrace(std::string_view stackTrace) {
    return base::Format("\n------------------StackTrace------------------\n{0}\n"
                        "----------------End StackTrace----------------\n",
                        stackTrace);
}

std::string StringUtils::WithIdentity(const std::string& text, const void* object) {
    // The number is a hash of the address cut to 32 bits, so it can change between runs and,
    // rarely, coincide for two objects.
    return base::Format("{0} ({1:X})", text, static_cast<uint32_t>(std::hash<const void*>()(object)));
}

std::string StringUtils::RandomString(int32_t size, std::string_view chars) {
    // Decoded first, so that one index selects one whole character. Repeated characters become
    // more likely: in aab, a has a chance of 2 in 3.
    std::u32string choices;
    while (!chars.empty()) choices += base::PopCharacter(chars);
    if (choices.empty() && size > 0) throw base::ArgumentException("There are no characters to choose from.");
    std::string text;
    for (int32_t i = 0; i < size; ++i)
        base::AppendCharacter(text, choices[base::SecureNumber(static_cast<uint32_t>(choices.size()))]);
    return text;
}

bool StringUtils::IsAllowedAllSymbols(std::string_view text, std::string_view allowedSymbols, std::string_view chars,
                                      bool allowSpaceLeft, bool allowSpaceRight) {
    if (text.empty()) throw base::ArgumentException("text is null or empty");
    // Reading the first and last character relies on the check for empty text above.
    if ((!allowSpaceLeft && text.front() == ' ') || (!allowSpaceRight && text.back() == ' ')) return false;
    while (!text.empty()) {
        std::string_view rest = text;
        base::PopCharacter(rest);
        // The symbol is what PopCharacter removed from the copy: if 1 of 3 bytes remains, the
        // symbol is the first 2 bytes.
        const std::string_view symbol = text.substr(0, text.size() - rest.size());
        if (chars.find(symbol) == chars.npos && allowedSymbols.find(symbol) == allowedSymbols.npos) return false;
        text = rest;
    }
    return true;
}

}
