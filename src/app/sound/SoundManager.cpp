/*
 * Owns the pools of audio sources, the clips of the loaded schemes, the music and the volumes. A
 * request to play goes through PlayAudioClip to the pool of its level, which picks a controller,
 * starts it and returns it to the caller. Loading a scheme adds its clips to one map by name,
 * where GetClip finds them. InitAsync has to build the pools before anything can play. In a
 * battle, LoadBattleSounds starts quiet music, GameBegin lets Tick drive the announcer and voice
 * chat, GameShow raises the music, and GameEnd and UnloadBattleSounds undo this.
 */
#include "app/sound/SoundManager.h"

#include "app/assets/AssetProvider.h"
#include "app/profile/Profile.h"
#include "app/singletons/EngineAsync.h"
#include "app/sound/MuteObservers.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "core/diagnostics/Assert.h"
#include "engine/template/Instantiate.h"

using BX::Core::Assert;
using BX::Core::BooleanGuard;
using BX::Core::Engine::AssetProvider;
using Duskel::Async::Task;

DESCRIBE(SoundScheme, Base<engine::Asset>, m_clips)
DESCRIBE(SoundManager::SoundLevelCount, m_audioType, m_level, m_audioSource, m_count)
DESCRIBE(SoundManager::BattleMainThemeSound, m_arenaName, m_loadingSoundVolume, m_fadeTime, m_mainTheme, m_winTheme,
         m_loseTheme)
DESCRIBE(SoundManager, Base<engine::Component>, m_listener, m_levelCounts, m_villageMainTheme, m_battleMainThemes,
         m_woodBlockSound, m_metalBlockSound, m_narrationController)

namespace {
constexpr const char* InterfacePath = "audio/schemes/interface";
constexpr const char* PlayerVillagePath = "audio/schemes/player_village";
constexpr const char* CommonPath = "audio/schemes/battle_common";
// Completed with the arena's name in lower case: "Desert" gives "audio/schemes/battle_desert". An
// arena called "common" would collide with CommonPath. LoadScheme appends the quality suffix, but
// schemes are registered without it.
constexpr const char* BattlePathPrefix = "audio/schemes/battle_";

// The settings live in the profile and aren't cached here, so each read sees the current values.
SoundSettings& Settings() { return Profile::Instance().SoundSettings; }
// May be null, as the voice chat is registered separately, so callers check it.
base::Ptr<IBattleVoiceController> Voice() { return BX::Core::SingletonManual<IBattleVoiceController>::Instance(); }
}

// ---- Pools

void SoundManager::SoundLevelCount::Init() {
    engine::SceneObject& source = m_audioSource->GetObject();
    // The copies are placed beside the prototype, under the same parent. At least one is needed,
    // because GetAudioSourceController falls back to the first element.
    for (int32_t i = 0; i < m_count; ++i) {
        auto& copy = engine::Instantiate(source, {.Parent = source.Parent()});
        AudioSourceControllers.Add(base::Make<AudioSourceController>(copy.Get<engine::AudioSource>()));
    }
}

void SoundManager::SoundLevelCount::DeInit() {
    for (const auto& controller : AudioSourceControllers) {
        // Each sound is stopped while its source still exists.
        controller->Stop();
        engine::Destroy(controller->AudioSource()->GetObject());
    }
    AudioSourceControllers.Clear();
}

void SoundManager::SoundLevelCount::Tick() {
    for (const auto& controller : AudioSourceControllers) controller->Tick();
}
void SoundManager::SoundLevelCount::SetVolume(float volume) {
    for (const auto& controller : AudioSourceControllers) controller->SetSettingsVolume(volume);
}

// The controller remains the pool's. Once its sound has ended, it may be given to another caller,
// so holders must unsubscribe and drop it then.
base::Ref<AudioSourceController>
SoundManager::SoundLevelCount::PlayAudioClip(std::string soundName, engine::Handle<engine::Object> soundObject,
                                             Vector3f position, engine::Handle<engine::SceneObject> parentTransform,
                                             bool followTransform) {
    auto controller = GetAudioSourceController();
    controller->Play(std::move(soundName), std::move(soundObject), position, std::move(parentTransform),
                     followTransform);
    return controller;
}

// Takes the first idle controller. If there is none, it takes over the farthest: with squared
// distances of 4, 25 and 9, the second one. Among equals the earlier one is taken.
base::Ref<AudioSourceController> SoundManager::SoundLevelCount::GetAudioSourceController() {
    for (const auto& controller : AudioSourceControllers)
        if (!controller->IsPlaying()) return controller;
    base::Ref<AudioSourceController> farthest = AudioSourceControllers[0];
    for (const auto& controller : AudioSourceControllers)
        if (GetDistance(*controller->AudioSource()) > GetDistance(*farthest->AudioSource())) farthest = controller;
    // Stopping a sound can raise EventStopPlaying of its SoundItem, and an item waiting in
    // PlayQueued then plays from inside this call. This source is idle at that moment, so it may
    // be the one taken.
    do farthest->Stop();
    while (farthest->IsPlaying()); // a queued sound may have started on it immediately
    return farthest;
}

float SoundManager::SoundLevelCount::GetDistance(const engine::AudioSource& source) {
    // Squares keep the order of distances, so comparing them needs no root: 3 and 5 compare as 9
    // and 25.
    return (source.GetObject().Position() - Instance().m_listener->GetObject().Position()).sqrMagnitude();
}

// ---- Initialisation and disposal

Task<> SoundManager::InitAsync() {
    for (SoundLevelCount& level : m_levelCounts) {
        level.Init();
        // Points into m_levelCounts, so that list must not grow or shrink from here on.
        m_soundLevels.Add(level.Level(), &level);
    }
    // Needs the controllers created above, since the volume is set on each of them.
    for (const AudioType type : {AudioType::Sound, AudioType::Music, AudioType::Narration}) ApplyVolume(type);
    m_subscriptions.Add(NativeVolumeObserver::EventMuteWithVolumeChanged,
                        Method<&SoundManager::OnNativeVolumeObserverMuteWithVolumeChanged>(this));
    m_subscriptions.Add(MuteSwitchDetector::EventMuteSwitchChanged,
                        Method<&SoundManager::OnMuteSwitchDetectorMuteSwitchChanged>(this));
    return {};
}

Task<> SoundManager::DisposeAsync() {
    // Comes first, so that a change of the device's mute state can't reach the pools while they
    // are taken apart.
    m_subscriptions.Clear();
    GameEnd();
    // CurrentBattleSound is set at the end of LoadBattleSounds, when its schemes are loaded. If a
    // load broke off earlier, the loop below unloads the schemes that did arrive.
    if (CurrentBattleSound) co_await UnloadBattleSounds();
    std::vector<std::string> paths;
    // The paths are copied because UnloadScheme removes entries from m_schemeObjects, which would
    // disturb a loop over it.
    for (const auto& [path, scheme] : m_schemeObjects) paths.push_back(path);
    for (const std::string& path : paths) co_await UnloadScheme(path);
    for (SoundLevelCount& level : m_levelCounts) level.DeInit();
    co_await SingletonSceneObjectManual::DisposeAsync();
}

/// If the same sound starts several times in a frame, keeps only the nearest: together they would just be louder.
static void StopDuplicates(const BXList<SoundManager::SoundLevelCount>& levels) {
    const auto forEachNew = [&](auto action) {
        for (const auto& level : levels)
            for (const auto& sound : level.AudioSourceControllers) {
                const engine::AudioSource& source = *sound->AudioSource();
                // A time of zero means that the sound has only just started. Loops are left alone
                // even if they share a clip.
                if (source.IsPlaying() && source.Time() == 0 && !source.IsLooping) action(*sound, source);
            }
    };
    // The address breaks ties, so exactly one of several equally near sounds remains. With squared
    // distances of 4, 4 and 9 for one clip, the sound with the lower address of the first two
    // stays and the others stop.
    const auto rank = [](const engine::AudioSource& source) { // unique, since it includes the address
        return std::pair(SoundManager::SoundLevelCount::GetDistance(source), &source);
    };
    forEachNew([&](AudioSourceController& sound, const engine::AudioSource& source) {
        bool isDuplicate = false;
        // Compares across all levels, not just within a pool. A sound doesn't count as its own
        // duplicate, because its rank isn't less than itself. Stopped sounds drop out of later
        // comparisons, but the lowest rank is never stopped, so the order of the loop doesn't
        // matter.
        forEachNew([&](AudioSourceController&, const engine::AudioSource& other) {
            isDuplicate |= other.Clip == source.Clip && rank(other) < rank(source);
        });
        if (isDuplicate) sound.Stop();
    });
}

void SoundManager::Tick() {
    base::Unhandled::RunVisual([this] {
        // Leaves only this lambda: the pools below must tick outside battles too.
        if (!m_battleStarted) return;
        m_narrationController.Tick();
        if (const auto voice = Voice(); voice && !GameProgram().IsReplay()) voice->Tick();
    });
    base::Unhandled::RunVisual([this] {
        for (SoundLevelCount& level : m_levelCounts) level.Tick();
        StopDuplicates(m_levelCounts);
    });
}

void SoundManager::GameBegin() {
    m_battleStarted = true;
    // Tick and GameEnd test the same condition, so Init and DeInit pair up only if IsReplay stays
    // the same during the battle.
    if (const auto voice = Voice(); voice && !GameProgram().IsReplay()) voice->Init();
}

void SoundManager::GameShow() {
    FadeBattleMainTheme();
    // Tick has already been running the announcer since GameBegin, so its Tick must cope with
    // coming before Init.
    m_narrationController.Init();
}

void SoundManager::GameEnd() {
    // Makes a repeated call do nothing, which DisposeAsync relies on, as it calls this whether or
    // not a battle is running.
    if (!std::exchange(m_battleStarted, false)) return;
    m_narrationController.DeInit();
    if (const auto voice = Voice(); voice && !GameProgram().IsReplay()) voice->DeInit();
}

void SoundManager::ChangeMainCamera(engine::Handle<engine::SceneObject> cameraSceneObject) {
    engine::SceneObject& listener = m_listener->GetObject();
    listener.SetParent(cameraSceneObject ? cameraSceneObject : GetObject());
    // Drops any offset left from the old parent, so the listener sits exactly on the new one. The
    // pools measure distances from here when they choose a source to reuse.
    listener.SetLocalPosition({});
    listener.SetLocalRotation(Quaternion::identity);
}

// ---- Schemes

Task<> SoundManager::LoadScheme(std::string path) {
    // Not used below, but it must live until the coroutine ends: it marks the load as running.
    const auto loading = TaskTracker.TrackSingly();
    const auto scheme = co_await AssetProvider::Instance().LoadAssetAsync<SoundScheme>(ApplyQuality(path));
    if (!scheme) throw base::IOException("Missing sound scheme '" + path + "'.");
    auto clips = m_clips; // a copy, so that either all clips are added or none
    // Clips of all schemes share this map and UnloadScheme removes them by name alone, so a name
    // must belong to only one loaded scheme.
    for (const base::Ref<engine::AudioClip>& clip : scheme->Clips()) clips.Add(clip->Name(), clip);
    // Comes before the move, so that m_clips is still unchanged if this throws.
    m_schemeObjects.Add(path, scheme);
    m_clips = std::move(clips);
}

Task<> SoundManager::UnloadScheme(std::string path) {
    BooleanGuard::ShouldBeTrue(m_schemeObjects.ContainsKey(path), path, "only loaded schemes can be unloaded");
    // Keeps the scheme alive after its entry is removed, until it is unloaded below.
    const base::Ref<SoundScheme> scheme = m_schemeObjects[path];
    for (const base::Ref<engine::AudioClip>& clip : scheme->Clips()) m_clips.Remove(clip->Name());
    m_schemeObjects.Remove(path);
    engine::Resources::Unload(*scheme);
    // Both maps were updated before this wait, so GetClip can't hand out a clip of this scheme
    // while memory is being released.
    co_await EngineAsync::Run(engine::Resources::ReleaseUnused());
}

Task<> SoundManager::LoadInterfaceSounds() { return LoadScheme(InterfacePath); }
Task<> SoundManager::UnloadInterfaceSounds() { return UnloadScheme(InterfacePath); }

Task<> SoundManager::LoadVillageSounds() {
    co_await LoadScheme(PlayerVillagePath);
    // Only after the load, when the scheme's clips can be found by name.
    PlayVillageMainTheme(/*fadeLength*/ 0);
}
Task<> SoundManager::UnloadVillageSounds() {
    // The stop is requested while the scheme's clips are still loaded.
    StopVillageMainTheme(/*fadeLength*/ 0);
    return UnloadScheme(PlayerVillagePath);
}

Task<> SoundManager::LoadBattleSounds(BattleMode battleMode, std::string arenaName) {
    // The schemes are awaited one after the other, because LoadScheme doesn't allow loads to
    // overlap.
    co_await LoadScheme(CommonPath);
    m_arenaScheme = BattlePathPrefix + base::ToLower(arenaName);
    co_await LoadScheme(m_arenaScheme);
    if (NarrationController::IsActiveFor(battleMode)) {
        const std::string narration = m_narrationController.NarrationSoundScheme();
        co_await LoadScheme(narration);
        // Set only once the load has succeeded, so that UnloadBattleSounds doesn't ask for a
        // scheme that isn't there.
        m_narrationScheme = narration;
    }
    PlayBattleMainTheme(arenaName);
}

Task<> SoundManager::UnloadBattleSounds() {
    // Ends the music before its clips go. The unloads below need a completed LoadBattleSounds, as
    // UnloadScheme rejects paths that aren't loaded.
    StopBattleMainTheme();
    co_await UnloadScheme(CommonPath);
    co_await UnloadScheme(m_arenaScheme);
    const std::string narration = std::exchange(m_narrationScheme, "");
    if (!narration.empty()) co_await UnloadScheme(narration);
}

// ---- Sounds

base::Ref<AudioSourceController> SoundManager::PlayAudioClip(SoundLevel soundLevel, std::string soundName,
                                                             engine::Handle<engine::SceneObject> parentTransform,
                                                             bool followTransform,
                                                             engine::Handle<engine::Object> item) {
    const Vector3f position = parentTransform ? parentTransform->Position() : GetObject().Position();
    return PlayAudioClip(soundLevel, std::move(soundName), position, parentTransform, followTransform, std::move(item));
}

base::Ref<AudioSourceController> SoundManager::PlayAudioClip(SoundLevel soundLevel, std::string soundName,
                                                             Vector3f position,
                                                             engine::Handle<engine::SceneObject> parentTransform,
                                                             bool followTransform,
                                                             engine::Handle<engine::Object> item) {
    // The level needs an entry in m_levelCounts, from which InitAsync filled this map. Without a
    // parent the sound is attached to the manager, but the given position still applies.
    return m_soundLevels[soundLevel]->PlayAudioClip(std::move(soundName), std::move(item), position,
                                                    parentTransform ? parentTransform : GetObject(), followTransform);
}

base::Ref<engine::AudioClip> SoundManager::GetClip(const std::string& clipName,
                                                   const engine::Handle<engine::Object>& item) const {
    // Searches only the schemes loaded at this moment, so a correct name also fails once its
    // scheme has been unloaded.
    if (const auto* clip = m_clips.Find(clipName)) return *clip;
    const std::string detail = item ? "component name: " + item->Name() : "cannot find component";
    Assert::Throw("ZR-12664: Audio clip '" + clipName + "' is not loaded! (" + detail + ")");
    return nullptr;
}

void SoundManager::PlayBuySound() {
    PlayAudioClip(SoundLevel::InterfaceLevel, "buy_money", /*parentTransform*/ nullptr, /*followTransform*/ false,
                  /*item*/ nullptr);
}

void SoundManager::PlayBlockSound(WeaponMaterialType firstWeaponMaterialType,
                                  WeaponMaterialType secondWeaponMaterialType,
                                  engine::Handle<engine::SceneObject> target) {
    // One wooden weapon is enough for the wood sound; metal is heard only for metal against metal.
    // Each material has a single SoundItem, so a new block cuts off the previous one of the same
    // material.
    const bool isWood =
        firstWeaponMaterialType == WeaponMaterialType::Wood || secondWeaponMaterialType == WeaponMaterialType::Wood;
    (isWood ? m_woodBlockSound : m_metalBlockSound).Play(*this, std::move(target), /*followTransform*/ false);
}

// ---- Music

void SoundManager::PlayVillageMainTheme(float fadeLength) {
    m_villageMainTheme.PlayWithFade(*this, /*transform*/ nullptr, /*followTransform*/ false, fadeLength,
                                    /*startVolume*/ 0,
                                    /*finishVolume*/ 1);
}
void SoundManager::StopVillageMainTheme(float fadeLength) {
    // The fade starts from 1, the volume on which PlayVillageMainTheme ends.
    m_villageMainTheme.StopWithFade(fadeLength, /*startVolume*/ 1, /*finishVolume*/ 0);
}

void SoundManager::PlayBattleMainTheme(const std::string& arenaName) {
    const auto found = std::ranges::find_if(m_battleMainThemes, [&](const BattleMainThemeSound& theme) {
        return base::ToLower(theme.m_arenaName) == base::ToLower(arenaName);
    });
    // CurrentBattleSound keeps its value in this case, so the other music methods don't notice the
    // failed call.
    if (found == m_battleMainThemes.end()) return Assert::Throw("The arena '" + arenaName + "' has no music.");
    // Points into m_battleMainThemes, which must not be resized while this is set.
    CurrentBattleSound = &*found;
    found->m_mainTheme.PlayWithFade(*this, /*transform*/ nullptr, /*followTransform*/ false, /*fadeLength*/ 0,
                                    /*startVolume*/ 0, found->m_loadingSoundVolume);
}

void SoundManager::FadeBattleMainTheme() {
    if (!CurrentBattleSound) return;
    // Starts from the volume that PlayBattleMainTheme left, so there is no jump. By default it
    // rises from 0.5 to 1 with a fade time of 2.
    CurrentBattleSound->m_mainTheme.Fade(CurrentBattleSound->m_fadeTime, CurrentBattleSound->m_loadingSoundVolume, 1);
}

void SoundManager::PlayWinOrLoseTheme(bool isTeamWin) {
    if (!CurrentBattleSound) return;
    // CurrentBattleSound stays set, so that StopBattleMainTheme can still end the win or lose
    // theme.
    CurrentBattleSound->m_mainTheme.Stop();
    (isTeamWin ? CurrentBattleSound->m_winTheme : CurrentBattleSound->m_loseTheme).Play();
}

void SoundManager::StopBattleMainTheme() {
    if (!CurrentBattleSound) return;
    // Any of the three may be playing by now; Stop leaves an idle one silent.
    CurrentBattleSound->m_mainTheme.Stop();
    CurrentBattleSound->m_winTheme.Stop();
    CurrentBattleSound->m_loseTheme.Stop();
    CurrentBattleSound = nullptr;
}

// ---- Volumes

bool SoundManager::IsMutedNatively() const {
    return NativeVolumeObserver::IsMuted || MuteSwitchDetector::IsSwitchEnabled();
}

// The argument is ignored because it describes only one of the two causes. If the volume is turned
// up while the mute switch is still on, the sounds must stay muted.
void SoundManager::OnNativeVolumeObserverMuteWithVolumeChanged(bool) { IsMutedNatively() ? MuteAll() : UnmuteAll(); }
void SoundManager::OnMuteSwitchDetectorMuteSwitchChanged(bool) { IsMutedNatively() ? MuteAll() : UnmuteAll(); }

// This state isn't stored. The next ApplyVolume for a type, for example from SetMusicVolume,
// replaces the zero with the volume from the settings.
void SoundManager::MuteAll() {
    for (const AudioType type : {AudioType::Music, AudioType::Sound, AudioType::Narration}) UpdateVolume(type, 0);
}
void SoundManager::UnmuteAll() {
    for (const AudioType type : {AudioType::Music, AudioType::Sound, AudioType::Narration}) ApplyVolume(type);
}

void SoundManager::ApplyVolume(AudioType type) {
    switch (type) {
    // Switching a type off leaves its stored volume alone. With music off and a volume of 0.7 the
    // pools get 0, and switching it on brings back 0.7.
    case AudioType::Music: return UpdateVolume(type, MusicEnabled() ? MusicVolume() : 0);
    case AudioType::Sound: return UpdateVolume(type, SoundEnabled() ? SoundVolume() : 0);
    case AudioType::Narration: return UpdateVolume(type, NarrationEnabled() ? NarrationVolume() : 0);
    }
}

void SoundManager::UpdateVolume(AudioType type, float volume) {
    // Several levels can share a type, and all of them are set. The device's mute overrides the
    // given volume, so a setting changed meanwhile is heard only after UnmuteAll.
    for (SoundLevelCount& level : m_levelCounts)
        if (level.AudioType() == type) level.SetVolume(IsMutedNatively() ? 0 : volume);
}

bool SoundManager::MusicEnabled() const { return Settings().MusicEnabled; }
bool SoundManager::SoundEnabled() const { return Settings().SoundEnabled; }
bool SoundManager::NarrationEnabled() const { return Settings().NarrationEnabled; }
bool SoundManager::VoiceIncomingEnabled() const { return Settings().VoiceIncomingEnabled; }
bool SoundManager::VoiceOutcomingEnabled() const { return Settings().VoiceOutcomingEnabled; }
float SoundManager::MusicVolume() const { return Settings().MusicVolume; }
float SoundManager::SoundVolume() const { return Settings().SoundVolume; }
float SoundManager::NarrationVolume() const { return Settings().NarrationVolume; }
float SoundManager::VoiceIncomingVolume() const { return Settings().VoiceIncomingVolume; }
float SoundManager::VoiceOutcomingVolume() const { return Settings().VoiceOutcomingVolume; }

void SoundManager::SetMusicEnabled(bool isEnabled) {
    // Stored first, because ApplyVolume reads the setting back from the profile.
    Settings().MusicEnabled = isEnabled;
    ApplyVolume(AudioType::Music);
}
void SoundManager::SetSoundEnabled(bool isEnabled) {
    Settings().SoundEnabled = isEnabled;
    ApplyVolume(AudioType::Sound);
}
void SoundManager::SetNarrationEnabled(bool isEnabled) {
    Settings().NarrationEnabled = isEnabled;
    ApplyVolume(AudioType::Narration);
}
void SoundManager::SetMusicVolume(float volume) {
    // While music is switched off, the new volume is kept but not heard.
    Settings().MusicVolume = volume;
    ApplyVolume(AudioType::Music);
}
void SoundManager::SetSoundVolume(float volume) {
    Settings().SoundVolume = volume;
    ApplyVolume(AudioType::Sound);
}
void SoundManager::SetNarrationVolume(float volume) {
    Settings().NarrationVolume = volume;
    ApplyVolume(AudioType::Narration);
}
void SoundManager::SetVoiceIncomingEnabled(bool isEnabled) {
    // Voice chat has no pool here, so ApplyVolume can't reach it. The new value is stored and then
    // announced, so a listener that reads the setting already sees it. The event is raised even if
    // nothing changed.
    Settings().VoiceIncomingEnabled = isEnabled;
    EventVoiceIncomingEnabledChanged.SafeInvoke(isEnabled);
}
void SoundManager::SetVoiceOutcomingEnabled(bool isEnabled) {
    Settings().VoiceOutcomingEnabled = isEnabled;
    EventVoiceOutcomingEnabledChanged.SafeInvoke(isEnabled);
}
void SoundManager::SetVoiceIncomingVolume(float volume) {
    Settings().VoiceIncomingVolume = volume;
    EventVoiceIncomingVolumeChanged.SafeInvoke(volume);
}
void SoundManager::SetVoiceOutcomingVolume(float volume) {
    Settings().VoiceOutcomingVolume = volume;
    EventVoiceOutcomingVolumeChanged.SafeInvoke(volume);
}
