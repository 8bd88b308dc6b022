#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/Forward.h"

class CharacterRenderer;
class CharactersRenderer;

/// A dark spot below a character, which disappears when the body is high above it.
class FakeShadowController final : public engine::Component {
public:
    bool Active() const noexcept { return m_isActive; }
    void SetActive(bool isActive);

    /// Gives the shadow to a character that currently stands on the ground.
    void Init(CharacterRenderer& fighter);
    void Tick();
    /// False while the character is invisible, even partly: then it has no shadow.
    bool IsCharacterVisible() const;
    RECORD(FakeShadowController)

private:
    float Height() const { return m_body->Position().Y - GetObject().Position().Y; }

    engine::Handle<engine::SceneObject> m_body;
    float m_shadowGoneHeightChange = 1; // how far the body has to rise for the spot to disappear
    float m_shadowGoneSpeed = 1;        // an exponent: above 1, the spot shrinks slowly at first, then faster
    bool m_folowHorizontal = false;

    engine::Handle<CharacterRenderer> m_characterRenderer;
    float m_startHeight = 0;
    bool m_isActive = true;
};

/// Shows the shadows near the camera.
class FakeShadowManager {
public:
    void Init(CharactersRenderer& characters);
    void DeInit();
    void Tick();
    RECORD(FakeShadowManager)

private:
    void OnCharacterRendererRegistered(CharacterRenderer& renderer);
    void OnCharacterRendererDeregistered(CharacterRenderer& renderer);
    void OnDead(Character& character, const PunchInfo& punch);
    void Remove(const CharacterRenderer& renderer);

    float m_maxDistanceForShow = 7;
    BXList<engine::Handle<FakeShadowController>> m_controllers;
    base::Ptr<CharactersRenderer> m_characters;
};
