#pragma once

#include "engine/device/Screen.h"

struct SplashScreenUtils {
    static constexpr float TargetRatio = 1.7777778f;

    /// The factor by which a 16:9 picture must be enlarged to fill the screen: more than 1 if the screen is wider.
    static float SplashScreenCoef() {
        const Vector2i size = engine::Screen::Current().Size();
        return std::max(1.0f, static_cast<float>(size.X) / static_cast<float>(size.Y) / TargetRatio);
    }
};
