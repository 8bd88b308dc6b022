#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"

/// A component for a part of an arena that looks different at low shader quality.
struct IDynamicMaterial {
    virtual ~IDynamicMaterial() = default;
    virtual void SetMaterialByShaderQuality(ShaderQuality quality) = 0;
};

/// Adapts the arena to the player's quality settings, and colours its flags.
struct BattleLocationRenderer {
    static void Init();
    static void DeInit();
};
