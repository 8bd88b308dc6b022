#pragma once

#include "app/sound/AudioSourceController.h"
#include "app/sound/SoundLevel.h"

/// A sound that designers set, held by what plays it: one name, or several of which one is chosen each time. It plays
/// once at a time.
class SoundItem {
public:
    SoundItem() = default;
    /// Takes over what designers have set.
    SoundItem(const SoundItem& other);
    SoundItem& operator=(const SoundItem& other);
    virtual ~SoundItem() = default;

    const std::string& SoundName() const noexcept { return m_soundName; }
    ::SoundLevel SoundLevel() const noexcept { return m_soundLevel; }
    bool IsPlaying() const noexcept { return bool(m_audioSourceController); }

    /// `item` asks for it, and is named when the sound is missing. Without a place it sounds at the sound manager.
    void Play(engine::Handle<engine::Object> item = nullptr, engine::Handle<engine::SceneObject> transform = nullptr,
              bool followTransform = false);
    /// Only when it has a name at all.
    void TryPlay(engine::Handle<engine::Object> item = nullptr, engine::Handle<engine::SceneObject> transform = nullptr,
                 bool followTransform = false);
    void PlayWithFade(engine::Handle<engine::Object> item, engine::Handle<engine::SceneObject> transform,
                      bool followTransform, float fadeLength, float startVolume, float finishVolume);
    /// Plays once the other one stops the next time. That one must not end before.
    void PlayQueued(SoundItem& itemPrev);
    void Fade(float fadeLength, float startVolume, float finishVolume);
    void Stop();
    void StopWithFade(float fadeLength, float startVolume, float finishVolume);

    ActionNative<> EventStopPlaying;
    RECORD(SoundItem)

protected:
    /// The sound to play now: of several, never the same one twice in a row.
    virtual const std::string& GetSoundName();

private:
    void OnFadeFinished();

    std::string m_soundName;
    ::SoundLevel m_soundLevel{};
    float m_probabilityPlaySound = 1;
    BXList<std::string> m_listSoundNames;

    base::Ref<AudioSourceController> m_audioSourceController;
    bool m_stopOnFadeFinished = false;
    Subscriptions m_previous, m_subscriptions; // to the item before it, and to its controller
};

/// A spoken line. Its name is that of the present language, where it has one.
class SoundItemLocalized : public SoundItem {
public:
    struct LanguageEntry {
        std::string Language; // in small letters, "russian"
        std::string SoundName;
        RECORD(LanguageEntry)
    };
    RECORD(SoundItemLocalized)

protected:
    const std::string& GetSoundName() override;

private:
    BXList<LanguageEntry> _languageEntries;
};
