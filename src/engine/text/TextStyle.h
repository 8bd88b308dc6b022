#pragma once

#include "base/Enum.h"
#include "engine/render/Font.h"
#include "engine/render/Material.h"

namespace engine {

/// The alignment of a text in its area, or relative to its object if it has no area. The value divided by three is the
/// row, and the remainder the column.
ENUM(TextAnchor, int32_t, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
     LowerCenter, LowerRight)

/// The style of a text. Text written by players must be escaped with ParsedText::Escape, unless HasTags is false.
struct TextStyle {
    base::Ref<engine::Font> Font; // null: the default font
    /// The default font of the game. Throws FileNotFoundException if the content doesn't contain it.
    static base::Ref<engine::Font> DefaultFont();
    /// Defines the outline: "_Outline" is its width, up to 13% of the font size, and "_OutlineColor" its colour. Null:
    /// no outline.
    base::Ref<engine::Material> Material;
    float Size = 24; // the line height is 20% more
    engine::Color Color;
    std::optional<engine::Color> LowerColor; // the colour at the bottom of the letters, for a gradient
    TextAnchor Anchor = TextAnchor::UpperLeft;
    float LineSpacing = 1;
    bool IsBold = false, IsItalic = false;
    bool HasTags = true;   // see ParsedText
    bool IsWrapped = true; // at the width of its area
    bool IsFitted = false; // if necessary, the text shrinks by up to 20%, and the rest is cut off with "…"
    RECORD(TextStyle)
};

}
