#pragma once

#include "app/sound/SoundItem.h"

// What designers put on objects that make a sound.

/// Plays its sound when it is asked to. No template has one yet.
class SoundBehaviour final : public engine::Component {
public:
    void PlaySound() { _soundItem.Play(); }
    RECORD(SoundBehaviour)

private:
    SoundItem _soundItem;
};

/// Sounds as long as its object is switched on. No template has one yet.
class PermanentSoundBehaviour final : public engine::Component {
public:
    RECORD(PermanentSoundBehaviour)

private:
    void OnEnabled() override { m_sound.Play(*this, GetObject()); }
    void OnDisabled() override { m_sound.Stop(); }

    SoundItem m_sound;
};

/// Its operations are called by the events of clips. No template has one yet.
class AnimationSound final : public engine::Component {
public:
    /// Nothing when there is no such name.
    void PlayAudioClipByName(std::string_view soundName);
    /// Throws ArgumentOutOfRangeException.
    void PlayAudioClipByIndex(int32_t index) { PlayAudioClip(m_soundItems[index]); }
    void PlayAudioClip(SoundItem& soundItem) { soundItem.Play(*this, GetObject()); }
    RECORD(AnimationSound)

private:
    BXList<SoundItem> m_soundItems;
};
