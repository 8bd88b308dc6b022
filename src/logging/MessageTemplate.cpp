/*
 * Splits message templates into literal text and placeholders and pairs the placeholders with the
 * logged values. The pieces are views, so the template must outlive them, whereas bound properties
 * own their names and values.
 */
#include "logging/MessageTemplate.h"

#include <charconv>

namespace Aldermoor::Logging {

namespace {
bool IsNameCharacter(char c) {
    return c == '_' || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

template <class T> bool ParseNumber(std::string_view text, T& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Parsing stops at the first unsuitable character, so the end is compared to reject text such
    // as "12x".
    return error == std::errc() && end == text.data() + text.size();
}

/// Parses a placeholder with its braces. Returns literal text if it isn't valid.
TemplatePiece ParsePlaceholder(std::string_view text) {
    TemplatePiece placeholder{text};
    std::string_view inner = text.substr(1, text.size() - 2);
    // The format is split off before the width, so it may contain commas: "{Value,-10:0,0}" gives
    // the format "0,0", the width -10 and the name "Value".
    if (const size_t colon = inner.find(':'); colon != inner.npos) {
        placeholder.Format = inner.substr(colon + 1);
        inner = inner.substr(0, colon);
    }
    if (const size_t comma = inner.find(','); comma != inner.npos) {
        if (!ParseNumber(inner.substr(comma + 1), placeholder.Width)) return {text};
        inner = inner.substr(0, comma);
    }
    if (inner.starts_with('@') || inner.starts_with('$')) inner.remove_prefix(1); // these prefixes have no effect
    // An empty name passes this check, but "{}" then counts as literal text because its Name is
    // empty.
    if (!std::ranges::all_of(inner, IsNameCharacter)) return {text};
    placeholder.Name = inner;
    return placeholder;
}

std::optional<size_t> PlaceholderIndex(const TemplatePiece& placeholder) {
    size_t number = 0;
    return ParseNumber(placeholder.Name, number) ? std::optional(number) : std::nullopt;
}
}

std::string TemplatePiece::Align(std::string text) const {
    const size_t width = static_cast<size_t>(std::abs(Width));
    // With a width of 5, "ab" gets three spaces in front, and with -5 three behind. Longer text
    // isn't cut.
    if (text.size() < width) text.insert(Width < 0 ? text.size() : 0, width - text.size(), ' ');
    return text;
}

std::vector<TemplatePiece> ParseTemplate(std::string_view text) {
    std::vector<TemplatePiece> pieces;
    pieces.reserve(8);
    while (!text.empty()) {
        const size_t brace = text.find_first_of("{}");
        const bool doubled = brace == 0 && text.size() > 1 && text[1] == text[0];
        // Only the next brace can close a placeholder. In "{a{B}", the first brace is thus literal
        // text, followed by "a" and the placeholder {B}.
        const size_t end = brace == 0 && text[0] == '{' ? text.find_first_of("{}", 1) : text.npos;
        const bool closed = end != text.npos && text[end] == '}';
        if (brace != 0)
            pieces.push_back({text.substr(0, brace)});
        else
            pieces.push_back(closed && !doubled ? ParsePlaceholder(text.substr(0, end + 1))
                                                : TemplatePiece{text.substr(0, 1)});
        // For "{{", the piece holds one brace and two characters are removed. At least one
        // character goes in each round, so the loop ends.
        text.remove_prefix(pieces.back().Text.size() + doubled);
    }
    return pieces;
}

std::vector<LogProperty> BindProperties(std::string_view messageTemplate, std::span<const LogValue> values) {
    std::vector<LogProperty> properties;
    if (values.empty()) return properties;
    std::vector<TemplatePiece> placeholders = ParseTemplate(messageTemplate);
    std::erase_if(placeholders, [](const TemplatePiece& piece) { return piece.Name.empty(); });
    // A single name that isn't a number switches all placeholders to assignment in order. With the
    // values x and y, "{1} {0}" gives 1 = y and 0 = x, but "{A} {0}" gives A = x and 0 = y.
    const bool numbered = std::ranges::all_of(
        placeholders, [](const TemplatePiece& placeholder) { return PlaceholderIndex(placeholder).has_value(); });
    // Placeholders beyond the last value get no property, and surplus values are ignored.
    for (size_t i = 0; i < placeholders.size(); ++i)
        if (const size_t index = numbered ? *PlaceholderIndex(placeholders[i]) : i; index < values.size())
            properties.push_back({std::string(placeholders[i].Name), values[index]});
    return properties;
}

}
