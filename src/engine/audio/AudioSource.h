#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays a clip, everywhere alike or at the place of its object. Without speakers it is silent, and ends at the same
/// time.
class AudioSource final : public Component {
public:
    base::Ref<AudioClip> Clip;
    float Volume = 1;
    float Pitch = 1;
    bool IsLooping = false;
    bool PlaysAutomatically = false; // when its object is switched on
    /// Heard from where it is. Up to the near distance it is as loud as it gets; behind the far one nobody hears it.
    bool IsInSpace = false;
    float NearDistance = 2, FarDistance = 60;
    /// The share of its volume that arrives there: at twice the near distance half of it, as in the open.
    float ShareAt(float distance) const;

    /// From the start. Without a clip nothing plays.
    void Play();
    void Stop();
    /// True at once after Play.
    bool IsPlaying() const noexcept { return m_isPlaying; }
    /// Nobody stopped it.
    bool HasEnded() const noexcept { return m_hasEnded; }
    /// Seconds of the clip. They go by real time, whatever the time scale.
    float Time() const noexcept { return m_time; }
    void SetTime(float seconds);

    /// The application calls it in each frame.
    void Advance(float seconds);
    /// Grows when it has to be started anew on the speakers.
    uint32_t Start() const noexcept { return m_start; }
    RECORD(AudioSource)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    base::Ref<AudioClip> m_played; // that of the last Play
    float m_time = 0;
    uint32_t m_start = 0;
    bool m_isPlaying = false, m_hasEnded = false;
};

/// Where the player's ears are. Of several, the one that was switched on last counts.
class AudioListener final : public Component {
public:
    RECORD(AudioListener)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

}
