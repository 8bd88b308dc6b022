/*
 * Describes the sound components' fields and operations, and lets animation events choose a sound
 * by name.
 */
#include "app/sound/SoundBehaviours.h"

#include "base/Describe.h"

DESCRIBE(SoundBehaviour, Base<engine::Component>, _soundItem, OPERATION(PlaySound))
DESCRIBE(PermanentSoundBehaviour, Base<engine::Component>, m_sound)
DESCRIBE(AnimationSound, Base<engine::Component>, m_soundItems, OPERATION(PlayAudioClipByName),
         OPERATION(PlayAudioClipByIndex))

void AnimationSound::PlayAudioClipByName(std::string_view soundName) {
    // If several items share a name, the first one is played.
    const auto found = std::ranges::find(m_soundItems, soundName, &SoundItem::SoundName);
    if (found != m_soundItems.end()) PlayAudioClip(*found);
}
