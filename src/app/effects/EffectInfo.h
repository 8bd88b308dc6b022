#pragma once

#include "app/effects/ReferenceManager.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"

class EffectInfo;

/// The effects that play.
class EffectReferenceManager final : public ReferenceManager<EffectReferenceManager, EffectInfo> {
public:
    /// Stops those that have finished.
    void Tick();
    void StopAll() { DeInit(); }
    /// Stops the effects at or below `parent`.
    void StopAllChildren(const engine::SceneObject& parent);

private:
    template <class F> void StopWhere(F isMeant);
};

/// Ends an effect after a fixed time, whatever its particles do.
class EffectTimeLimiter final : public engine::Component {
public:
    /// In seconds; 0 or less: no limit. May be changed while the effect plays.
    float MaxTime() const noexcept { return m_maxTime; }
    void SetMaxTime(float maxTime) noexcept { m_maxTime = maxTime; }
    void Restart();
    bool IsFinished() const;
    RECORD(EffectTimeLimiter)

private:
    float m_maxTime = 0;
    double m_startTime = 0;
};

/// Particles that somebody starts later than the effect itself, and that then look as if they had begun with it.
class EffectCustomParticleSet final : public engine::Component {
public:
    void OnMainEffectPlayed();
    void PlaySimulated();
    RECORD(EffectCustomParticleSet)

private:
    BXList<engine::Handle<engine::ParticleSystem>> _particleSystems;
    double _mainEffectPlayTime = 0;
};

/// Where an effect plays.
struct EffectPlace {
    engine::Handle<engine::SceneObject> Parent; // none: Pos and Rot are in the world
    Vector3f Pos;
    Quaternion Rot = Quaternion::identity;
    bool PosGlobal = false, RotGlobal = false; // else relative to the parent
};

/// Stands at the root of each template of an effect, and so of each copy, which plays again and again.
class EffectInfo final : public engine::Component {
public:
    /// What the caller of an effect holds: it tells whether the effect still plays, and stops it.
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
    /// Cuts off what it plays now. One reference drives one effect: an old one of `effectRef` stops too. Without
    /// `effectRef` it makes one.
    base::Ref<Reference> Play(const EffectPlace& place, int32_t priority, base::Ref<Reference> effectRef);
    /// Puts it back under the manager. Callers unlink their reference instead, which does this.
    void Stop();
    bool IsEffectFinished() const;

    /// The priority with which it was played last.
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
