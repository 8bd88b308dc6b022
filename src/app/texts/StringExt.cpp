/*
 * Looks up translated texts, fills their placeholders, and takes apart query strings and other
 * short texts. Translations come from the TextManager singleton; the other functions work on their
 * arguments alone. ParseQueryString splits first and decodes afterwards.
 */
#include "app/texts/StringExt.h"

#include "app/texts/TextManager.h"
#include "base/Text.h"

#include <charconv>

namespace BX::Core::Engine {

std::string StringExt::Translate(std::string_view id) { return TextManager::Instance().Translate(id); }
bool StringExt::HasTranslate(std::string_view id) { return TextManager::Instance().HasTranslate(id); }

static std::string DecodeUrl(std::string_view text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        uint8_t byte = 0;
        // Near the end of the text this yields fewer than two characters, so a cut-off "%4" fails
        // the size check and is kept literally.
        const auto hex = text.substr(i + 1, text[i] == '%' ? 2 : 0);
        // Comparing the end pointer makes sure that both digits were read: "%41" becomes "A", but
        // "%4G" stays as it is.
        if (hex.size() == 2 && std::from_chars(hex.data(), hex.data() + 2, byte, 16).ptr == hex.data() + 2) {
            decoded += static_cast<char>(byte);
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

BXDictionary<std::string, std::string> StringExt::ParseQueryString(std::string_view query) {
    BXDictionary<std::string, std::string> values;
    if (query.empty()) return values;
    for (const std::string_view part : base::Split(DeletePrefix(query, "?"), "&")) {
        const size_t equals = part.find('=');
        const bool hasKey = equals != part.npos;
        // Decoding after the split keeps an encoded "%26" or "%3D" inside its value. Only the
        // first "=" separates, so "a=b=c" gives "a" the value "b=c". Two parts without "=" collide
        // on the empty key.
        values.Add(DecodeUrl(part.substr(0, hasKey ? equals : 0)), DecodeUrl(part.substr(hasKey ? equals + 1 : 0)));
    }
    return values;
}

/// Parses a placeholder like "{0}" at the start of the text.
static std::optional<size_t> PlaceholderIndex(std::string_view text, size_t& end) {
    end = text.find('}');
    // The text must start with "{". An `end` below 2 means "{}", which has no index.
    if (end == text.npos || end < 2 || text.substr(1, end - 1).find_first_not_of("0123456789") != text.npos) return {};
    return base::TryParse<uint32_t>(text.substr(1, end - 1));
}

std::string StringExt::Fill(std::string_view text, const std::vector<std::string>& arguments) {
    std::string result;
    for (size_t open; (open = text.find('{')) != text.npos;) {
        result += text.substr(0, open);
        text.remove_prefix(open);
        size_t end = 0;
        const std::optional<size_t> index = PlaceholderIndex(text, end);
        const bool isFilled = index && *index < arguments.size();
        // If nothing is filled in, only the brace is consumed and the search goes on right behind
        // it: "{{0}" with the argument "x" gives "{x".
        result += isFilled ? arguments[*index] : "{";
        text.remove_prefix(isFilled ? end + 1 : 1);
    }
    return result += text;
}

std::string_view StringExt::DeletePrefix(std::string_view text, std::string_view prefix) {
    return text.starts_with(prefix) ? text.substr(prefix.size()) : text;
}
std::string_view StringExt::DeleteSuffix(std::string_view text, std::string_view suffix) {
    return text.ends_with(suffix) ? text.substr(0, text.size() - suffix.size()) : text;
}

std::string StringExt::RemoveSurrogatePairs(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        const char32_t character = base::PopCharacter(text);
        const bool isSurrogate = character >= 0xD800 && character <= 0xDFFF;
        // Code points above 0xFFFF are the ones that take two UTF-16 units. Lone surrogate values
        // are dropped too, as they aren't characters.
        if (character <= 0xFFFF && !isSurrogate) base::AppendCharacter(result, character);
    }
    return result;
}

}
