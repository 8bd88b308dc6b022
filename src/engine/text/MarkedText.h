#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Color.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

/// The letters of a text, and what its tags say about them: <b>, <i>, <size=30>, and <color=red> or <color=#RRGGBB>,
/// which may have two more digits for the opacity and is the same as <#RRGGBB>. <gradient="name"> gives the colours of
/// a TextGradient, and <font="name" material="name"> the colour of edges in a material below "materials/"; the font
/// stays that of the text. A tag holds until its end, </b>, or until that of the text. What is none of these is text.
struct MarkedText {
    /// How letters differ from the rest of the text.
    struct Look {
        std::optional<engine::Color> Color, LowerColor, EdgeColor;
        std::optional<float> Size;
        bool IsBold = false, IsItalic = false;
    };

    std::u32string Letters;
    std::vector<int32_t> Units;   // where each begins in the text with its tags, in UTF-16 units, then the text's end
    std::vector<uint32_t> LookOf; // for each letter, a place in Looks
    std::vector<Look> Looks{Look{}}; // the first is that outside of all tags

    /// Takes the place of what was there, in its memory. Without tags, as for what players write, all of it is text.
    void Set(std::string_view text, bool hasTags);
    static MarkedText Read(std::string_view text);
    /// Makes what players write a part of a text with tags: nothing in it becomes one.
    static std::string Quote(std::string_view text);
};

/// Letters that change from colour to colour, for several texts: "gradients/" and its name is the path.
struct TextGradient : Asset {
    Color Upper, Lower;
    RECORD(TextGradient)
};

}
