#pragma once

#include "game/characters/CharacterHuman.h"
#include "tutorial/steps/TutorialAction.h"

/// Has to do with the hero whom the player steers, and after him with the next one.
class PlayerTutorialAction : public TutorialAction {
public:
    RECORD(PlayerTutorialAction)

protected:
    void OnShown() override;
    void Release() override { m_player = nullptr; }
    /// Also with the first one. None while he steers nobody.
    virtual void OnPlayerChanged(base::Ptr<::CharacterHuman> player) { m_player = player; }
    base::Ptr<::CharacterHuman> CharacterHuman() const noexcept { return m_player; }

private:
    base::Ptr<::CharacterHuman> m_player;
};
