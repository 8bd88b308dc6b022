/*
 * Plays, places and stops reusable effect objects, and keeps a list of those that are playing.
 * After Init, Play links a reference from the effect to EffectReferenceManager, which puts it on
 * that list. To end an effect, its reference is unlinked; the reference's callbacks then call
 * Stop, which returns the object to EffectManager and disables it. Tick does this for finished
 * effects.
 */
#include "app/effects/EffectInfo.h"

#include "app/effects/EffectManager.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "engine/app/Application.h"
#include "engine/routine/Time.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(EffectTimeLimiter, Base<engine::Component>, m_maxTime)
DESCRIBE(EffectCustomParticleSet, Base<engine::Component>, _particleSystems)
DESCRIBE(EffectInfo, Base<engine::Component>, m_particleSystems, m_timeLimiter, m_customParticleSet)

// ---- The list of active effects

/// Stopping an effect disables its object, which may stop other effects, so the search restarts each time.
template <class F> void EffectReferenceManager::StopIf(F matches) {
    const Links& playing = LinkedReferences();
    const auto find = [&] {
        return std::ranges::find_if(playing, [&](const auto& link) { return matches(*link->Source()); });
    };
    // The copy of the reference keeps it alive while Unlink takes it off the list. That removal is
    // also what lets the loop end.
    for (auto found = find(); found != playing.end(); found = find()) base::Ref(*found)->Unlink();
}
void EffectReferenceManager::Tick() {
    base::Unhandled::RunVisual([this] { StopIf([](const EffectInfo& effect) { return effect.IsEffectFinished(); }); });
}
// Play can put effects under other objects. Stopping them moves them back to EffectManager, so
// that they aren't destroyed together with the parent.
void EffectReferenceManager::StopAllChildren(const engine::SceneObject& parent) {
    StopIf([&](const EffectInfo& effect) { return effect.GetObject().IsPartOf(parent); });
}

EffectInfo::Reference::Reference(EffectReferenceManager& manager, EffectInfo& effect) { Link(&manager, effect); }
void EffectInfo::Reference::TargetObjectBuildLink() { AppendToTarget(); }
void EffectInfo::Reference::TargetObjectDestroyLink() {
    if (IsValid() && Source()) Source()->Stop();
}
void EffectInfo::Reference::SourceObjectDestroyLink() {
    if (IsValid() && Source()) Source()->Stop();
}

// ---- Components of an effect

void EffectTimeLimiter::Restart() { m_startTime = engine::Time::Game(); }
// A maximum of 0 or less means no limit.
bool EffectTimeLimiter::IsFinished() const { return m_maxTime > 0 && engine::Time::Game() - m_startTime > m_maxTime; }

void EffectCustomParticleSet::OnMainEffectPlayed() {
    _mainEffectPlayTime = engine::Time::Game();
    for (const auto& system : _particleSystems) system->Stop();
}
void EffectCustomParticleSet::PlaySimulated() {
    // Lets the systems catch up: if the main effect started 3 seconds ago, they look as if they
    // had been running for 3 seconds.
    const auto elapsed = static_cast<float>(engine::Time::Game() - _mainEffectPlayTime);
    for (const auto& system : _particleSystems) {
        system->Simulate(elapsed);
        system->Play();
    }
}

// ---- The effect itself

void EffectInfo::Init(EffectReferenceManager& refManager) {
    InitUtils::ValidateInit(*this);
    m_effectReference = base::Make<Reference>();
    m_effectReferenceManager = &refManager;
    m_priority = 0;
    std::string_view name = Name();
    // Copies get the name of their template: "Spark (Clone)" becomes "Spark", since the space left
    // at the end is trimmed too.
    if (constexpr std::string_view Copy = "(Clone)"; name.ends_with(Copy)) name.remove_suffix(Copy.size());
    m_effectName = base::TrimEnd(name);

    engine::SceneObject& object = GetObject();
    object.SetParent(EffectManager::Instance().GetObject());
    object.SetLocalRotation(Quaternion::identity);
    object.SetLocalPosition({});
    // From here on the object is in the same state in which Stop leaves it: under EffectManager,
    // stopped and inactive, ready for Play.
    StopParticles();
    object.SetActive(false);
}
void EffectInfo::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_effectReference = nullptr;
    m_effectReferenceManager = nullptr;
}

base::Ref<EffectInfo::Reference> EffectInfo::Play(const EffectPlacement& placement, int32_t priority,
                                                  base::Ref<Reference> effectRef) {
    // Ends the previous use first. Unlinking later would call Stop and undo the placement below.
    UnlinkOwnReference();
    if (!effectRef) effectRef = base::Make<Reference>();
    effectRef->Link(m_effectReferenceManager, *this);
    m_priority = priority;

    engine::SceneObject& object = GetObject();
    if (placement.Parent) object.SetParent(placement.Parent);
    // Without a parent, Pos is always global. Under an unrotated, unscaled parent at x = 10, a Pos
    // of x = 1 ends at 11, or at 1 if PosGlobal is set. The parent must be set before, because
    // local values refer to it.
    if (!placement.Parent || placement.PosGlobal)
        object.SetPosition(placement.Pos);
    else
        object.SetLocalPosition(placement.Pos);
    if (!placement.Parent || placement.RotGlobal)
        object.SetRotation(placement.Rot);
    else
        object.SetLocalRotation(placement.Rot);

    // Switched on after it is placed, so that nothing appears at the old position.
    object.SetActive(true);
    for (const auto& system : m_particleSystems) system->Play();
    // Must follow the loop, because it stops systems that the loop may just have started.
    if (m_customParticleSet) m_customParticleSet->OnMainEffectPlayed();
    if (m_timeLimiter) m_timeLimiter->Restart();
    m_effectReference = effectRef;
    return effectRef;
}

void EffectInfo::Stop() {
    // OnDestroyed sets this before it unlinks the reference, which leads here; an object that is
    // being destroyed must not be moved or switched.
    if (m_isDestroyed) return;
    GetObject().SetParent(EffectManager::Instance().GetObject());
    StopParticles();
    GetObject().SetActive(false);
}
void EffectInfo::StopParticles() {
    for (const auto& system : m_particleSystems) system->Stop();
}

/// The caller may have reused the reference for another effect, which must not be stopped.
void EffectInfo::UnlinkOwnReference() {
    // Keeps the reference alive until Unlink has returned.
    const base::Ref<Reference> reference = m_effectReference;
    if (reference && reference->IsValid() && reference->Source() == engine::Handle<EffectInfo>(*this))
        reference->Unlink();
}

bool EffectInfo::IsEffectFinished() const {
    // A disabled parent counts too, so the next Tick takes back an effect that was hidden with its
    // parent.
    if (!GetObject().IsActiveInHierarchy()) return true;
    // A limiter decides alone, even when all particles are gone. Without a limit, such an effect
    // plays until it is stopped or inactive.
    if (m_timeLimiter) return m_timeLimiter->IsFinished();
    return std::ranges::none_of(m_particleSystems,
                                [](const auto& system) { return system->IsAlive(/*withChildren*/ false); });
}

/// Called, for example, when the effect's parent is destroyed.
void EffectInfo::OnDestroyed() {
    m_isDestroyed = true;
    if (engine::Application::IsQuitting()) return;
    UnlinkOwnReference();
    InitUtils::ValidateDeInit(*this);
}
