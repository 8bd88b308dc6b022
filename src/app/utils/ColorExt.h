#pragma once

#include "engine/scene/Color.h"

struct ColorExt {
    static constexpr engine::Color SetAlpha(engine::Color color, float alpha) {
        return {color.Red, color.Green, color.Blue, alpha};
    }
    static constexpr engine::Color WithoutAlpha(engine::Color color) { return SetAlpha(color, 0); }
    static uint8_t ToByte(float part);
    /// The colour as text tags need it, such as "#FF7F00FF".
    static std::string ToHtmlString(engine::Color color);
};
