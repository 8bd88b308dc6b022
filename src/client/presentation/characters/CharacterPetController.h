#pragma once

#include "engine/scene/SceneObject.h"

class CharacterHuman;
class CharacterRendererHuman;

/// An animal that sits on a character.
class CharacterPetController : public engine::Component {
public:
    engine::Handle<CharacterRendererHuman> OwnerRenderer;
    engine::Handle<engine::SceneObject> OwnerTag; ///< where it sits

    CharacterHuman& Owner() const;
    /// The position of its effects.
    const engine::Handle<engine::SceneObject>& EffectTag() const noexcept { return m_effectTag; }
    virtual void Init(CharacterRendererHuman& ownerRenderer);
    virtual void DeInit();
    virtual void LateTick() {}
    RECORD(CharacterPetController)

private:
    std::string m_petTag = "tag_pet";
    engine::Handle<engine::SceneObject> m_effectTag;
};

/// Keeps its object aligned with the battle's main camera. Not used by any template yet.
class CharacterViewRotator final : public engine::Component {
public:
    RECORD(CharacterViewRotator)

private:
    void OnLate() override;
};
