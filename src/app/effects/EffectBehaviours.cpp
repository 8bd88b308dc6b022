/*
 * Holds independent components that change brightness, rotation, particles, materials or
 * animations when the engine calls them. Where a particle effect must be reusable, OnCreated
 * remembers the initial values and OnEnabled puts them back. Gradual changes advance by the frame
 * time in OnFrame, except in MoveTo, a coroutine that waits for an update after each step.
 */
#include "app/effects/EffectBehaviours.h"

#include "app/launch/ZRApplication.h"
#include "app/singletons/EngineAsync.h"
#include "app/utils/ColorExt.h"
#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "engine/animation/StateMachine.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"

using BX::Core::RandomUtils;
using engine::Inactive;
using engine::ParticleSystem;
using engine::Time;

DESCRIBE(PermanentEffectBehaviour, Base<engine::Component>, m_effect)
DESCRIBE(EffectTransformController, Base<engine::Component>, m_axis, m_speed)
DESCRIBE(Flicker, Base<engine::Component>, m_renderers, m_flickerCurve, m_maxBrightnessDelta,
         m_maxBrightnessDeltaFreaquence, m_smoothDeltaTime)
DESCRIBE(ParticleEffectSizeSetter, Base<engine::Component>)
DESCRIBE(ParticleEffectColorSetter, Base<engine::Component>)
DESCRIBE(ParticleLinearController, Base<engine::Component>, _particleSystem, _speed)
DESCRIBE(EffectOnAnimation, Base<engine::Component>, OPERATION(PlayEffect))
DESCRIBE(PlayAnimationFunction, Base<engine::Component>, OPERATION(PlayAnimation))
DESCRIBE(AnimationRandomizer, Base<engine::Component>, _stateName, _layer)
DESCRIBE(SnowEffectBehaviour, Base<engine::Component>, m_XmasMaterial)
DESCRIBE(OneFrameObject, Base<engine::Component>, m_behaviour, m_delayFrames)
DESCRIBE(DestroyEffectNotifier, Base<engine::Component>)

void PermanentEffectBehaviour::OnEnabled() {
    // Init and DeInit form a pair around each enabled period, with playing and stopping between
    // them.
    m_effect.Init();
    m_effect.PlayEffectInPos();
}
void PermanentEffectBehaviour::OnDisabled() {
    if (ZRApplication::IsQuitting()) return;
    m_effect.StopEffects();
    m_effect.DeInit();
}

void EffectTransformController::OnFrame() {
    // A speed of 360 means 3.14 degrees per second.
    const float angle = m_speed * Time::FrameTime() * std::numbers::pi_v<float> / 360;
    // At a speed of 360, a frame of 0.02 seconds turns the object by about 0.063 degrees.
    GetObject().SetLocalRotation(GetObject().LocalRotation() * Quaternion::AngleAxis(angle, m_axis));
}

// ---- Flickering

void Flicker::OnStarted() {
    for (const auto& renderer : m_renderers) {
        // One renderer without a material or without the property is enough to give up flickering
        // for all of them.
        if (renderer->FirstMaterial() && renderer->FirstMaterial()->HasProperty("_Brightness")) continue;
        BX::Core::Assert::Throw("Your shader have not _Brightness property");
        return SetOn(false);
    }
    m_nextFlash = RandomUtils::GetRandomNumber(0.0f, m_maxBrightnessDeltaFreaquence);
}

void Flicker::OnFrame() {
    m_currentFlickerTime += Time::FrameTime();
    // The curve's last key sets the length of the loop. Time beyond it is dropped: with a length
    // of 2, 2.01 becomes 0.
    if (m_currentFlickerTime > m_flickerCurve.Last().Time) m_currentFlickerTime = 0;
    UpdateFlash();
    static const engine::PropertyBlock::Key brightness = "_Brightness";
    for (const auto& renderer : m_renderers)
        renderer->Block().SetNumber(brightness, m_flickerCurve.At(m_currentFlickerTime) + m_flash);
}

void Flicker::UpdateFlash() {
    // The countdown also runs during a flash, so the random time is measured from the start of one
    // flash to the next. If it runs out early, the next flash starts in the frame after this one
    // ends.
    m_nextFlash -= Time::FrameTime();
    if (!m_isFlashing) {
        if (m_nextFlash > 0) return;
        m_nextFlash = RandomUtils::GetRandomNumber(0.0f, m_maxBrightnessDeltaFreaquence);
        m_flashTarget = RandomUtils::GetRandomNumber(0.0f, m_maxBrightnessDelta);
        m_isFlashing = m_isRising = true;
    }
    // Progress grows evenly, and each frame covers that fraction of the distance still left. With
    // a target of 0.6, m_smoothDeltaTime at 0.1 and frames of 0.05 seconds, the flash is 0.3 and
    // then 0.6. At a progress of 1 it meets the target.
    m_flashProgress = std::min(m_flashProgress + Time::FrameTime() / m_smoothDeltaTime, 1.0f);
    m_flash += m_flashProgress * (m_flashTarget - m_flash);
    if (m_flashProgress < 1) return;
    // With a target of 0, the same steps now bring the flash back down.
    m_flashTarget = m_flashProgress = 0;
    m_isFlashing = std::exchange(m_isRising, false); // a flash that has risen fades next; then it is over
}

// ---- Particles

void ParticleEffectSizeSetter::OnCreated() {
    m_system = GetObject().Get<ParticleSystem>();
    m_startSize = m_system->StartSize;
}
void ParticleEffectSizeSetter::OnEnabled() { m_system->StartSize = m_startSize; }

void ParticleEffectColorSetter::OnCreated() {
    // Inactive children are included, so that those switched on later fade as well.
    for (const auto& system : GetObject().GetAllInChildren<ParticleSystem>(Inactive::Included))
        m_systems.Add({system, system->StartColor});
}
void ParticleEffectColorSetter::OnEnabled() {
    // Without this, a reused object would continue its old fade and soon be disabled again.
    m_fadingStartTime.reset();
    for (const auto& [particles, color] : m_systems)
        if (particles) particles->StartColor = color;
}
void ParticleEffectColorSetter::FadeOut(float duration, float elapsedFadeTime) {
    m_fadingDuration = duration;
    // Moves the start into the past: FadeOut(2, 0.5) at game time 10 starts at 9.5 and ends at
    // 11.5.
    m_fadingStartTime = Time::Game() - elapsedFadeTime;
}
void ParticleEffectColorSetter::OnFrame() {
    if (!m_fadingStartTime) return;
    const float passed = float(Time::Game() - *m_fadingStartTime);
    for (const auto& [particles, color] : m_systems) {
        if (!particles) continue;
        // Particles that start later would outlive the effect.
        const float time = m_fadingDuration - particles->StartLifetime;
        // With a duration of 3 and a lifetime of 1, new particles are half faded after 1 second
        // and invisible from 2 on. A lifetime as long as the duration or longer hides new ones at
        // once, and avoids a division by zero.
        const float fraction = time > 0 ? std::clamp(passed / time, 0.0f, 1.0f) : 1;
        // Starts from the stored colour, because fading the current one would compound from frame
        // to frame.
        particles->StartColor = ColorExt::SetAlpha(color, color.Opacity * (1 - fraction));
    }
    if (passed >= m_fadingDuration) GetObject().SetActive(false);
}

Duskel::Async::Task<> ParticleLinearController::MoveTo(engine::Handle<engine::SceneObject> target,
                                                       base::CancellationToken token) {
    token.ThrowIfCancellationRequested();
    // Each step starts from where the particles are now, so the pull grows: a step of 0.5 halves
    // the remaining distance. At a speed of 0.5 the loop takes about 2 seconds.
    for (float step = 0; step <= 1; step += _speed * Time::FrameTime()) {
        auto particles = _particleSystem->Particles();
        for (auto& particle : particles)
            particle.Position = Vector3f::Lerp(particle.Position, target->Position(), step);
        _particleSystem->SetParticles(std::move(particles));
        co_await EngineAsync::Update();
        // Checked before the target is used again, since it may be gone once the caller has
        // cancelled.
        token.ThrowIfCancellationRequested();
    }
}

// ---- Animations

void EffectOnAnimation::PlayEffect(std::string_view path) {
    const auto object = engine::Scene::Find(path);
    if (!object) return;
    // The list already contains the nested systems; playing children too would start them
    // repeatedly.
    for (const auto& particles : object->GetAllInChildren<ParticleSystem>(Inactive::Included))
        particles->Play(/*withChildren*/ false);
    if (const auto rootParticles = object->Get<ParticleSystem>()) {
        rootParticles->Simulate(engine::Time::FrameTime()); // makes the particles visible immediately
        rootParticles->Play();
    }
}

void AnimationRandomizer::OnCreated() {
    const auto animator = GetObject().Get<engine::StateMachine>();
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(animator, "Animator");
    animator->Play(_stateName, _layer, RandomUtils::GetRandomNumber(0.0f, 1.0f));
}

// ---- Others

void SnowEffectBehaviour::OnCreated() {
    // Decided once, at creation. The one material replaces the renderer's whole list.
    if (Utils::IsChristmas()) GetObject().Get<engine::Renderer>()->Materials = {m_XmasMaterial};
}

void OneFrameObject::OnFrame() {
    if (!m_behaviour->IsOn()) m_behaviour->SetOn(true);
    // With a delay of 2, the first two frames return here and the third switches everything off.
    if (++m_counter <= m_delayFrames) return;
    m_behaviour->SetOn(false);
    GetObject().SetActive(false);
}
