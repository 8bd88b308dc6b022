#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Color.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

/// The characters of a text and the formatting of its tags: <b>, <i>, <size=30>, and <color=red> or <color=#RRGGBB>,
/// optionally with two more digits for the opacity; <#RRGGBB> is a short form. <gradient="name"> uses the colours of a
/// TextGradient. <font="name" material="name"> uses the outline colour of a material in "materials/", but doesn't
/// change the font. A tag applies until it is closed, as with </b>, or until the end of the text. Anything else is
/// plain text.
struct ParsedText {
    /// How characters differ from the text's default style.
    struct Look {
        std::optional<engine::Color> Color, LowerColor, EdgeColor;
        std::optional<float> Size;
        bool IsBold = false, IsItalic = false;
    };

    std::u32string Letters;
    std::vector<int32_t> Units;        // each character's UTF-16 position in the text with tags, then the text's end
    std::vector<uint32_t> LookIndices; // an index into Looks for each character
    std::vector<Look> Looks{Look{}};   // the first is for text outside of tags

    /// Replaces the content, reusing its memory. If `hasTags` is false, as for text written by players, tags are
    /// treated as plain text.
    void Set(std::string_view text, bool hasTags);
    static ParsedText Read(std::string_view text);
    /// Escapes text written by players, so that it can be inserted into a text with tags.
    static std::string Escape(std::string_view text);
};

/// A colour gradient for text, stored in "gradients/" under its name.
struct TextGradient : Asset {
    Color Upper, Lower;
    RECORD(TextGradient)
};

}
