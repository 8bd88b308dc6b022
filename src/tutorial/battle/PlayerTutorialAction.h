#pragma once

#include "game/characters/CharacterHuman.h"
#include "tutorial/steps/TutorialAction.h"

/// The base class for steps about the hero that the player controls, even after a switch to another hero.
class PlayerTutorialAction : public TutorialAction {
public:
    RECORD(PlayerTutorialAction)

protected:
    void OnShown() override;
    void Release() override { m_player = nullptr; }
    /// Also called for the first hero. Null while the player controls no hero.
    virtual void OnPlayerChanged(base::Ptr<::CharacterHuman> player) { m_player = player; }
    base::Ptr<::CharacterHuman> CharacterHuman() const noexcept { return m_player; }

private:
    base::Ptr<::CharacterHuman> m_player;
};
