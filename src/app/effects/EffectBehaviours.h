#pragma once

#include "app/effects/GraphicEffect.h"
#include "async/Task.h"
#include "base/Cancellation.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Curve.h"
#include "engine/render/ParticleSystem.h"

// Components that designers add to objects that glow, rotate or emit particles.

/// Plays its effect while it is enabled. Not used by any template yet.
class PermanentEffectBehaviour final : public engine::Component {
public:
    RECORD(PermanentEffectBehaviour)

private:
    void OnEnabled() override;
    void OnDisabled() override;

    GraphicEffect m_effect;
};

/// Rotates its object continuously. Not used by any template yet.
class EffectTransformController final : public engine::Component {
public:
    RECORD(EffectTransformController)

private:
    void OnFrame() override;

    Vector3f m_axis = Vector3f::up;
    float m_speed = 360; // not in degrees per second: a value of 360 means 3.14 degrees per second
};

/// Makes lamps and fires flicker: their brightness follows a curve in a loop, with random flashes. Not used by any
/// template yet.
class Flicker final : public engine::Component {
public:
    RECORD(Flicker)

private:
    void OnStarted() override;
    void OnFrame() override;
    void UpdateFlash();

    BXList<engine::Handle<engine::Renderer>> m_renderers;
    engine::Curve m_flickerCurve;
    float m_maxBrightnessDelta = 0.7f;        // of a flash
    float m_maxBrightnessDeltaFreaquence = 1; // maximum number of seconds between two flashes
    float m_smoothDeltaTime = 0.1f;           // seconds for fading a flash in, and out

    float m_currentFlickerTime = 0;
    float m_nextFlash = 0; // seconds until the next flash
    float m_flash = 0, m_flashTarget = 0, m_flashProgress = 0;
    bool m_isFlashing = false, m_isRising = true;
};

// ---- Particles

/// Whenever the effect is enabled, restores the particle size that designers have set. Not used by any template yet.
class ParticleEffectSizeSetter final : public engine::Component {
public:
    RECORD(ParticleEffectSizeSetter)

private:
    void OnCreated() override;
    void OnEnabled() override;

    engine::Handle<engine::ParticleSystem> m_system;
    float m_startSize = -1;
};

/// Can fade out an effect, so that the last particles disappear just when its object is disabled.
class ParticleEffectColorSetter final : public engine::Component {
public:
    /// Both times are in seconds. `elapsedFadeTime` is the part of `duration` that has already passed.
    void FadeOut(float duration, float elapsedFadeTime);
    RECORD(ParticleEffectColorSetter)

private:
    struct System {
        engine::Handle<engine::ParticleSystem> Particles;
        engine::Color StartColor;
    };
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    BXList<System> m_systems;
    std::optional<double> m_fadingStartTime;
    float m_fadingDuration = 0;
};

/// Moves all particles to one position with increasing speed.
class ParticleLinearController final : public engine::Component {
public:
    Duskel::Async::Task<> MoveTo(engine::Handle<engine::SceneObject> target, base::CancellationToken token);
    RECORD(ParticleLinearController)

private:
    engine::Handle<engine::ParticleSystem> _particleSystem;
    float _speed = 0.5f;
};

// ---- Animations

/// Plays all particle systems of the object at a path. Called by animation events. Not used by any template yet.
class EffectOnAnimation final : public engine::Component {
public:
    void PlayEffect(std::string_view path);
    RECORD(EffectOnAnimation)
};

/// Plays an animation. Called by animation events and buttons. Not used by any template yet.
class PlayAnimationFunction final : public engine::Component {
public:
    void PlayAnimation(std::string_view name) { GetObject().Get<engine::Animation>()->Play(name); }
    RECORD(PlayAnimationFunction)
};

/// Starts an animation state at a random time, so that identical objects aren't synchronised. Not used by any template
/// yet.
class AnimationRandomizer final : public engine::Component {
public:
    RECORD(AnimationRandomizer)

private:
    void OnCreated() override;

    std::string _stateName;
    int32_t _layer = 0;
};

// ---- Others

/// Uses another material at Christmas. Not used by any template yet.
class SnowEffectBehaviour final : public engine::Component {
public:
    RECORD(SnowEffectBehaviour)

private:
    void OnCreated() override;

    base::Ref<engine::Material> m_XmasMaterial;
};

/// Enables another component for some frames, then disables it and the object. Not used by any template yet.
class OneFrameObject final : public engine::Component {
public:
    RECORD(OneFrameObject)

private:
    void OnFrame() override;

    engine::Handle<engine::Component> m_behaviour;
    int32_t m_delayFrames = 100;
    int32_t m_counter = 0;
};

/// For objects that want to be notified when their effect is destroyed. Has no function yet.
class DestroyEffectNotifier final : public engine::Component {
public:
    RECORD(DestroyEffectNotifier)
};
