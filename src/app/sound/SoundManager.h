#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "app/sound/NarrationController.h"
#include "app/sound/SoundItem.h"
#include "app/sound/SoundScheme.h"
#include "async/TaskTracker.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/ITickable.h"
#include "game/data/kinds/Metagame.h"

namespace ZR_Core {
class SessionInfoPlayer;
}
namespace ZR_MultiplayerCore {
struct CmdStartGameDesc;
}

/// The voice chat of a battle, controlled by the sound manager. Registered as SingletonManual<IBattleVoiceController>.
struct IBattleVoiceController {
    virtual ~IBattleVoiceController() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;

    // Data from the battle's host: the channel of the player's team, and access tokens. Each token is valid once; the
    // player can request new ones from the host.
    virtual void OnGameStarted(const ZR_MultiplayerCore::CmdStartGameDesc& start) {}
    virtual void OnLoginTokenUpdated(const std::string& token) {}
    virtual void OnJoinTokenUpdated(const std::string& token) {}

    /// True when the player starts to speak, false at the end. Also raised when the player is muted or unmuted, with
    /// whether they are speaking.
    ActionNative<ZR_Core::SessionInfoPlayer&, bool> EventSpeechDetected;
    virtual bool IsSpeechDetected(const ZR_Core::SessionInfoPlayer& player) const = 0;
    // Muted by the local player.
    virtual bool IsPlayerMuted(const ZR_Core::SessionInfoPlayer& player) const = 0;
    virtual void MutePlayer(const ZR_Core::SessionInfoPlayer& player, bool isMuted) = 0;
};

/// Plays the sounds of the game. Sounds are identified by name, come from the loaded schemes, and are played on pools
/// of audio sources.
///
///     SoundManager::Instance().PlayAudioClip(SoundLevel::InterfaceLevel, "click", /*parentTransform*/ nullptr,
///                                            /*followTransform*/ false, /*item*/ nullptr);
class SoundManager : public BX::Core::Engine::SingletonSceneObjectManual<SoundManager>, public BX::Core::ITickable {
public:
    /// The pool of audio sources for one SoundLevel. If all are busy, the one farthest from the listener is reused.
    class SoundLevelCount {
    public:
        ::AudioType AudioType() const noexcept { return m_audioType; }
        ::SoundLevel Level() const noexcept { return m_level; }

        void Init();
        void DeInit();
        void Tick();
        void SetVolume(float volume);
        base::Ref<AudioSourceController> PlayAudioClip(std::string soundName,
                                                       engine::Handle<engine::Object> soundObject, Vector3f position,
                                                       engine::Handle<engine::SceneObject> parentTransform,
                                                       bool followTransform);
        base::Ref<AudioSourceController> GetAudioSourceController();
        /// Returns the squared distance to the listener.
        static float GetDistance(const engine::AudioSource& source);

        BXList<base::Ref<AudioSourceController>> AudioSourceControllers;
        RECORD(SoundLevelCount)

    private:
        ::AudioType m_audioType = ::AudioType::Sound;
        ::SoundLevel m_level{};
        engine::Handle<engine::AudioSource> m_audioSource; // the prototype of the sources; it isn't played itself
        int32_t m_count = 1;
    };

    /// The music for the battles in one arena.
    struct BattleMainThemeSound {
        std::string m_arenaName;
        float m_loadingSoundVolume = 0.5f; // until the battle is visible
        float m_fadeTime = 2;
        SoundItem m_mainTheme, m_winTheme, m_loseTheme;
        RECORD(BattleMainThemeSound)
    };

    // ---- The player's settings

    bool MusicEnabled() const;
    bool SoundEnabled() const;
    bool NarrationEnabled() const;
    bool VoiceIncomingEnabled() const;
    bool VoiceOutcomingEnabled() const;
    float MusicVolume() const;
    float SoundVolume() const;
    float NarrationVolume() const;
    float VoiceIncomingVolume() const;
    float VoiceOutcomingVolume() const;
    void SetMusicEnabled(bool isEnabled);
    void SetSoundEnabled(bool isEnabled);
    void SetNarrationEnabled(bool isEnabled);
    void SetVoiceIncomingEnabled(bool isEnabled);
    void SetVoiceOutcomingEnabled(bool isEnabled);
    void SetMusicVolume(float volume);
    void SetSoundVolume(float volume);
    void SetNarrationVolume(float volume);
    void SetVoiceIncomingVolume(float volume);
    void SetVoiceOutcomingVolume(float volume);
    ActionNative<bool> EventVoiceIncomingEnabledChanged, EventVoiceOutcomingEnabledChanged;
    ActionNative<float> EventVoiceIncomingVolumeChanged, EventVoiceOutcomingVolumeChanged;

    /// True if the device is muted.
    bool IsMutedNatively() const;
    /// Mutes all sounds temporarily, without changing the player's settings.
    void MuteAll();
    void UnmuteAll();

    // ---- Schemes. Don't start to load one while another is being loaded: that throws an exception.

    Duskel::Async::Task<> LoadInterfaceSounds();
    Duskel::Async::Task<> UnloadInterfaceSounds();
    /// Also starts the village's music.
    Duskel::Async::Task<> LoadVillageSounds();
    Duskel::Async::Task<> UnloadVillageSounds();
    /// Also starts the arena's music.
    Duskel::Async::Task<> LoadBattleSounds(BattleMode battleMode, std::string arenaName);
    Duskel::Async::Task<> UnloadBattleSounds();
    Duskel::Async::Task<> LoadScheme(std::string path);
    Duskel::Async::Task<> UnloadScheme(std::string path);
    static std::string ApplyQuality(const std::string& path) { return path + "_high"; }
    BX::Core::Asynchrony::TaskTracker TaskTracker;

    // ---- Sounds

    /// Plays a sound at the position of the parent, or of the sound manager if there is none. `item` is the object that
    /// plays it, for the error if the sound is missing.
    base::Ref<AudioSourceController> PlayAudioClip(SoundLevel soundLevel, std::string soundName,
                                                   engine::Handle<engine::SceneObject> parentTransform,
                                                   bool followTransform, engine::Handle<engine::Object> item);
    base::Ref<AudioSourceController> PlayAudioClip(SoundLevel soundLevel, std::string soundName, Vector3f position,
                                                   engine::Handle<engine::SceneObject> parentTransform,
                                                   bool followTransform, engine::Handle<engine::Object> item);
    /// If the clip isn't loaded, reports it and returns null.
    base::Ref<engine::AudioClip> GetClip(const std::string& clipName, const engine::Handle<engine::Object>& item) const;
    void PlayBuySound();
    void PlayBlockSound(WeaponMaterialType firstWeaponMaterialType, WeaponMaterialType secondWeaponMaterialType,
                        engine::Handle<engine::SceneObject> target);

    void PlayVillageMainTheme(float fadeLength);
    void StopVillageMainTheme(float fadeLength);
    void PlayBattleMainTheme(const std::string& arenaName);
    void FadeBattleMainTheme();
    void PlayWinOrLoseTheme(bool isTeamWin);
    void StopBattleMainTheme();

    /// Attaches the listener to the camera, or to the sound manager if there is no camera.
    void ChangeMainCamera(engine::Handle<engine::SceneObject> cameraSceneObject);

    // ---- A battle

    void GameBegin();
    /// Called when the battle is visible and the host's state has been applied, so that the announcer knows what has
    /// happened so far.
    void GameShow();
    void GameEnd();
    void StopActiveNarration() { m_narrationController.StopActiveNarration(); }
    void Tick() override;

    const BXDictionary<SoundLevel, SoundLevelCount*>& SoundLevels() const noexcept { return m_soundLevels; }
    const BXDictionary<std::string, base::Ref<SoundScheme>>& SchemeObjects() const noexcept { return m_schemeObjects; }
    const BXDictionary<std::string, base::Ref<engine::AudioClip>>& Clips() const noexcept { return m_clips; }
    engine::Handle<engine::AudioListener> Listener() const noexcept { return m_listener; }
    bool BattleStarted() const noexcept { return m_battleStarted; }
    base::Ptr<BattleMainThemeSound> CurrentBattleSound;
    RECORD(SoundManager)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void OnNativeVolumeObserverMuteWithVolumeChanged(bool isMuted);
    void OnMuteSwitchDetectorMuteSwitchChanged(bool isMuted);
    void UpdateVolume(AudioType type, float volume);
    /// Applies the volume from the player's settings.
    void ApplyVolume(AudioType type);

    engine::Handle<engine::AudioListener> m_listener;
    BXList<SoundLevelCount> m_levelCounts;
    SoundItem m_villageMainTheme;
    BXList<BattleMainThemeSound> m_battleMainThemes;
    SoundItem m_woodBlockSound, m_metalBlockSound;
    NarrationController m_narrationController;

    BXDictionary<SoundLevel, SoundLevelCount*> m_soundLevels;
    BXDictionary<std::string, base::Ref<SoundScheme>> m_schemeObjects; // by path
    BXDictionary<std::string, base::Ref<engine::AudioClip>> m_clips;   // by name
    std::string m_arenaScheme;
    std::string m_narrationScheme; // the loaded scheme, since the player may change the language during a battle
    bool m_battleStarted = false;
    Subscriptions m_subscriptions; // to the mute observers, which outlive this object
};
