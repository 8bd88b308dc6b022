#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"

/// A part of an arena that looks another way where the quality of shaders is low: a component.
struct IDynamicMaterial {
    virtual ~IDynamicMaterial() = default;
    virtual void SetMaterialByShaderQuality(ShaderQuality quality) = 0;
};

/// Fits the arena to what the player's quality settings allow, and gives its flags their colours.
struct BattleLocationRenderer {
    static void Init();
    static void DeInit();
};
