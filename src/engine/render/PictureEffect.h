#pragma once

#include "engine/render/Material.h"
#include "engine/scene/Component.h"

namespace engine {

/// Darkens corners and gaps between objects, so that objects seem to touch the ground.
struct AmbientOcclusion {
    float Intensity = 0; // 0: off
    float Radius = 0.5f; // in metres
    int32_t SampleCount = 6;
    bool IsDownsampled = false;   // computed at half the resolution
    bool HasHighPrecision = true; // no artifacts at the edges of objects
    RECORD(AmbientOcclusion)
};

/// The complete picture of a camera, before it is shown.
class PostEffectTarget {
public:
    virtual ~PostEffectTarget() = default;
    /// Applies a material with the shader "Screen": "_MainTex", tinted with "_Color", is drawn over the picture.
    /// "_VignetteColor" covers the edges, and reaches further inwards the higher "_Vignette" (0 to 1) is.
    /// "_Desaturation" removes the colours.
    virtual void Apply(const Material& material) = 0;
    virtual void Blur(int32_t steps, float width) = 0;
    /// Adds light shafts where the sky is brighter than the threshold. They start from a point that is given in
    /// fractions of the picture's size, and may be outside the picture.
    virtual void AddShafts(Vector2f from, Color color, Color threshold, float length) = 0;
    /// Applies ambient occlusion. Perspective cameras only.
    virtual void ApplyAmbientOcclusion(const AmbientOcclusion& occlusion) = 0;
};

/// A component that changes the pictures of the camera on its object. Effects are applied in the order in which they
/// were added:
///
///     class HitEffect : public engine::Component, public engine::IPostEffect {
///         void OnPostProcess(engine::PostEffectTarget& picture) override { picture.Apply(*_redEdges); }
///     };
struct IPostEffect {
    virtual ~IPostEffect() = default;
    virtual void OnPostProcess(PostEffectTarget& picture) = 0;
};

class BlurEffect final : public Component, public IPostEffect {
public:
    int32_t Iterations = 3; // 0: no blur
    float Spread = 0.6f;
    RECORD(BlurEffect)

private:
    void OnPostProcess(PostEffectTarget& picture) override { picture.Blur(Iterations, Spread); }
};

class VignetteEffect final : public Component, public IPostEffect {
public:
    base::Ref<engine::Material> Material;
    RECORD(VignetteEffect)

private:
    void OnPostProcess(PostEffectTarget& picture) override {
        if (Material) picture.Apply(*Material);
    }
};

/// Light shafts from the sun of the atmosphere, while the camera looks towards it.
class SunShaftsEffect final : public Component, public IPostEffect {
public:
    engine::Color Color{1, 0.85f, 0.6f, 0.5f};
    engine::Color Threshold{0.75f, 0.75f, 0.75f, 1};
    float Length = 0.5f; // as a fraction of the distance to the sun in the picture
    RECORD(SunShaftsEffect)

private:
    void OnPostProcess(PostEffectTarget& picture) override;
};

}
