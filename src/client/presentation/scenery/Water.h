#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

/// On a surface of water: shows what the water mirrors and what lies in it, as far as its mode asks for that. For each
/// of the two a camera draws a picture just before the surface is drawn. Simple water is left to its shader.
class Water final : public engine::Component {
public:
    using WaterMode = ::WaterMode;

    /// A picture that the surface needs.
    class WaterEffectSettings {
    public:
        void Init(const Water& water, WaterMode mode);
        void DeInit();
        bool IsInited() const noexcept { return bool(m_camera); }
        engine::Camera& Camera() const { return *m_camera; }
        RECORD(WaterEffectSettings)

        float clipPlaneOffset = 0.07f;      // above the surface; things there count as lying in it
        float nearPlane = 1, farPlane = 10; // until it first draws: then it sees what the surface's camera sees
        int32_t textureSize = 512;          // in pixels, on each side
        engine::LayerMask layer{~0u};       // that is seen in it

    private:
        engine::Handle<engine::Camera> m_camera;
    };

    class WaterReflectionSettings final : public WaterEffectSettings {
    public:
        void Init(const Water& water);
        RECORD(WaterReflectionSettings)

        engine::Color SkyboxColor; // of the mirrored sky, over its own colours
    };

    WaterMode Mode() const noexcept { return m_waterMode; }
    void Init(WaterMode mode);
    void Init();
    void DeInit();
    void ReInit();
    /// What it mirrors.
    engine::LayerMask ReflectionLayers() const noexcept { return m_reflection.layer; }
    void SetReflectionLayers(engine::LayerMask layers);
    /// Leaves only these of the layers that the water mirrors.
    void AddReflectionLayers(engine::LayerMask layerMask) {
        SetReflectionLayers({m_reflection.layer.Bits & layerMask.Bits});
    }
    RECORD(Water)

private:
    void OnDestroyed() override;
    void OnWillBeDrawn(engine::Camera& camera);
    void DrawReflection(const engine::Camera& camera) const;
    void DrawRefraction(const engine::Camera& camera) const;

    WaterMode m_waterMode = WaterMode::Simple;
    WaterReflectionSettings m_reflection;
    WaterEffectSettings m_refraction;
    bool m_disablePixelLights = true; // in what it mirrors

    engine::Handle<engine::Renderer> m_renderer;
    bool m_isInsideWater = false; // its own cameras see it too
    ViewSubscriptions m_subscriptions;
};
