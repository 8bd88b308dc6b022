#pragma once

#include "client/presentation/characters/CharactersRenderer.h"
#include "core/events/ViewSubscriptions.h"

// While a character is shocked by a hit, chains surround it.

/// The chains for one type of hero.
class CharacterShockRendererVariant final : public engine::Component {
public:
    void Attach(const CharacterRendererHuman& renderer);
    void Detach();
    /// Shows the chains while the character is shocked. `isInstant` skips their animation: it is for characters that
    /// were shocked before they became visible.
    void HandleChainState(bool isInstant, const CharacterRendererHuman& renderer);
    void ActivateChains(bool isInstant, const CharacterRendererHuman& renderer);
    void DeactivateChains();

    // Called one after another by the animation clip, when each chain appears.
    void OnAnimatorChainOne() { Scale(_scaledChain1, 1); }
    void OnAnimatorChainTwo() { Scale(_scaledChain2, 1); }
    void OnAnimatorChainThree() { Scale(_scaledChain3, 1); }
    RECORD(CharacterShockRendererVariant)

private:
    static void Scale(const engine::Handle<engine::SceneObject>& object, float scale) {
        object->SetLocalScale({scale, scale, scale});
    }
    void ScaleChains(float scale);

    engine::Handle<engine::Animation> _chainAnimator; // with the clips Idle and Play
    GraphicEffect _chainEffect;
    engine::Handle<engine::SceneObject> _hipsAttachment, _spineAttachment;
    engine::Handle<engine::SceneObject> _scaledChain1, _scaledChain2, _scaledChain3;
    bool _chainActivated = false;
};

/// The template of the chains for one type of hero.
class CharacterShockVariantSettings {
public:
    CharacterViewType ViewType() const noexcept { return _viewType; }
    /// Returns null if the template doesn't exist.
    engine::Handle<CharacterShockRendererVariant> Load(engine::SceneObject& parent) const;
    RECORD(CharacterShockVariantSettings)

private:
    CharacterViewType _viewType{};
    std::string _prototypePath;
};

/// The chains of one character.
class CharacterShockRenderer final : public engine::Component {
public:
    /// Throws if there are no chains for this type of hero.
    void Init(CharacterRendererHuman& renderer);
    void DeInit();
    void Tick();
    RECORD(CharacterShockRenderer)

private:
    void OnRenderVisibleChanged(Character& character);

    BXList<CharacterShockVariantSettings> _viewTypeSettings;
    engine::Handle<CharacterRendererHuman> _characterRenderer;
    engine::Handle<CharacterShockRendererVariant> _activeVariant;
    ViewSubscriptions m_subscriptions;
};

/// Creates the chains for all heroes of a battle. Villagers have none.
class CharacterShockRendererController final : public base::Object {
public:
    static constexpr const char* PrototypePath = "templates/character_effects/shock_renderer";

    void Init(CharactersRenderer& charactersRenderer, bool shockRendererEnabled);
    void DeInit();
    void Tick();

private:
    void OnCharacterRendererRegistered(CharacterRenderer& renderer);
    void OnCharacterRendererDeregistered(CharacterRenderer& renderer);

    BXDictionary<engine::Handle<CharacterRenderer>, engine::Handle<CharacterShockRenderer>> _shockRenderersByCharacter;
    base::Ptr<CharactersRenderer> _charactersRenderer; // null if the chains are disabled
};
