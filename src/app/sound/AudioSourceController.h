#pragma once

#include "core/events/Event.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"

#include <optional>

/// Controls one audio source of a pool: its sound, position and volume. Sounds start with the next Tick.
class AudioSourceController : public base::Object {
public:
    struct FadeSettings {
        float FadeLength = 0; // in seconds
        float StartVolume = 0, FinishVolume = 1;
    };

    explicit AudioSourceController(engine::Handle<engine::AudioSource> audioSource);

    engine::Handle<engine::AudioSource> AudioSource() const noexcept { return m_audioSource; }
    /// The `parentTransform` that was passed to Play. Null after Stop.
    engine::Handle<engine::SceneObject> Transform() const noexcept { return m_transform; }
    bool IsPlaying() const noexcept { return m_isPlaying; }

    /// With `followTransform`, the sound moves with `parentTransform`. `soundObject` is only for the error message if
    /// the sound is missing.
    void Play(std::string soundName, engine::Handle<engine::Object> soundObject, Vector3f position,
              engine::Handle<engine::SceneObject> parentTransform, bool followTransform);
    void Stop();
    /// An empty value stops the current fade without changing the volume.
    void Fade(std::optional<FadeSettings> fadeSettings);
    /// Sets the volume of this sound.
    void SetVolume(float volume);
    /// Applies the volume that the player has set for the sound's category.
    void SetSettingsVolume(float volume);
    void UpdateVolume();
    void Tick();

    ActionNative<> EventFinishedPlaying; // raised by every Stop
    ActionNative<> EventFadeFinished;

private:
    void ContinueFade(const FadeSettings& fade);

    const engine::Handle<engine::AudioSource> m_audioSource;
    const float m_maxVolume;
    engine::Handle<engine::SceneObject> m_transform;
    bool m_isPlaying = false;
    bool m_isFollowingTransform = false;
    std::optional<FadeSettings> m_currentFadeSettings;
    float m_currentFadeTime = 0;
    float m_settingsVolume = 1;
    float m_currentVolume = 1;
    std::string m_soundName;
    engine::Handle<engine::Object> m_soundObject;
};
