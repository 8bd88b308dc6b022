#pragma once

#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/animation/Animation.h"
#include "game/characters/animation/CharacterTask.h"

class CharacterAnimationManager;
class CharacterRenderer;

/// How the clips of a battle are loaded and unloaded. Made by designers.
class CharacterAnimationSettings final : public engine::Asset {
public:
    /// True if clips are never loaded in the background.
    bool ImmediateLoad() const noexcept { return _immediateLoad; }
    bool CollectStats() const noexcept { return _collectStats; }
    /// True if unused clips are unloaded immediately.
    bool AlwaysUnloadUnused() const noexcept { return _alwaysUnloadUnused; }
    bool AlwaysImmediateLoadForLocalPlayer() const noexcept { return _alwaysImmediateLoadForLocalPlayer; }
    /// Every UnloadTickInterval, at most this many clips plus one are unloaded.
    int32_t MaxUnloadedAnimationsPerTick() const noexcept { return _maxUnloadedAnimationsPerTick; }
    // In seconds.
    float UnloadUnusedTime() const noexcept { return _unloadUnusedTime; }
    float UnloadTickInterval() const noexcept { return _unloadTickInterval; }
    /// The fraction of their speed that all characters lose per second after the battle is over.
    float EndingAnimationSlowdownSpeed() const noexcept { return _endingAnimationSlowdownSpeed; }
    RECORD(CharacterAnimationSettings)

private:
    bool _immediateLoad = false;
    bool _collectStats = false;
    bool _alwaysUnloadUnused = false;
    bool _alwaysImmediateLoadForLocalPlayer = true;
    int32_t _maxUnloadedAnimationsPerTick = 0;
    float _unloadUnusedTime = 0;
    float _unloadTickInterval = 0;
    float _endingAnimationSlowdownSpeed = 0.5f;
};

/// Plays one clip on one character: it follows the clock of the character's task, which the battle's logic drives. The
/// clip is loaded when the character first needs it.
class CharacterAnimationState final : public base::Object {
public:
    using Clip = StreamAsset<engine::AnimationClip>;

    INNER_ENUM(State, int32_t, Unloaded, Loading, Loaded)

    CharacterAnimationState(base::Ref<Clip> animClipAsset, base::Ref<IStreamAssetBundle> bundle,
                            CharacterRenderer& characterRenderer);

    /// Loads the clip if necessary, then fades it in over `crossFadeTime` seconds. If the archive with the character's
    /// clips isn't loaded yet, the clip isn't played.
    void PlayTask(CharacterTask& task, float crossFadeTime);
    /// Plays the clip once on this part of the body, while the character's tasks go on.
    void PlayOverlay(CharacterTask& task, const engine::SceneObject& part);
    /// Shows the clip at the current or final time of the last task.
    void RestorePose() {
        if (IsLoaded() && _task) CrossFade(0);
    }
    // While the task runs, these synchronise the clip with it.
    void UpdateTime();
    void UpdateSpeed();
    /// Shows the pose from this many seconds ago.
    void ShowDelayed(float seconds);

    const std::string& Name() const { return _animClipAsset->GetName(); }
    bool IsLoading() const noexcept { return _state == State::Loading; }
    bool IsLoaded() const noexcept { return _state == State::Loaded; }
    /// True while its last task runs.
    bool IsTaskUsed() const { return _task && !_task->IsFinished(); }
    void Unload();
    void Dispose();

    static engine::WrapMode ToWrapMode(CharacterTaskDesc::Type type);

private:
    /// Applied when the speed of a running task changes. The speed with which a task starts isn't limited.
    static constexpr float MaxSpeed = 1.4f;
    static inline bool _hasMissingAnimations = false; // only one is reported

    CharacterAnimationManager& AnimationManager() const;
    void LoadAsync();
    void LoadImmediate();
    void StopLoading();
    void OnAnimClipLoaded(Clip& clip);
    void FinishLoading();
    void CrossFade(float seconds);

    base::Ref<Clip> _animClipAsset;
    base::Ref<IStreamAssetBundle> _bundle;
    engine::Handle<CharacterRenderer> _characterRenderer;
    State _state = State::Unloaded;
    base::Ref<engine::AnimationState> _data;
    base::Ref<CharacterTask> _task;
    float _crossFadeTime = 0;
};

/// During a battle, unloads clips that no character has used for a while.
class CharacterAnimationManager {
public:
    using Clip = CharacterAnimationState::Clip;

    struct AssetStats {
        float LoadAttempts = 0, UnloadAttempts = 0, PlayAttempts = 0;
        RECORD(AssetStats)
    };
    struct TotalStats {
        float AssetLoadAttempts = 0, AssetUnloadAttempts = 0;
        BXDictionary<std::string, AssetStats> StatsByAsset;
        RECORD(TotalStats)
    };
    /// The use of a loaded clip.
    struct CurrentUsageState {
        float LastUsedTime = 0; // when a task last ran
        BXList<base::Ref<CharacterAnimationState>> States;
    };

    explicit CharacterAnimationManager(base::Ref<CharacterAnimationSettings> settings)
        : _settings(std::move(settings)) {}

    bool ImmediateLoad() const { return _settings->ImmediateLoad(); }
    bool AlwaysImmediateLoadForLocalPlayer() const { return _settings->AlwaysImmediateLoadForLocalPlayer(); }
    float EndingAnimationSlowdownSpeed() const { return _settings->EndingAnimationSlowdownSpeed(); }
    const TotalStats& Stats() const noexcept { return _stats; }

    /// Throws if there are no settings.
    void Init();
    void DeInit();
    void Tick();
    void LogAnimationStats() const;

    // Called by the states of the clips.

    void HandleStateLoad(CharacterAnimationState& state, Clip& clip);
    void HandleStateUnload(CharacterAnimationState& state, Clip& clip);
    void HandlePlay(const Clip& clip);

private:
    AssetStats* StatsOf(const Clip& clip);
    /// Returns whether it has unloaded the clip.
    bool UnloadIfUnused(const base::Ref<Clip>& clip);
    /// Also unloads the states that use the clip.
    static void UnloadAnimation(CurrentUsageState& usage, Clip& clip);

    TotalStats _stats;
    const base::Ref<CharacterAnimationSettings> _settings;
    BXList<base::Ref<Clip>> _usedAnimations; // in the order in which they were first loaded
    BXDictionary<base::Ref<Clip>, CurrentUsageState> _statesByAnimation;
    float _tickTimeLeft = 0;
};

namespace ZR_Client {

/// Animates something that a character wears, such as a cape. Called by events in the character's clips. Not used by
/// any template yet.
class SecondaryAnimationPlayer final : public engine::Component {
public:
    void PlaySecondaryAnimation(std::string_view animationName);
    RECORD(SecondaryAnimationPlayer)

private:
    engine::Handle<engine::Animation> _secondaryAnimation;
    float _crossfadeTime = 0;
};

}
