/*
 * Gives the effects on characters their renderers, and ticks these. Init loads a prototype for
 * each effect type that has a template, then listens to characters that come and go. For a new
 * character, the effects already on it and its later changes both pass through
 * OnCharacterEffectChanged, which creates, attaches and registers a copy of the prototype, or
 * deregisters it. Effects finds a renderer by its effect, while Renderers gives the order of
 * ticking; Register and Deregister keep the two in step.
 */
#include "client/presentation/characters/effects/CharacterEffectRenderers.h"

#include "app/effects/EffectManager.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "game/data/util/TypeNames.h"

using Self = CharacterEffectRenderers;

/// Shows where an invisible enemy is.
static void OnCharacterEffectAuraEffectPlayed(const std::string& effectName, Vector3f position) {
    EffectManager& effects = EffectManager::Instance();
    effects.PlayEffect(effects.GetEffectId(effectName), {.Pos = position}, /*priority*/ 0, nullptr);
}

void CharacterEffectRenderers::Init(CharactersRenderer& charactersRenderer) {
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        const std::string path = GetTemplatePath(ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type)));
        if (auto prototype = engine::Resources::Load<CharacterEffectRenderer>(path))
            RendererPrototypes.Add(type, std::move(prototype));
    }
    // OnCharacterEffectChanged needs the prototypes and this pointer, so both are set before the
    // handlers are passed on.
    m_charactersRenderer = &charactersRenderer;
    charactersRenderer.StartCollection(ViewMethod<&Self::OnCharacterRendererRegistered>(this),
                                       ViewMethod<&Self::OnCharacterRendererDeregistered>(this));
    ICharacterEffectAura::EventInvisibleEffectShown += ViewMethod<&OnCharacterEffectAuraEffectPlayed>();
}

void CharacterEffectRenderers::DeInit() {
    ICharacterEffectAura::EventInvisibleEffectShown -= ViewMethod<&OnCharacterEffectAuraEffectPlayed>();
    m_charactersRenderer->StopCollection(ViewMethod<&Self::OnCharacterRendererRegistered>(this),
                                         ViewMethod<&Self::OnCharacterRendererDeregistered>(this));
    m_charactersRenderer = nullptr;
    RendererPrototypes.Clear();
}

void CharacterEffectRenderers::Tick() {
    // Count is read again in each round, so the loop stays in range if a Tick changes the list. If
    // renderer 2 is removed during its own Tick, renderer 3 moves into its place and waits for the
    // next frame.
    for (int32_t i = 0; i < Renderers.Count(); i++) base::Unhandled::RunVisual([&] { Renderers[i]->Tick(); });
}
void CharacterEffectRenderers::LateTick() {
    for (int32_t i = 0; i < Renderers.Count(); i++) base::Unhandled::RunVisual([&] { Renderers[i]->LateTick(); });
}

// ---- Effects of each character

void CharacterEffectRenderers::OnCharacterRendererRegistered(CharacterRenderer& renderer) {
    CharacterHuman& character = renderer.Character();
    // The event reports later changes, so the effects that are already there are handled as if
    // they had just begun.
    for (int32_t i = 0; i < character.CharacterEffects.Count(); i++)
        OnCharacterEffectChanged(character, *character.CharacterEffects[i], /*isAdded*/ true);
    character.EventCharacterEffectChanged += ViewMethod<&Self::OnCharacterEffectChanged>(this);
}
void CharacterEffectRenderers::OnCharacterRendererDeregistered(CharacterRenderer& renderer) {
    CharacterHuman& character = renderer.Character();
    character.EventCharacterEffectChanged -= ViewMethod<&Self::OnCharacterEffectChanged>(this);
    for (int32_t i = 0; i < character.CharacterEffects.Count(); i++)
        OnCharacterEffectChanged(character, *character.CharacterEffects[i], /*isAdded*/ false);
}

void CharacterEffectRenderers::OnCharacterEffectChanged(Punchable& character, CharacterEffect& effect, bool isAdded) {
    if (!isAdded) {
        // An effect whose type has no template was not registered, and Deregister expects an
        // entry.
        if (Effects.Find(&effect)) Deregister(effect);
        return;
    }
    const View renderer = Create(effect.CharacterEffectType());
    if (!renderer) return;
    auto& owner = dynamic_cast<CharacterRendererHuman&>(
        m_charactersRenderer->GetControllerItem(dynamic_cast<Character&>(character)));
    // Attached before Register, so Init and PostInit run with the renderer already below its
    // character.
    renderer->GetObject().Attach(owner.GetObject());
    Register(*renderer, effect, owner);
}

CharacterEffectRenderers::View CharacterEffectRenderers::Create(CharacterEffectType type) const {
    const auto* const prototype = RendererPrototypes.Find(type);
    return prototype ? View(engine::Instantiate(**prototype)) : View();
}

void CharacterEffectRenderers::Register(CharacterEffectRenderer& renderer, CharacterEffect& effect,
                                        CharacterRendererHuman& character) {
    // Ticks begin after both calls, because the renderer isn't in the lists until then.
    renderer.Init(effect, character);
    renderer.PostInit();
    Effects.Add(&effect, renderer);
    Renderers.Add(renderer);
}

void CharacterEffectRenderers::Deregister(CharacterEffect& effect) {
    // This copy of the handle is still needed for the last two steps, when both lists have dropped
    // theirs.
    const View renderer = Effects[&effect];
    renderer->DeInit();
    Renderers.Remove(renderer);
    Effects.Remove(&effect);
    EffectManager::Instance().StopAllChildEffects(renderer->GetObject()); // the graphic effects are reused
    engine::Destroy(renderer->GetObject());
}
