#pragma once

#include "engine/device/Screen.h"

struct SplashScreenUtils {
    static constexpr float TargetRatio = 1.7777778f;

    /// By how much a picture of 16:9 must grow to fill the screen: 1, or more for a wider one.
    static float SplashScreenCoef() {
        const Vector2i size = engine::Screen::Current().Size();
        return std::max(1.0f, static_cast<float>(size.X) / static_cast<float>(size.Y) / TargetRatio);
    }
};
