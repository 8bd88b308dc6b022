#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Color.h"

/// How fighters look whom their enemies can't see. Made by designers.
struct InvisibilitySettings final : engine::Asset {
    // How much of them is seen, by their own team and by the other, while they are hidden and while they are detected.
    float AllyInvisibleAlpha = 0.5f;
    float EnemyInvisibleAlpha = 0;
    float AllyDetectedAlpha = 0.8f;
    float EnemyDetectedAlpha = 0.6f;
    // The light on their edges.
    engine::Color AllyColor{0.35f, 0.6f, 1, 0.8f};
    engine::Color EnemyColor{1, 0.3f, 0.25f, 0.8f};
    float RimPower = 2;
    RECORD(InvisibilitySettings)
};
