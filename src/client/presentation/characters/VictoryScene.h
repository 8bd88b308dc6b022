#pragma once

#include "client/presentation/characters/CharacterRenderer.h"

/// The view once a battle is decided: the followed character turns to the camera, and nothing stands in between. If it
/// has won, its allies turn to the camera, too, no enemies are shown among them, and it has rays of light behind it.
class VictoryScene {
public:
    /// Called in each frame, before the characters are positioned.
    void Update();
    void End();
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
