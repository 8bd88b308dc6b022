/*
 * Plays one sound at a time on an audio source. Play only records the request; Tick then fetches
 * the clip, starts it, follows the transform and advances the fade. Tick also calls Stop when the
 * source falls silent or the followed object is gone. Volume changes all end in UpdateVolume,
 * which combines three factors.
 */
#include "app/sound/AudioSourceController.h"

#include "app/sound/SoundManager.h"
#include "core/diagnostics/Guards.h"
#include "engine/routine/Time.h"

static engine::Handle<engine::AudioSource> RequireSource(engine::Handle<engine::AudioSource> source) {
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(source, "audioSource");
    return source;
}

// The volume that the source has at this point becomes the ceiling for later changes.
// m_audioSource is declared before m_maxVolume, so the null check runs before Volume is read.
AudioSourceController::AudioSourceController(engine::Handle<engine::AudioSource> audioSource)
    : m_audioSource(RequireSource(std::move(audioSource))), m_maxVolume(m_audioSource->Volume) {}

void AudioSourceController::Play(std::string soundName, engine::Handle<engine::Object> soundObject, Vector3f position,
                                 engine::Handle<engine::SceneObject> parentTransform, bool followTransform) {
    m_soundName = std::move(soundName);
    m_soundObject = std::move(soundObject);
    m_isFollowingTransform = followTransform;
    m_transform = std::move(parentTransform);
    m_audioSource->GetObject().SetPosition(position);
    m_isPlaying = true;
    // Undoes the volume that a fade of the previous sound may have left behind.
    SetVolume(1);
}

void AudioSourceController::Stop() {
    if (m_audioSource) {
        m_audioSource->Stop();
        m_audioSource->Clip = nullptr;
    }
    m_isPlaying = m_isFollowingTransform = false;
    m_transform = nullptr;
    m_currentFadeSettings.reset();
    // Raised last, when the state is already cleared, so a handler can call Play for the next
    // sound.
    EventFinishedPlaying.SafeInvoke();
}

void AudioSourceController::Tick() {
    if (!m_isPlaying) {
        m_soundObject = nullptr;
        return;
    }
    // Looping sounds wait while a sound scheme is being loaded, because it may contain them.
    if (m_audioSource->IsLooping && SoundManager::Instance().TaskTracker.IsTracking()) return;
    if (!m_audioSource->Clip) {
        m_audioSource->Clip = SoundManager::Instance().GetClip(m_soundName, m_soundObject);
        m_audioSource->Play();
    }
    // Stop clears the follow flag and the fade, so the steps below do nothing after it unless a
    // handler has started a new sound.
    if (!m_audioSource->IsPlaying()) Stop();
    if (m_isFollowingTransform && !m_transform) Stop();
    if (m_isFollowingTransform) m_audioSource->GetObject().SetPosition(m_transform->Position());
    // ContinueFade gets a reference to this copy, which stays valid when the member is reset or
    // replaced.
    if (const auto fade = m_currentFadeSettings) ContinueFade(*fade);
}

// ---- Volume

void AudioSourceController::Fade(std::optional<FadeSettings> fadeSettings) {
    m_currentFadeTime = 0;
    m_currentFadeSettings = fadeSettings;
    if (fadeSettings) SetVolume(fadeSettings->StartVolume);
}

// Interpolates linearly: a fade from 1 to 0 over 0.6 s is at 0.75 after 0.15 s. A length of 0 goes
// straight to the finish volume, without a division by zero.
void AudioSourceController::ContinueFade(const FadeSettings& fade) {
    m_currentFadeTime += engine::Time::FrameTime();
    if (m_currentFadeTime < fade.FadeLength)
        return SetVolume(fade.StartVolume +
                         m_currentFadeTime / fade.FadeLength * (fade.FinishVolume - fade.StartVolume));
    SetVolume(fade.FinishVolume);
    m_currentFadeSettings.reset();
    EventFadeFinished.SafeInvoke();
}

void AudioSourceController::SetVolume(float volume) {
    m_currentVolume = volume;
    UpdateVolume();
}
void AudioSourceController::SetSettingsVolume(float volume) {
    m_settingsVolume = volume;
    UpdateVolume();
}
void AudioSourceController::UpdateVolume() {
    m_audioSource->Volume = m_maxVolume * (m_settingsVolume * m_currentVolume);
}
