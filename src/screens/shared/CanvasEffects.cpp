/*
 * Plays particle effects among the widgets of a canvas. The classes here all end up in
 * CanvasEffectSettings::Play, which starts an effect by name and then fits the layer, sorting,
 * colour and size of its particles to the canvas. Each caller stores the returned reference and
 * moves it in again at the next play, so it tracks one effect at a time. DestroyEffect builds on
 * WidgetEffect and polls it in Tick to learn when its callback is due.
 */
#include "screens/shared/CanvasEffects.h"

#include "base/Describe.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

DESCRIBE(CanvasEffectSettings, SortingLayerName, OrderInLayer, Color, SizeMultiplier)
DESCRIBE(WidgetEffect, m_effectName, m_look, m_sound)
DESCRIBE(EffectBehaviour, Base<engine::Component>, _effectTag, _look, OPERATION(PlayEffect))
DESCRIBE(PlayParticleEffectBehaviour, Base<UIBehaviourBase>, m_playEffectPoint, m_selectable, m_look,
         m_onDownEffectName, m_onClickEffectName, m_onReleaseEffectName, m_onGamepadSelectedEffectName,
         OPERATION(PlayOnDownEffect), OPERATION(PlayOnClickEffect), OPERATION(PlayOnReleaseEffect))
DESCRIBE(DestroyEffect, Base<UIBehaviourBase>, m_effect)

EffectManager::Reference CanvasEffectSettings::Play(const std::string& name,
                                                    const engine::Handle<engine::SceneObject>& parent,
                                                    EffectManager::Reference reference) const {
    EffectManager& effects = EffectManager::Instance();
    const int32_t id = name.empty() || !parent->IsActiveInHierarchy() ? -1 : effects.GetEffectId(name);
    // The callers move their reference in, so it is handed back even if nothing is played.
    // Otherwise they would lose track of an effect that is still running.
    if (id < 0) return reference;
    reference = effects.PlayEffect(id, parent, std::move(reference));
    if (!reference || !reference->IsValid()) return reference;
    EffectInfo& effect = *reference->Source();
    effect.GetObject().SetLayerWithChildren(parent->Layer());
    // Systems are paired by index, so the played effect must hold its particle systems in the same
    // order as the prototype.
    const auto& originals = effects.EffectContainers()[size_t(id)].Prototype->ParticleSystems();
    for (int32_t i = 0; i < originals.Count(); ++i) ApplyTo(*effect.ParticleSystems()[i], *originals[i]);
    return reference;
}

void CanvasEffectSettings::ApplyTo(engine::ParticleSystem& particles, const engine::ParticleSystem& original) const {
    particles.SetSortingLayer(SortingLayerName);
    particles.SortingOrder = OrderInLayer;
    particles.StartColor = {Color.Red, Color.Green, Color.Blue, particles.StartColor.Opacity};
    // Uses the original size, because effects are reused and would grow each time.
    if (SizeMultiplier > 0) particles.StartSize = original.StartSize * SizeMultiplier;
}

void WidgetEffect::Play(const engine::Handle<engine::SceneObject>& parent) {
    m_sound.TryPlay(parent);
    if (EffectManager::Inited()) m_playing = m_look.Play(m_effectName, parent, std::move(m_playing));
}

void WidgetEffect::Play(const engine::Handle<engine::SceneObject>& parent, engine::Color color) {
    m_look.Color = color;
    Play(parent);
}

void EffectBehaviour::PlayEffect(const std::string& effectName) {
    if (GetObject().IsActiveInHierarchy()) m_effect = _look.Play(effectName, _effectTag, std::move(m_effect));
}

void PlayParticleEffectBehaviour::OnInit() {
    if (!m_selectable) m_selectable = GetObject().Get<SelectableItem>();
    SubscribeToPanel();
}

void PlayParticleEffectBehaviour::OnAppearStart() {
    using Self = PlayParticleEffectBehaviour;
    if (Control()) {
        m_shownSubscriptions.Add(Control()->EventDown, Method<&Self::PlayOnDownEffect>(this));
        m_shownSubscriptions.Add(Control()->EventClick, Method<&Self::PlayOnClickEffect>(this));
        m_shownSubscriptions.Add(Control()->EventRelease, Method<&Self::PlayOnReleaseEffect>(this));
    }
    if (m_selectable)
        m_shownSubscriptions.Add(m_selectable->EventPlayTransitEffect, Method<&Self::OnPlayTransitEffect>(this));
}

void PlayParticleEffectBehaviour::OnHideStart() {
    // Empties the member first, so the next showing starts without a reference to this effect.
    if (const auto effect = std::exchange(m_effect, nullptr); effect && effect->IsValid()) effect->Unlink();
}

void PlayParticleEffectBehaviour::PlayEffect(const std::string& name) {
    if (GetObject().IsActiveInHierarchy()) m_effect = m_look.Play(name, m_playEffectPoint, std::move(m_effect));
}

void DestroyEffect::Play(const engine::SceneObject& object, std::function<void()> then) {
    // If an earlier item is still being destroyed, its callback runs now. Otherwise the next line
    // would overwrite it and that item's action would be lost.
    Finish();
    m_callback = std::move(then);
    m_block.emplace();
    GetObject().SetPosition(object.Position());
    m_effect.Play(GetObject());
}

void DestroyEffect::Tick() {
    // If the effect couldn't start, for example because its name is empty, this is already true at
    // the next tick, so the callback still runs.
    if (!m_effect.IsPlaying()) Finish();
}

void DestroyEffect::Finish() {
    if (!m_callback) return;
    m_block.reset();
    // The member is null before the call, so the callback may itself use Play or Finish without
    // being run twice.
    std::exchange(m_callback, nullptr)();
}

}
