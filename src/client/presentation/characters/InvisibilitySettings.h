#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Color.h"

/// The look of invisible characters. Made by designers.
struct InvisibilitySettings final : engine::Asset {
    // How visible they are, for their own team and for the other one, while they are hidden and while they are
    // detected.
    float AllyInvisibleAlpha = 0.5f;
    float EnemyInvisibleAlpha = 0;
    float AllyDetectedAlpha = 0.8f;
    float EnemyDetectedAlpha = 0.6f;
    // Their rim light.
    engine::Color AllyColor{0.35f, 0.6f, 1, 0.8f};
    engine::Color EnemyColor{1, 0.3f, 0.25f, 0.8f};
    float RimPower = 2;
    RECORD(InvisibilitySettings)
};
