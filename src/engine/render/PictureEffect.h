#pragma once

#include "engine/render/Material.h"
#include "engine/scene/Component.h"

namespace engine {

/// How dark it gets where things come close to each other, so that they stand on the ground.
struct AmbientOcclusion {
    float Intensity = 0; // 0: no darker
    float Radius = 0.5f; // how far off it is noticed, in metres
    int32_t SampleCount = 6;
    bool IsDownsampled = false;   // worked out for every second pixel
    bool HasHighPrecision = true; // clean at the edges of things
    RECORD(AmbientOcclusion)
};

/// The picture of a camera, when everything in it is drawn and before it is shown.
class FinishedPicture {
public:
    virtual ~FinishedPicture() = default;
    /// Changes it as the values of a material with the shader "Screen" say: "_MainTex" lies above it in "_Color";
    /// "_Vignette" (0 to 1) of "_VignetteColor" comes in from the edges; "_Desaturation" takes its colours.
    virtual void Through(const Material& material) = 0;
    virtual void Blur(int32_t steps, float width) = 0;
    /// Light streams from where the sky is brighter than the threshold, around a point of the picture, from 0 to 1.
    virtual void AddShafts(Vector2f from, Color color, Color threshold, float length) = 0;
    /// Darkens corners. Only for cameras with perspective.
    virtual void Shade(const AmbientOcclusion& occlusion) = 0;
};

/// A component on the object of a camera that changes its pictures, in the order in which they were added:
///
///     class HitEffect : public engine::Component, public engine::IPictureEffect {
///         void OnPicture(engine::FinishedPicture& picture) override { picture.Through(*_redEdges); }
struct IPictureEffect {
    virtual ~IPictureEffect() = default;
    virtual void OnPicture(FinishedPicture& picture) = 0;
};

class BlurEffect final : public Component, public IPictureEffect {
public:
    int32_t Iterations = 3; // 0: it is clear
    float Spread = 0.6f;
    RECORD(BlurEffect)

private:
    void OnPicture(FinishedPicture& picture) override { picture.Blur(Iterations, Spread); }
};

class VignetteEffect final : public Component, public IPictureEffect {
public:
    base::Ref<engine::Material> Material;
    RECORD(VignetteEffect)

private:
    void OnPicture(FinishedPicture& picture) override {
        if (Material) picture.Through(*Material);
    }
};

/// From the sun of the atmosphere, as long as the camera looks its way.
class SunShaftsEffect final : public Component, public IPictureEffect {
public:
    engine::Color Color{1, 0.85f, 0.6f, 0.5f};
    engine::Color Threshold{0.75f, 0.75f, 0.75f, 1};
    float Length = 0.5f; // as a share of the way to the sun
    RECORD(SunShaftsEffect)

private:
    void OnPicture(FinishedPicture& picture) override;
};

}
