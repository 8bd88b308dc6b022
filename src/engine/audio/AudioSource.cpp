/*
 * Keeps the playback state of each sound and passes it to the speakers. Play, Stop and SetTime
 * only change the source's own fields; Audio::Advance hands these to the speakers once per frame
 * and then moves the time on.
 */
#include "engine/audio/AudioSource.h"

#include "base/Describe.h"
#include "engine/audio/Audio.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(AudioSource, Base<Component>, Clip, Volume, Pitch, IsLooping, PlaysAutomatically, IsInSpace, NearDistance,
         FarDistance)
DESCRIBE(AudioListener, Base<Component>)

void AudioSource::OnEngineEnabled() {
    Audio::Current().Add(*this);
    if (PlaysAutomatically) Play();
}
void AudioSource::OnEngineDisabled() {
    Stop();
    Audio::Current().Remove(*this);
}
void AudioListener::OnEngineEnabled() { Audio::Current().Add(*this); }
void AudioListener::OnEngineDisabled() { Audio::Current().Remove(*this); }

void AudioSource::Play() {
    m_playedClip = Clip;
    m_time = 0;
    ++m_startCount;
    m_hasEnded = false;
    // Without a clip, or on an inactive object, the call leaves the source stopped.
    m_isPlaying = Clip && IsActiveAndEnabled();
}

void AudioSource::Stop() {
    m_isPlaying = false;
    m_playedClip = nullptr; // music takes a lot of memory
    m_time = 0;
}

// Falls with the inverse of the distance, and also linearly to silence at FarDistance. With
// NearDistance 2 and FarDistance 10, a distance of 6 gives a fade of 0.5 and a volume of 0.5 * 2 /
// 6, about 0.17.
float AudioSource::VolumeAt(float distance) const {
    if (!IsInSpace || distance <= NearDistance) return 1;
    const float fade = (FarDistance - distance) / (FarDistance - NearDistance);
    return std::max(fade, 0.0f) * NearDistance / distance;
}

void AudioSource::SetTime(float seconds) {
    m_time = std::max(seconds, 0.0f);
    ++m_startCount;
}

void AudioSource::Advance(float seconds) {
    if (!m_isPlaying) return;
    // Changing the clip ends the sound. This also covers a clip set to null, which the lines below
    // couldn't use.
    if (Clip != m_playedClip) return Stop();
    m_time += seconds * std::max(Pitch, 0.0f);
    if (m_time < Clip->Length()) return;
    // An empty clip ends even when looping, because fmod with 0 returns NaN.
    if (!IsLooping || Clip->Length() <= 0) {
        m_hasEnded = true;
        return Stop();
    }
    // Keeps the overshoot, so that loops stay in time: 2.3 seconds into a clip of 2 becomes 0.3.
    m_time = std::fmod(m_time, Clip->Length());
}

// ---- All sources

void Audio::Remove(AudioSource& source) {
    m_speakers.End(source);
    std::erase(m_sources, &source);
}

void Audio::Advance(float seconds) {
    if (!m_listeners.empty()) {
        // The listener enabled last is the one that hears; when it is removed, the one before it
        // takes over.
        const Transform& listener = m_listeners.back()->GetObject();
        m_speakers.SetListener(listener.Position(), listener.Rotation());
    }
    m_speakers.Advance(seconds);
    for (AudioSource* source : m_sources) {
        m_speakers.Update(*source); // before Advance, or it would start one frame into its clip
        // A sound may end here, since Stop doesn't change m_sources.
        source->Advance(seconds);
    }
}

}
