#pragma once

#include "app/texts/Numbers.h"
#include "base/Format.h"
#include "core/collections/BXDictionary.h"

#include <optional>
#include <vector>

namespace BX::Core::Engine {

/// Work on texts that are shown.
struct StringExt {
    /// The text with this id in the language of the interface; ">id<" when there is none.
    static std::string Translate(std::string_view id);
    static bool HasTranslate(std::string_view id);

    /// Fills "{0}", "{1}" and so on. What an argument says stays as it is, even if it reads like such a place; places
    /// without an argument stay too. Numbers are written as players read them: what names something instead, such as a
    /// year or an id, comes as a text.
    template <class... A> static std::string SetMessageArgs(std::string_view text, const A&... arguments) {
        return Fill(text, {Shown(arguments)...});
    }
    static std::string Fill(std::string_view text, const std::vector<std::string>& arguments);

    /// The values in the part of a URL behind "?", by their keys. A part without "=" has the empty key. Throws
    /// ArgumentException for a key that comes twice.
    static BXDictionary<std::string, std::string> ParseQueryString(std::string_view query);

    template <class T> static std::string Shown(const T& argument) {
        if constexpr (std::is_floating_point_v<T>)
            return Numbers::Localized(base::ToText(argument));
        else if constexpr (std::integral<T> && !std::same_as<T, bool>)
            return Numbers::Grouped(argument);
        else
            return base::ToText(argument);
    }

    static std::string_view DeletePrefix(std::string_view text, std::string_view prefix);
    static std::string_view DeleteSuffix(std::string_view text, std::string_view suffix);
    static std::string_view GetFirstLine(std::string_view text) { return text.substr(0, text.find('\n')); }
    /// The text without the characters that need two units in UTF-16: emoji, for example.
    static std::string RemoveSurrogatePairs(std::string_view text);
};

}

using BX::Core::Engine::StringExt;
