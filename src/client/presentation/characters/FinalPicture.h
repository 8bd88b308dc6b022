#pragma once

#include "client/presentation/characters/CharacterRenderer.h"

/// What is seen once a battle is decided: whoever the camera follows turns to it, and nobody stands between. When he
/// has won, so do his comrades, whom no enemy stands among, and there are rays behind him.
class FinalPicture {
public:
    /// Is called in each frame, before fighters are placed.
    void Update();
    void End();
    Quaternion RotationOf(const CharacterRenderer& one) const;
    bool Hides(const CharacterRenderer& other) const;

    /// Whether he has reason to cheer.
    static bool IsWinner(const ::Character& one);

private:
    engine::Handle<CharacterRenderer> m_hero; // none before that
    Vector3f m_eye;
    float m_turned = 0; // 1: all the way
    EffectManager::Reference m_rays;
};
