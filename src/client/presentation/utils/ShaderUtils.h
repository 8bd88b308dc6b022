#pragma once

#include "engine/render/PropertyBlock.h"

/// IDs of shader properties, looked up once.
struct ShaderUtils {
    using Key = engine::PropertyBlock::Key;
    static inline const Key ReflectionTexID = "_ReflectionTex", RampTextureID = "_Ramp",
                            FresnelColorID = "_FresnelColor", EmissionColorID = "_EmissionColor",
                            OutlineColorID = "_OutlineColor", OutlineID = "_Outline", TeamColorID = "_TeamColor",
                            ColorID = "_Color", TintColorID = "_TintColor", DissolveValueID = "_DissolveValue",
                            AlphaID = "_Alpha", RimColorID = "_RimColor", RimPowerID = "_RimPow",
                            DesaturationID = "_Desaturation", CutoffID = "_Cutoff", MainTexID = "_MainTex",
                            InvFadeID = "_InvFade", PowerID = "_Power", GainID = "_Gain", LerpID = "_Lerp";
};
