#pragma once

#include "app/effects/ReferenceManager.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"

class EffectInfo;

/// The active effects.
class EffectReferenceManager final : public ReferenceManager<EffectReferenceManager, EffectInfo> {
public:
    /// Stops finished effects.
    void Tick();
    void StopAll() { DeInit(); }
    /// Stops the effects of `parent` and its children.
    void StopAllChildren(const engine::SceneObject& parent);

private:
    template <class F> void StopIf(F matches);
};

/// Ends an effect after a fixed time, even if it still has particles.
class EffectTimeLimiter final : public engine::Component {
public:
    /// In seconds. If 0 or less, the effect plays until it is stopped. May be changed while the effect is playing.
    float MaxTime() const noexcept { return m_maxTime; }
    void SetMaxTime(float maxTime) noexcept { m_maxTime = maxTime; }
    void Restart();
    bool IsFinished() const;
    RECORD(EffectTimeLimiter)

private:
    float m_maxTime = 0;
    double m_startTime = 0;
};

/// Particles that start later than the effect, and are then simulated as if they had started with it.
class EffectCustomParticleSet final : public engine::Component {
public:
    void OnMainEffectPlayed();
    void PlaySimulated();
    RECORD(EffectCustomParticleSet)

private:
    BXList<engine::Handle<engine::ParticleSystem>> _particleSystems;
    double _mainEffectPlayTime = 0;
};

/// The position, rotation and parent of an effect.
struct EffectPlacement {
    engine::Handle<engine::SceneObject> Parent; // null: Pos and Rot are in world space
    Vector3f Pos;
    Quaternion Rot = Quaternion::identity;
    bool PosGlobal = false, RotGlobal = false; // false: relative to the parent
};

/// The root component of each effect template, and so of its copies, which are reused.
class EffectInfo final : public engine::Component {
public:
    /// The caller's link to an effect. It is valid while the effect is playing, and Unlink stops the effect. Source
    /// returns the effect, and Target the manager.
    class Reference : public EffectReferenceManager::Reference {
    public:
        Reference() = default;
        Reference(EffectReferenceManager& manager, EffectInfo& effect);

    protected:
        void TargetObjectBuildLink() override;
        void TargetObjectDestroyLink() override;
        void SourceObjectDestroyLink() override;
    };

    void Init(EffectReferenceManager& refManager);
    void DeInit();
    /// Restarts the effect if it is already playing. A reference controls one effect at a time: the previous effect of
    /// `effectRef` is stopped. If `effectRef` is null, a new reference is created.
    base::Ref<Reference> Play(const EffectPlacement& placement, int32_t priority, base::Ref<Reference> effectRef);
    /// Stops the effect so that it can be reused. Callers should unlink their reference instead, which calls this.
    void Stop();
    bool IsEffectFinished() const;

    /// The priority of the last Play call.
    int32_t Priority() const noexcept { return m_priority; }
    const std::string& EffectName() const noexcept { return m_effectName; }
    const base::Ref<Reference>& EffectReference() const noexcept { return m_effectReference; }
    const engine::Handle<EffectTimeLimiter>& TimeLimiter() const noexcept { return m_timeLimiter; }
    const engine::Handle<EffectCustomParticleSet>& CustomParticleSet() const noexcept { return m_customParticleSet; }
    const BXList<engine::Handle<engine::ParticleSystem>>& ParticleSystems() const noexcept { return m_particleSystems; }
    RECORD(EffectInfo)

private:
    void OnDestroyed() override;
    void UnlinkOwnReference();
    void StopParticles();

    BXList<engine::Handle<engine::ParticleSystem>> m_particleSystems;
    engine::Handle<EffectTimeLimiter> m_timeLimiter;
    engine::Handle<EffectCustomParticleSet> m_customParticleSet;

    base::Ref<Reference> m_effectReference;
    EffectReferenceManager* m_effectReferenceManager = nullptr;
    int32_t m_priority = 0;
    std::string m_effectName;
    bool m_isDestroyed = false;
};
