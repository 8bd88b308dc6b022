#pragma once

#include "engine/render/Atmosphere.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

// Components that designers add to scenes to make them livelier or faster.

/// Replaces an object with a simpler one while the battle's camera is far away. The BattleRenderer ticks it.
class OptimizeGeometrySwitcher final : public engine::Component {
public:
    void Tick();
    const engine::Handle<engine::SceneObject>& OptimizeGeometry() const noexcept { return m_optimizeGeometry; }
    const engine::Handle<engine::SceneObject>& NormalGeometry() const noexcept { return m_normalGeometry; }
    RECORD(OptimizeGeometrySwitcher)

private:
    float m_distance = 25;
    engine::Handle<engine::SceneObject> m_optimizeGeometry, m_normalGeometry;
};

/// Its camera sees through fog. Not used by any template yet.
class FogDisabler final : public engine::Component {
public:
    RECORD(FogDisabler)

private:
    void OnEnabled() override { GetObject().Get<engine::Camera>()->HasFog = false; }
    void OnDisabled() override { GetObject().Get<engine::Camera>()->HasFog = true; }
};

/// Makes a light flicker from key to key, or pulse evenly.
class LightDynamicController final : public engine::Component {
public:
    /// Added to the original values of the light.
    struct KeyFrame {
        float m_length = 0.1f; // until the next key, in seconds
        float m_intensityShift = 10;
        engine::Color m_color;
        Vector3f m_shift;
        RECORD(KeyFrame)
    };
    RECORD(LightDynamicController)

private:
    void OnStarted() override;
    void OnFrame() override;
    void AnimateKeys();

    bool m_sin = false; // pulses evenly, and ignores the keys
    float m_period = 4, m_intensityAverage = 1.05f, m_intensityRadius = 0.7f;
    BXList<KeyFrame> m_keys;

    engine::Handle<engine::Light> m_light;
    KeyFrame m_startOptions; // the original values
    int32_t m_activeFrame = 0;
    float m_timePassed = 0;
};
