#pragma once

#include "base/Enum.h"
#include "engine/render/Font.h"
#include "engine/render/Material.h"

namespace engine {

/// Where a text lies in its room, or around its object's place when it has none. The row is a third of the number, the
/// column the rest.
ENUM(TextAnchor, int32_t, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
     LowerCenter, LowerRight)

/// How a text looks. Texts that players write are drawn without tags.
struct TextStyle {
    base::Ref<engine::Font> Font; // none: the usual one
    /// The game's own. Throws FileNotFoundException when the content lacks it.
    static base::Ref<engine::Font> UsualFont();
    /// Its "_Outline" is the width of an edge around the letters, up to a sixth of their size, and "_OutlineColor" its
    /// colour. None: no edge.
    base::Ref<engine::Material> Material;
    float Size = 24; // from line to line it is a fifth more
    engine::Color Color;
    std::optional<engine::Color> LowerColor; // at the letters' feet, when they change from colour to colour
    TextAnchor Anchor = TextAnchor::UpperLeft;
    float LineSpacing = 1;
    bool IsBold = false, IsItalic = false;
    bool HasTags = true;   // see MarkedText
    bool IsWrapped = true; // at the width of its room
    bool IsFitted = false; // what is too large for its room gets up to a fifth smaller, then it ends with "…"
    RECORD(TextStyle)
};

}
