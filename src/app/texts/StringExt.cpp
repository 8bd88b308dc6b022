#include "app/texts/StringExt.h"

#include "app/texts/TextManager.h"
#include "base/Text.h"

namespace BX::Core::Engine {

std::string StringExt::Translate(std::string_view id) { return TextManager::Instance().Translate(id); }
bool StringExt::HasTranslate(std::string_view id) { return TextManager::Instance().HasTranslate(id); }

/// The number between the braces that the text begins with.
static std::optional<size_t> PlaceAt(std::string_view text, size_t& end) {
    end = text.find('}');
    if (end == text.npos || end < 2 || text.substr(1, end - 1).find_first_not_of("0123456789") != text.npos) return {};
    return base::TryParse<uint32_t>(text.substr(1, end - 1));
}

std::string StringExt::Fill(std::string_view text, const std::vector<std::string>& arguments) {
    std::string filled;
    for (size_t open; (open = text.find('{')) != text.npos;) {
        filled += text.substr(0, open);
        text.remove_prefix(open);
        size_t end = 0;
        const std::optional<size_t> place = PlaceAt(text, end);
        const bool isFilled = place && *place < arguments.size();
        filled += isFilled ? arguments[*place] : "{";
        text.remove_prefix(isFilled ? end + 1 : 1);
    }
    return filled += text;
}

std::string_view StringExt::DeletePrefix(std::string_view text, std::string_view prefix) {
    return text.starts_with(prefix) ? text.substr(prefix.size()) : text;
}
std::string_view StringExt::DeleteSuffix(std::string_view text, std::string_view suffix) {
    return text.ends_with(suffix) ? text.substr(0, text.size() - suffix.size()) : text;
}

std::string StringExt::RemoveSurrogatePairs(std::string_view text) {
    std::string kept;
    while (!text.empty()) {
        const char32_t character = base::TakeCharacter(text);
        const bool isSurrogate = character >= 0xD800 && character <= 0xDFFF;
        if (character <= 0xFFFF && !isSurrogate) base::AppendCharacter(kept, character);
    }
    return kept;
}

}
