#pragma once

#include "core/math/Vector3f.h"
#include "engine/text/TextStyle.h"
#include "ui/texts/FontData.h"

namespace BX::Core::Engine {

/// The content and style of a text with a prerendered font.
struct SpriteTextData {
    base::Ref<FontData> Font;
    std::string Text;
    bool IsTranslate = false; ///< the text is a localisation key
    engine::Color Color;
    engine::Color Color2; ///< at the bottom of the characters, if UseGradient is set
    engine::Color Color3; ///< for the outline
    bool UseGradient = false;
    int32_t TextureGradient = 0; ///< the index of the gradient, for fonts with gradients
    bool NeedStroke = false;
    bool InlineStyling = false; ///< codes in the text change its colour, see SpriteTextGeomGen
    /// With a frame, where the text is inside it. Without one, on which side of the object's position the text is:
    /// UpperLeft is above the position and to the left of it.
    engine::TextAnchor Anchor = engine::TextAnchor::MiddleCenter;
    int32_t RenderLayer = 0;
    Vector3f Scale{1, 1, 1};        ///< the designed scale
    Vector3f CurrentScale{1, 1, 1}; ///< the scale at which the text fits into its frame
    bool Kerning = false;
    int32_t MaxChars = 16; ///< the maximum number of rendered characters
    /// The frame around the object's position, in pixels of the texture. Lines are wrapped at its width even if the
    /// frame is disabled.
    int32_t TextFrameWidth = 500, TextFrameHeight = 100;
    bool EnableTextFrame = false;
    float Spacing = 0, LineSpacing = 0; ///< added to the width of each character and the height of each line
    RECORD(SpriteTextData)
};

}
