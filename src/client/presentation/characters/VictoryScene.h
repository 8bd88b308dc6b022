#pragma once

#include "client/presentation/characters/CharacterRenderer.h"

/// The view once a battle is decided: only the followed character is visible, and it turns to the camera. If it has
/// won, it has rays of light behind it. Dropped weapons and severed parts are hidden, too.
class VictoryScene {
public:
    /// Called in each frame, before the characters are positioned.
    void Update();
    void End();
    bool IsShown() const noexcept { return bool(m_hero); }
    Quaternion RotationOf(const CharacterRenderer& renderer) const;
    bool Hides(const CharacterRenderer& other) const { return IsShown() && m_hero.Get() != &other; }

    /// True if the character is alive and its team has won.
    static bool IsWinner(const ::Character& character);

private:
    engine::Handle<CharacterRenderer> m_hero; // null until the battle is decided
    Vector3f m_eye;
    float m_turnProgress = 0; // 1: completely
    EffectManager::Reference m_rays;
};
