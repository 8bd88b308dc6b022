#pragma once

#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/animation/Animation.h"
#include "game/characters/animation/CharacterTask.h"

class CharacterAnimationManager;
class CharacterRenderer;

/// How the clips of a battle come and go. Made by designers.
class CharacterAnimationSettings final : public engine::Asset {
public:
    /// Nobody's clips come in the background.
    bool ImmediateLoad() const noexcept { return _immediateLoad; }
    bool CollectStats() const noexcept { return _collectStats; }
    /// Whether clips that nobody uses go without waiting.
    bool AlwaysUnloadUnused() const noexcept { return _alwaysUnloadUnused; }
    bool AlwaysImmediateLoadForLocalPlayer() const noexcept { return _alwaysImmediateLoadForLocalPlayer; }
    /// One pass unloads one more than that at most.
    int32_t MaxUnloadedAnimationsPerTick() const noexcept { return _maxUnloadedAnimationsPerTick; }
    // In seconds.
    float UnloadUnusedTime() const noexcept { return _unloadUnusedTime; }
    float UnloadTickInterval() const noexcept { return _unloadTickInterval; }
    /// By which part of their usual speed all fighters become slower in a second when the battle is over.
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

/// How one clip plays on one fighter: it follows the clock of his task, which the battle's logic drives. The clip is
/// loaded when the fighter first needs it.
class CharacterAnimationState final : public base::Object {
public:
    using Clip = StreamAsset<engine::AnimationClip>;

    INNER_ENUM(State, int32_t, Unloaded, Loading, Loaded)

    CharacterAnimationState(base::Ref<Clip> animClipAsset, base::Ref<IStreamAssetBundle> bundle,
                            CharacterRenderer& characterRenderer);

    /// Comes in over that many seconds, as soon as the clip is there. Does nothing while the fighter's archive isn't.
    void PlayTask(CharacterTask& task, float crossFadeTime);
    /// Shows it once on that part of him, while his tasks go on.
    void PlayOver(CharacterTask& task, const engine::SceneObject& part);
    /// Where the last task is, or has ended.
    void ShowAgain() {
        if (IsLoaded() && _task) CrossFade(0);
    }
    // These bring it in line with the task while that runs.
    void UpdateTime();
    void UpdateSpeed();
    /// Shows where the task was so many seconds ago.
    void ShowLate(float seconds);

    const std::string& Name() const { return _animClipAsset->GetName(); }
    bool IsLoading() const noexcept { return _state == State::Loading; }
    bool IsLoaded() const noexcept { return _state == State::Loaded; }
    /// Whether its last task still runs.
    bool IsTaskUsed() const { return _task && !_task->IsFinished(); }
    void Unload();
    void Dispose();

    static engine::WrapMode ToWrapMode(CharacterTaskDesc::Type type);

private:
    /// No clip plays faster, however much a fighter hurries.
    static constexpr float MaxSpeed = 1.4f;
    static inline bool _hasMissingAnimations = false; // one report is enough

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

/// Unloads the clips of a battle that no fighter has used for a while.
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
    /// How a clip is used that somebody has loaded.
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

    /// Throws when there are no settings.
    void Init();
    void DeInit();
    void Tick();
    void LogAnimationStats() const;

    // What the states of clips call.

    void HandleStateLoad(CharacterAnimationState& state, Clip& clip);
    void HandleStateUnload(CharacterAnimationState& state, Clip& clip);
    void HandlePlay(const Clip& clip);

private:
    AssetStats* StatsOf(const Clip& clip);
    /// Whether it is.
    bool UnloadIfUnused(const base::Ref<Clip>& clip);
    /// Whoever counts on it.
    static void UnloadAnimation(CurrentUsageState& usage, Clip& clip);

    TotalStats _stats;
    const base::Ref<CharacterAnimationSettings> _settings;
    BXList<base::Ref<Clip>> _usedAnimations; // in the order in which they were first loaded
    BXDictionary<base::Ref<Clip>, CurrentUsageState> _statesByAnimation;
    float _tickTimeLeft = 0;
};

namespace ZR_Client {

/// Something on a fighter that moves by itself, such as a cape with clips of its own. Events of clips call it. No
/// template has one yet.
class SecondaryAnimationPlayer final : public engine::Component {
public:
    void PlaySecondaryAnimation(std::string_view animationName);
    RECORD(SecondaryAnimationPlayer)

private:
    engine::Handle<engine::Animation> _secondaryAnimation;
    float _crossfadeTime = 0;
};

}
