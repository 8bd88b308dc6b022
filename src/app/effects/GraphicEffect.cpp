/*
 * Plays one named effect at an object's tags through EffectManager and tracks what is still
 * playing. Init turns the name into an ID, and until then nothing plays. Each play takes a
 * reference from a shared pool; its link callbacks add it to m_effects when the effect starts and
 * remove it when the link ends from either side. After the last holder lets go, the reference goes
 * back to the pool if that accepts it.
 */
#include "app/effects/GraphicEffect.h"

#include "app/effects/EffectManager.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "logging/AotLog.h"
#include "net/core/ObjectPoolCore.h"

DESCRIBE(GraphicEffect, m_effectName, m_effectTags)

// ---- m_effects contains the references to the effects that are playing

void GraphicEffect::Reference::TargetObjectBuildLink() {
    EffectInfo::Reference::TargetObjectBuildLink();
    if (m_graphicEffect) m_graphicEffect->m_effects.Add(base::Ref<Reference>(this));
}
void GraphicEffect::Reference::TargetObjectDestroyLink() {
    EffectInfo::Reference::TargetObjectDestroyLink();
    RemoveFromOwner();
}
void GraphicEffect::Reference::SourceObjectDestroyLink() {
    EffectInfo::Reference::SourceObjectDestroyLink();
    RemoveFromOwner();
}
void GraphicEffect::Reference::RemoveFromOwner() {
    if (m_graphicEffect) m_graphicEffect->m_effects.Remove(base::Ref<Reference>(this));
}

static BX::Network::ObjectPoolCore<GraphicEffect::Reference>& IdleReferences() {
    // Never destroyed, so a reference released during program exit still finds the pool.
    static auto& idle = *new BX::Network::ObjectPoolCore<GraphicEffect::Reference>(64);
    return idle;
}
base::Ref<GraphicEffect::Reference> GraphicEffect::Reference::Acquire(::GraphicEffect& graphicEffect) {
    Reference* idle = IdleReferences().MayGet();
    if (!idle) return base::Make<Reference>(graphicEffect);
    idle->m_graphicEffect = graphicEffect;
    return base::Ref<Reference>::Adopt(idle);
}
void GraphicEffect::Reference::OnUnreferenced() const noexcept {
    auto& self = const_cast<Reference&>(*this);
    // The link is cut before the reference is pooled, so that Acquire doesn't hand out one that is
    // still tied to an old effect.
    self.Delink(/*forgetSource*/ true);
    self.Revive();
    if (!IdleReferences().TryReturn(&self)) delete this;
}

void GraphicEffect::Init(const std::string& overrideEffectName) {
    // The new name stays, so a later Init without an argument uses it too.
    if (!overrideEffectName.empty()) m_effectName = overrideEffectName;
    m_effectID = EffectManager::Instance().GetEffectId(m_effectName);
}
void GraphicEffect::DeInit(bool stopEffects) {
    if (stopEffects) StopEffects();
    // If the effects weren't stopped, this only drops the list's references to them, and they play
    // on.
    m_effects.Clear();
    m_effectID = -1;
}
void GraphicEffect::TryInit() {
    if (IsValidEffectName() && EffectManager::Inited()) Init(); // some tests have no effect manager
}
void GraphicEffect::TryDeInit() {
    if (m_effectID != -1) DeInit();
}

GraphicEffect::PlayedEffect GraphicEffect::Play(const EffectPlacement& placement) {
    // A separate reference for each play lets several instances run at once, because playing with
    // a reference stops the effect it controlled before.
    return EffectManager::Instance().PlayEffect(m_effectID, placement, /*priority*/ 0, Reference::Acquire(*this));
}
GraphicEffect::PlayedEffect GraphicEffect::PlayEffect(const Selector& selector) {
    const Tag tag = Select(selector);
    return tag ? Play({.Parent = tag}) : nullptr;
}
GraphicEffect::PlayedEffect GraphicEffect::PlayEffectInPos(const Selector& selector) {
    const Tag tag = Select(selector);
    return tag ? PlayEffectInPos(tag->Position(), tag->Rotation()) : nullptr;
}
GraphicEffect::PlayedEffect GraphicEffect::PlayEffectInPos(Vector3f pos, Quaternion rot) {
    return Play({.Pos = pos, .Rot = rot});
}
void GraphicEffect::TryPlayEffect(const Selector& selector) {
    if (m_effectID != -1) PlayEffect(selector);
}
void GraphicEffect::TryPlayEffectInPos(const Selector& selector) {
    if (m_effectID != -1) PlayEffectInPos(selector);
}
void GraphicEffect::PlayAllEffects() {
    for (const Tag& tag : m_effectTags)
        if (tag) Play({.Parent = tag}); // the tag may belong to a weapon that was destroyed
}
void GraphicEffect::StopEffects() {
    // Unlink removes the reference from m_effects, so the loop runs over a list of its own, which
    // also keeps the references alive.
    const auto effects = std::exchange(m_effects, {});
    for (int32_t i = effects.Count() - 1; i >= 0; --i) effects[i]->Unlink();
}

static bool IsValid(const base::Ref<GraphicEffect::Reference>& effect) { return effect->IsValid(); }
bool GraphicEffect::IsPlaying() const { return std::ranges::any_of(m_effects, IsValid); }
// With an empty list this returns true, while IsPlaying returns false.
bool GraphicEffect::IsAllEffectsValid() const { return std::ranges::all_of(m_effects, IsValid); }

GraphicEffect::Tag GraphicEffect::RandomSelector(const BXList<Tag>& tags) const {
    if (tags.Count() > 0) return BX::Core::RandomUtils::GetRandomElement(tags);
    Aldermoor::Logging::AotLog::Error("Failed to select tag for effect: {EffectName}!", m_effectName);
    return {};
}

void GraphicEffect::OnValidate(engine::SceneObject& object, bool requareTags) {
    if (requareTags && m_effectTags.Count() == 0) m_effectTags.Add(object);
}
