#pragma once

#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/characters/effects/CharacterEffectRenderer.h"

/// Renders all effects on the characters of a battle.
class CharacterEffectRenderers final : public base::Object {
public:
    using View = engine::Handle<CharacterEffectRenderer>;

    BXDictionary<base::Ptr<CharacterEffect>, View> Effects;
    BXList<View> Renderers; ///< the same, in order of registration
    /// Effects without a template aren't shown.
    BXDictionary<CharacterEffectType, base::Ref<CharacterEffectRenderer>> RendererPrototypes;

    void Init(CharactersRenderer& charactersRenderer);
    void DeInit();
    void Tick();
    void LateTick();

    /// Null for a type that isn't shown.
    View Create(CharacterEffectType type) const;
    void Register(CharacterEffectRenderer& renderer, CharacterEffect& effect, CharacterRendererHuman& character);
    void Deregister(CharacterEffect& effect);
    static std::string GetTemplatePath(std::string_view name) {
        return "templates/character_effects/" + std::string(name);
    }

private:
    void OnCharacterRendererRegistered(CharacterRenderer& renderer);
    void OnCharacterRendererDeregistered(CharacterRenderer& renderer);
    void OnCharacterEffectChanged(Punchable& character, CharacterEffect& effect, bool isAdded);

    base::Ptr<CharactersRenderer> m_charactersRenderer;
};
