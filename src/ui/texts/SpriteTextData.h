#pragma once

#include "core/math/Vector3f.h"
#include "engine/text/TextStyle.h"
#include "ui/texts/FontData.h"

namespace BX::Core::Engine {

/// What a text in a prepared font shows, and how.
struct SpriteTextData {
    base::Ref<FontData> Font;
    std::string Text;
    bool IsTranslate = false; ///< the text is the key of a translation
    engine::Color Color;
    engine::Color Color2; ///< at the letters' feet, with UseGradient
    engine::Color Color3; ///< of the outline
    bool UseGradient = false;
    int32_t TextureGradient = 0; ///< the row, in fonts with gradients
    bool NeedStroke = false;
    bool InlineStyling = false; ///< see SpriteTextGeomGen
    engine::TextAnchor Anchor = engine::TextAnchor::MiddleCenter;
    int32_t RenderLayer = 0;
    Vector3f Scale{1, 1, 1};        ///< as designed
    Vector3f CurrentScale{1, 1, 1}; ///< as it fits the frame
    bool Kerning = false;
    int32_t MaxChars = 16; ///< how many letters are drawn
    /// Around the object's place, in pixels of the texture. Lines wrap at its width even where it isn't enabled.
    int32_t TextFrameWidth = 500, TextFrameHeight = 100;
    bool EnableTextFrame = false;
    float Spacing = 0, LineSpacing = 0; ///< added to each letter and line
    RECORD(SpriteTextData)
};

}
