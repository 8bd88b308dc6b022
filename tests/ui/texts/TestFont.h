#pragma once

#include "ui/texts/FontData.h"

namespace BX::Core::Engine {

/// All letters are 2 units wide, and lines are 12 units high.
inline base::Ref<FontData> MakeTestFont() {
    auto font = base::Make<FontData>();
    font->TexelSize = {1, 1};
    font->LineHeight = 12;
    font->Chars.resize(128);
    for (auto& letter : font->Chars) letter = FontChar{.P0 = {0, 10}, .P1 = {2, 0}, .Advance = 2};
    return font;
}

}
