#pragma once

#include "app/texts/Numbers.h"
#include "base/Format.h"
#include "core/collections/BXDictionary.h"

#include <optional>
#include <vector>

namespace BX::Core::Engine {

/// Functions for displayed texts.
struct StringExt {
    /// Returns the text with this ID in the language of the user interface, or ">id<" if there is none.
    static std::string Translate(std::string_view id);
    static bool HasTranslate(std::string_view id);

    /// Replaces "{0}", "{1}" and so on with the arguments. Arguments are inserted literally, even if they contain
    /// placeholders, and placeholders without an argument are kept. Numbers are formatted for players, so pass years,
    /// IDs and the like as strings.
    template <class... A> static std::string SetMessageArgs(std::string_view text, const A&... arguments) {
        return Fill(text, {ToDisplayText(arguments)...});
    }
    static std::string Fill(std::string_view text, const std::vector<std::string>& arguments);

    /// Parses the part of a URL after "?" into values by key. A value without "KEY=" gets an empty key. Throws
    /// ArgumentException if a key occurs twice.
    static BXDictionary<std::string, std::string> ParseQueryString(std::string_view query);

    template <class T> static std::string ToDisplayText(const T& argument) {
        if constexpr (std::is_floating_point_v<T>)
            return Numbers::LocalizeDecimalPoint(base::ToText(argument));
        else if constexpr (std::integral<T> && !std::same_as<T, bool>)
            return Numbers::FormatGrouped(argument);
        else
            return base::ToText(argument);
    }

    static std::string_view DeletePrefix(std::string_view text, std::string_view prefix);
    static std::string_view DeleteSuffix(std::string_view text, std::string_view suffix);
    static std::string_view GetFirstLine(std::string_view text) { return text.substr(0, text.find('\n')); }
    /// Removes characters that need two UTF-16 code units, such as emoji.
    static std::string RemoveSurrogatePairs(std::string_view text);
};

}

using BX::Core::Engine::StringExt;
