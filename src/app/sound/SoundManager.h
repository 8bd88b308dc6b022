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

/// The voice chat of a battle, which the sound manager takes through it. It registers itself as
/// SingletonManual<IBattleVoiceController>.
struct IBattleVoiceController {
    virtual ~IBattleVoiceController() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;

    // What the battle's host gives the player for it: his team's channel, and tokens to get in, each of which serves
    // once. New ones come when he asks the host.
    virtual void OnGameStarted(const ZR_MultiplayerCore::CmdStartGameDesc& start) {}
    virtual void OnLoginTokenUpdated(const std::string& token) {}
    virtual void OnJoinTokenUpdated(const std::string& token) {}

    ActionNative<ZR_Core::SessionInfoPlayer&, bool> EventSpeechDetected; ///< he begins to speak, or ends
    virtual bool IsSpeechDetected(const ZR_Core::SessionInfoPlayer& player) const = 0;
    // By the local player.
    virtual bool IsPlayerMuted(const ZR_Core::SessionInfoPlayer& player) const = 0;
    virtual void MutePlayer(const ZR_Core::SessionInfoPlayer& player, bool isMuted) = 0;
};

/// Plays all sounds of the game: by name, from the schemes that are loaded, on pools of sources.
///
///     SoundManager::Instance().PlayAudioClip(SoundLevel::InterfaceLevel, "click", nullptr, false, nullptr);
class SoundManager : public BX::Core::Engine::SingletonSceneObjectManual<SoundManager>, public BX::Core::ITickable {
public:
    /// The sources of one level. When all are busy, the one that is farthest from the player's ears changes over.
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
        /// How far the sound is from the player's ears, squared.
        static float GetDistance(const engine::AudioSource& source);

        BXList<base::Ref<AudioSourceController>> AudioSourceControllers;
        RECORD(SoundLevelCount)

    private:
        ::AudioType m_audioType = ::AudioType::Sound;
        ::SoundLevel m_level{};
        engine::Handle<engine::AudioSource> m_audioSource; // the others are its copies; it never sounds itself
        int32_t m_count = 1;
    };

    /// The music of the battles in one arena.
    struct BattleMainThemeSound {
        std::string m_arenaName;
        float m_loadingSoundVolume = 0.5f; // until the player sees the battle
        float m_fadeTime = 2;
        SoundItem m_mainTheme, m_winTheme, m_loseTheme;
        RECORD(BattleMainThemeSound)
    };

    // ---- What the player has set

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

    /// Whether the device has muted the game.
    bool IsMutedNatively() const;
    /// Silences all for a while; what the player has set stays.
    void MuteAll();
    void UnmuteAll();

    // ---- Schemes. Only one is loaded at a time.

    Duskel::Async::Task<> LoadInterfaceSounds();
    Duskel::Async::Task<> UnloadInterfaceSounds();
    /// Loads them with the village's music.
    Duskel::Async::Task<> LoadVillageSounds();
    Duskel::Async::Task<> UnloadVillageSounds();
    /// Loads them with the arena's music.
    Duskel::Async::Task<> LoadBattleSounds(BattleMode battleMode, std::string arenaName);
    Duskel::Async::Task<> UnloadBattleSounds();
    Duskel::Async::Task<> LoadScheme(std::string path);
    Duskel::Async::Task<> UnloadScheme(std::string path);
    static std::string ApplyQuality(const std::string& path) { return path + "_high"; }
    BX::Core::Asynchrony::TaskTracker TaskTracker;

    // ---- Sounds

    /// Plays a clip at the parent's place, or at the manager's own.
    base::Ref<AudioSourceController> PlayAudioClip(SoundLevel soundLevel, std::string soundName,
                                                   engine::Handle<engine::SceneObject> parentTransform,
                                                   bool followTransform, engine::Handle<engine::Object> item);
    base::Ref<AudioSourceController> PlayAudioClip(SoundLevel soundLevel, std::string soundName, Vector3f position,
                                                   engine::Handle<engine::SceneObject> parentTransform,
                                                   bool followTransform, engine::Handle<engine::Object> item);
    /// None is reported.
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

    /// Puts the player's ears there; none: back to the manager.
    void ChangeMainCamera(engine::Handle<engine::SceneObject> cameraSceneObject);

    // ---- A battle

    void GameBegin();
    /// The player sees the battle, and the state that a host has sent is there: the announcer knows what has passed.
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
    /// Sets the volume that the player has chosen.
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
    std::string m_narrationScheme; // that is loaded; the player may change the language during a battle
    bool m_battleStarted = false;
    Subscriptions m_subscriptions; // to the switches of the device, which stay
};
