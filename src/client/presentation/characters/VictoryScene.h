#pragma once

#include "client/presentation/characters/CharacterRenderer.h"

/// The view once a battle is decided: the followed character and all winners turn to the camera, and no one is visible
/// between the camera and the followed character. If that character has won, it has rays of light behind it, and only
/// winners are shown near it. Otherwise, it stands alone. Dropped weapons and severed parts are hidden everywhere,
/// since they would remain where a body is hidden.
class VictoryScene {
public:
    /// Called in each frame, before the characters are positioned.
    void Update();
    void End();
    bool IsShown() const noexcept { return bool(m_hero); }
    Quaternion RotationOf(const CharacterRenderer& renderer) const;
    bool Hides(const CharacterRenderer& other) const;

    /// True if the character is alive and its team has won.
    static bool IsWinner(const ::Character& character);

private:
    engine::Handle<CharacterRenderer> m_hero; // null until the battle is decided
    Vector3f m_eye;
    float m_turnProgress = 0; // 1: completely
    EffectManager::Reference m_rays;
};
