#pragma once

#include "app/effects/GraphicEffect.h"
#include "async/Task.h"
#include "base/Cancellation.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Curve.h"
#include "engine/render/ParticleSystem.h"

// What designers put on objects that glow, turn or give off sparks.

/// Shows its effect as long as it is switched on. No template has one yet.
class PermanentEffectBehaviour final : public engine::Component {
public:
    RECORD(PermanentEffectBehaviour)

private:
    void OnEnabled() override;
    void OnDisabled() override;

    GraphicEffect m_effect;
};

/// Turns its object all the time. No template has one yet.
class EffectTransformController final : public engine::Component {
public:
    RECORD(EffectTransformController)

private:
    void OnFrame() override;

    Vector3f m_axis = Vector3f::up;
    float m_speed = 360; // pi degrees a second
};

/// Lets lamps and fires flicker: their brightness follows a curve, again and again, with a flash now and then. No
/// template has one yet.
class Flicker final : public engine::Component {
public:
    RECORD(Flicker)

private:
    void OnStarted() override;
    void OnFrame() override;
    void FollowFlash();

    BXList<engine::Handle<engine::Renderer>> m_renderers;
    engine::Curve m_flickerCurve;
    float m_maxBrightnessDelta = 0.7f;        // of a flash
    float m_maxBrightnessDeltaFreaquence = 1; // seconds from one flash to the next, at the most
    float m_smoothDeltaTime = 0.1f;           // seconds in which one comes, and goes

    float m_currentFlickerTime = 0;
    float m_nextFlash = 0; // in seconds
    float m_flash = 0, m_flashTarget = 0, m_flashShare = 0;
    bool m_isFlashing = false, m_isRising = true;
};

// ---- Particles

/// Each play begins at the size that designers gave it. No template has one yet.
class ParticleEffectSizeSetter final : public engine::Component {
public:
    RECORD(ParticleEffectSizeSetter)

private:
    void OnCreated() override;
    void OnEnabled() override;

    engine::Handle<engine::ParticleSystem> m_system;
    float m_startSize = -1;
};

/// Can fade an effect out: the last particles go just when its object is switched off.
class ParticleEffectColorSetter final : public engine::Component {
public:
    /// `duration` is in seconds, of which some may have passed.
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

/// Draws all particles to one place, faster and faster.
class ParticleLinearController final : public engine::Component {
public:
    Duskel::Async::Task<> MoveTo(engine::Handle<engine::SceneObject> target, base::CancellationToken token);
    RECORD(ParticleLinearController)

private:
    engine::Handle<engine::ParticleSystem> _particleSystem;
    float _speed = 0.5f;
};

// ---- Animations

/// Plays all particles of the object with that path, when the event of a clip says so.
class EffectOnAnimation final : public engine::Component {
public:
    void PlayEffect(std::string_view path);
    RECORD(EffectOnAnimation)
};

/// Plays an animation when the event of a clip or button says so. No template has one yet.
class PlayAnimationFunction final : public engine::Component {
public:
    void PlayAnimation(std::string_view name) { GetObject().Get<engine::Animation>()->Play(name); }
    RECORD(PlayAnimationFunction)
};

/// Objects that look the same begin their state at different moments. No template has one yet.
class AnimationRandomizer final : public engine::Component {
public:
    RECORD(AnimationRandomizer)

private:
    void OnCreated() override;

    std::string _stateName;
    int32_t _layer = 0;
};

// ---- Seasons, and objects that need a moment

/// Wears another material at Christmas. No template has one yet.
class SnowEffectBehaviour final : public engine::Component {
public:
    RECORD(SnowEffectBehaviour)

private:
    void OnCreated() override;

    base::Ref<engine::Material> m_XmasMaterial;
};

/// Lets another component work for some frames, then switches it and the object off. No template has one yet.
class OneFrameObject final : public engine::Component {
public:
    RECORD(OneFrameObject)

private:
    void OnFrame() override;

    engine::Handle<engine::Component> m_behaviour;
    int32_t m_delayFrames = 100;
    int32_t m_counter = 0;
};

/// Marks what wants to be told when its effect is destroyed. No template has one yet.
class DestroyEffectNotifier final : public engine::Component {
public:
    RECORD(DestroyEffectNotifier)
};
