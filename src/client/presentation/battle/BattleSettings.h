#pragma once

#include "app/sound/SoundItem.h"

/// The settings that an arena adds to its battles: its light and its ambient sounds.
class BattleSettings final : public engine::Component {
public:
    engine::Handle<engine::SceneObject> DirectionLight;

    /// The parameter has no effect: only villages have an intro.
    void PlayEmbientSounds(bool isVillageIntro = false);
    void StopEmbientSounds();

    struct BattleSoundPoint {
        engine::Handle<engine::SceneObject> m_soundPosition;
        SoundItem m_sound;
        RECORD(BattleSoundPoint)
    };
    RECORD(BattleSettings)

private:
    void OnDisabled() override { StopEmbientSounds(); } // players may leave before the battle ends

    BXList<BattleSoundPoint> m_embientPositions;
    bool m_playing = false;
};
