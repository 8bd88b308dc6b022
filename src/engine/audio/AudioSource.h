#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays a clip, either at the same volume everywhere or at its object's position. Without speakers it is silent, but
/// plays just as long.
class AudioSource final : public Component {
public:
    base::Ref<AudioClip> Clip;
    float Volume = 1;
    float Pitch = 1;
    bool IsLooping = false;
    bool PlaysAutomatically = false; // when its object is activated
    /// Plays at the object's position: at full volume up to the near distance, and silent beyond the far distance.
    bool IsInSpace = false;
    float NearDistance = 2, FarDistance = 60;
    /// The fraction of its volume that is heard at a distance: about half at twice the near distance, as outdoors.
    float VolumeAt(float distance) const;

    /// Plays from the start. Does nothing without a clip.
    void Play();
    void Stop();
    /// True from the call of Play on, even if the sound isn't audible yet.
    bool IsPlaying() const noexcept { return m_isPlaying; }
    /// True if the clip has played to its end, rather than being stopped.
    bool HasEnded() const noexcept { return m_hasEnded; }
    /// The position in the clip, in seconds. It advances in real time, independently of the time scale.
    float Time() const noexcept { return m_time; }
    void SetTime(float seconds);

    /// Called by Audio in each frame.
    void Advance(float seconds);
    /// Incremented when the speakers have to restart the sound.
    uint32_t StartCount() const noexcept { return m_startCount; }
    RECORD(AudioSource)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    base::Ref<AudioClip> m_playedClip; // the clip of the last Play
    float m_time = 0;
    uint32_t m_startCount = 0;
    bool m_isPlaying = false, m_hasEnded = false;
};

/// The position of the player's ears. If there are several, the most recently enabled one is used.
class AudioListener final : public Component {
public:
    RECORD(AudioListener)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

}
