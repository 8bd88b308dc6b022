#pragma once

#include "engine/render/PictureEffect.h"

namespace engine {

/// The effects that are applied to each frame after the scene has been drawn. Made by designers:
///
///     { "type": "PostProcessingProfile", "AmbientOcclusion": { "Intensity": 0.8 }, "Look": "res:materials/evening" }
class PostProcessingProfile final : public Asset {
public:
    engine::AmbientOcclusion AmbientOcclusion;
    base::Ref<Material> Look; // with the shader "Screen"; null: no change
    RECORD(PostProcessingProfile)
};

class PostProcessing final : public Component, public IPostEffect {
public:
    base::Ref<PostProcessingProfile> Profile;
    RECORD(PostProcessing)

private:
    void OnPostProcess(PostEffectTarget& picture) override;
};

}
