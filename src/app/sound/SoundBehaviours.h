#pragma once

#include "app/sound/SoundItem.h"

// Components that designers add to objects that make sounds.

/// Plays its sound on request. Not used by any template yet.
class SoundBehaviour final : public engine::Component {
public:
    void PlaySound() { _soundItem.Play(); }
    RECORD(SoundBehaviour)

private:
    SoundItem _soundItem;
};

/// Plays its sound while it is enabled. Not used by any template yet.
class PermanentSoundBehaviour final : public engine::Component {
public:
    RECORD(PermanentSoundBehaviour)

private:
    void OnEnabled() override { m_sound.Play(*this, GetObject()); }
    void OnDisabled() override { m_sound.Stop(); }

    SoundItem m_sound;
};

/// Plays sounds for animation events. Not used by any template yet.
class AnimationSound final : public engine::Component {
public:
    /// Does nothing if there is no sound with this name.
    void PlayAudioClipByName(std::string_view soundName);
    /// Throws ArgumentOutOfRangeException for an invalid index.
    void PlayAudioClipByIndex(int32_t index) { PlayAudioClip(m_soundItems[index]); }
    void PlayAudioClip(SoundItem& soundItem) { soundItem.Play(*this, GetObject()); }
    RECORD(AnimationSound)

private:
    BXList<SoundItem> m_soundItems;
};
