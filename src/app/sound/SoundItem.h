#pragma once

#include "app/sound/AudioSourceController.h"
#include "app/sound/SoundLevel.h"

/// A sound that designers configure, as a member of the object that plays it. It has one name, or several from which
/// one is chosen each time. Playing it again stops the previous sound.
class SoundItem {
public:
    SoundItem() = default;
    /// Copies only the configuration.
    SoundItem(const SoundItem& other);
    SoundItem& operator=(const SoundItem& other);
    virtual ~SoundItem() = default;

    const std::string& SoundName() const noexcept { return m_soundName; }
    ::SoundLevel SoundLevel() const noexcept { return m_soundLevel; }
    bool IsPlaying() const noexcept { return bool(m_audioSourceController); }

    /// `item` is the object that plays the sound. It is logged if the sound is missing. Without `transform` the sound
    /// is played at the sound manager.
    void Play(engine::Handle<engine::Object> item = nullptr, engine::Handle<engine::SceneObject> transform = nullptr,
              bool followTransform = false);
    /// Does nothing if no name is configured.
    void TryPlay(engine::Handle<engine::Object> item = nullptr, engine::Handle<engine::SceneObject> transform = nullptr,
                 bool followTransform = false);
    void PlayWithFade(engine::Handle<engine::Object> item, engine::Handle<engine::SceneObject> transform,
                      bool followTransform, float fadeLength, float startVolume, float finishVolume);
    /// Plays when `itemPrev` stops. `itemPrev` must not be destroyed before that.
    void PlayQueued(SoundItem& itemPrev);
    void Fade(float fadeLength, float startVolume, float finishVolume);
    void Stop();
    void StopWithFade(float fadeLength, float startVolume, float finishVolume);

    ActionNative<> EventStopPlaying;
    RECORD(SoundItem)

protected:
    /// Returns the sound to play now. If there are several, the same one isn't played twice in a row.
    virtual const std::string& GetSoundName();

private:
    void OnFadeFinished();

    std::string m_soundName;
    ::SoundLevel m_soundLevel{};
    float m_probabilityPlaySound = 1;
    BXList<std::string> m_listSoundNames;

    base::Ref<AudioSourceController> m_audioSourceController;
    bool m_stopOnFadeFinished = false;
    Subscriptions m_previousItem, m_subscriptions; // to the previous item, and to the controller
};

/// A spoken line, with a sound for each language. Languages without a sound use the default one.
class SoundItemLocalized : public SoundItem {
public:
    struct LanguageEntry {
        std::string Language; // in lower case, "russian"
        std::string SoundName;
        RECORD(LanguageEntry)
    };
    RECORD(SoundItemLocalized)

protected:
    const std::string& GetSoundName() override;

private:
    BXList<LanguageEntry> _languageEntries;
};
