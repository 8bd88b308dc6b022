#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "core/events/Event.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

/// On a water surface: shows reflections and what is under water, depending on its mode. A camera renders each of them
/// just before the surface is drawn. Simple water only uses its shader.
class Water final : public engine::Component {
public:
    using WaterMode = ::WaterMode;

    /// A texture that the surface needs, and the camera that renders it.
    class WaterEffectSettings {
    public:
        void Init(const Water& water, WaterMode mode);
        void DeInit();
        bool IsInited() const noexcept { return bool(m_camera); }
        engine::Camera& Camera() const { return *m_camera; }
        RECORD(WaterEffectSettings)

        float clipPlaneOffset = 0.07f;      // above the surface; objects up to there count as under water
        float nearPlane = 1, farPlane = 10; // no effect: the projection is that of the camera that sees the surface
        int32_t textureSize = 512;          // width and height in pixels
        engine::LayerMask layer{~0u};       // rendered layers

    private:
        engine::Handle<engine::Camera> m_camera;
    };

    class WaterReflectionSettings final : public WaterEffectSettings {
    public:
        void Init(const Water& water);
        RECORD(WaterReflectionSettings)

        engine::Color SkyboxColor; // tints the reflected sky
    };

    WaterMode Mode() const noexcept { return m_waterMode; }
    void Init(WaterMode mode);
    void Init();
    void DeInit();
    void ReInit();
    /// The reflected layers.
    engine::LayerMask ReflectionLayers() const noexcept { return m_reflection.layer; }
    void SetReflectionLayers(engine::LayerMask layers);
    /// Adds nothing, despite its name: removes all other layers from the reflection.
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
    bool m_disablePixelLights = true; // in the reflection

    engine::Handle<engine::Renderer> m_renderer;
    bool m_isInsideWater = false; // true while its own cameras draw, which also see the surface
    ViewSubscriptions m_subscriptions;
};
