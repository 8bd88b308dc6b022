/*
 * Ties a character's clips to the tasks of the battle's logic and frees clips that have fallen out
 * of use. A state loads its clip when it is first played, at once or in the background, adds it to
 * the character's animation and from then on copies time and speed from the task. It reports loads
 * and unloads to the manager, which keeps the holders and the last use of each loaded clip. The
 * manager's Tick looks for idle clips and unloads them through their states, which then sign off.
 * Init has to come before Tick, which reads the settings checked there.
 */
#include "client/presentation/characters/CharacterAnimation.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "core/diagnostics/Guards.h"
#include "core/events/ViewSubscriptions.h"
#include "core/serialization/JsonSerializer.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "logging/Logger.h"

using Clip = CharacterAnimationState::Clip;

DESCRIBE(CharacterAnimationSettings, Base<engine::Asset>, _immediateLoad, _collectStats, _alwaysUnloadUnused,
         _alwaysImmediateLoadForLocalPlayer, _maxUnloadedAnimationsPerTick, _unloadUnusedTime, _unloadTickInterval,
         _endingAnimationSlowdownSpeed)
DESCRIBE(CharacterAnimationManager::AssetStats, LoadAttempts, UnloadAttempts, PlayAttempts)
DESCRIBE(CharacterAnimationManager::TotalStats, AssetLoadAttempts, AssetUnloadAttempts, StatsByAsset)

// ---- One clip of one character

CharacterAnimationState::CharacterAnimationState(base::Ref<Clip> animClipAsset, base::Ref<IStreamAssetBundle> bundle,
                                                 CharacterRenderer& characterRenderer)
    : _animClipAsset(std::move(animClipAsset)), _bundle(std::move(bundle)), _characterRenderer(characterRenderer) {}

CharacterAnimationManager& CharacterAnimationState::AnimationManager() const {
    return CharactersRenderer::Instance()->AnimationManager;
}

engine::WrapMode CharacterAnimationState::ToWrapMode(CharacterTaskDesc::Type type) {
    return type == CharacterTaskDesc::Type::Looped ? engine::WrapMode::Loop : engine::WrapMode::Hold;
}

void CharacterAnimationState::PlayTask(CharacterTask& task, float crossFadeTime) {
    CharacterAnimationManager& manager = AnimationManager();
    manager.HandlePlay(*_animClipAsset);
    // Both values are stored before any loading: FinishLoading takes the wrap mode from the task,
    // and OnAnimClipLoaded fades with the stored time. Another call during a background load just
    // replaces them, so the clip starts with the newest task.
    _crossFadeTime = crossFadeTime;
    _task = base::Ref(&task);
    if (!IsLoaded()) {
        if (!_bundle->IsLoaded()) return;
        // Another character's state may have loaded the same asset already; then only this
        // character's part of the work is left.
        if (_animClipAsset->IsLoaded())
            FinishLoading();
        else if (manager.ImmediateLoad() ||
                 (manager.AlwaysImmediateLoadForLocalPlayer() && _characterRenderer->Character().IsLocalPlayer()))
            LoadImmediate();
        else if (!IsLoading())
            LoadAsync();
    }
    // Still false after a failed immediate load. After LoadAsync, the fade is left to
    // OnAnimClipLoaded.
    if (IsLoaded()) CrossFade(_crossFadeTime);
}

void CharacterAnimationState::PlayOverlay(CharacterTask& task, const engine::SceneObject& part) {
    AnimationManager().HandlePlay(*_animClipAsset);
    _task = base::Ref(&task);
    // There is no background path here: the settings aren't asked, and LoadImmediate also takes
    // over from a background load that is still running.
    if (!IsLoaded() && _bundle->IsLoaded()) LoadImmediate();
    if (IsLoaded()) _characterRenderer->Animation()->PlayOverlay(_animClipAsset->GetData(), part);
}

void CharacterAnimationState::UpdateTime() {
    if (IsLoaded() && IsTaskUsed()) _data->Time = _task->Time();
}
void CharacterAnimationState::UpdateSpeed() {
    // A task that changes to speed 2 is shown at 1.4, one that changes to 0.5 at 0.5.
    if (IsLoaded() && IsTaskUsed()) _data->Speed = std::min(_task->Speed(), MaxSpeed);
}

void CharacterAnimationState::ShowDelayed(float seconds) {
    // With a delay of 0.3 and the task at 0.2 seconds, the result is 0 instead of -0.1, so the
    // clip stays at its start until the task has caught up.
    if (IsLoaded() && IsTaskUsed()) _data->Time = std::max(_task->Time() - seconds, 0.0f);
}

// Needs _data and _task, so it may only be called in the state Loaded and after a task has been
// set.
void CharacterAnimationState::CrossFade(float seconds) {
    _data->Time = _task->Time();
    _data->Speed = _task->Speed();
    _characterRenderer->Animation()->CrossFade(Name(), seconds);
}

void CharacterAnimationState::LoadAsync() {
    _state = State::Loading;
    // Subscribes before the load starts, so that the event can't be missed. If another state has
    // already started loading the asset, listening is enough.
    _animClipAsset->EventLoaded += ViewMethod<&CharacterAnimationState::OnAnimClipLoaded>(this);
    if (!_animClipAsset->IsLoading()) _animClipAsset->LoadAsync();
}
/// Plays the clip if the character hasn't started another one since. The task doesn't matter: it may have finished, and
/// that of cheering never runs.
void CharacterAnimationState::OnAnimClipLoaded(Clip&) {
    FinishLoading();
    if (_characterRenderer->CurrentAnimation() == this) CrossFade(_crossFadeTime);
}

void CharacterAnimationState::LoadImmediate() {
    // Without this, the event of a background load would call FinishLoading again, and the clip
    // would be added and counted twice.
    StopLoading();
    try {
        if (!_animClipAsset->IsLoaded()) _animClipAsset->LoadImmediate();
    } catch (const base::Exception& error) {
        // The flag is shared by all states, so later failures of other clips stay silent, too. The
        // state remains Unloaded, and the next play tries again.
        if (!std::exchange(_hasMissingAnimations, true))
            GameProgram().SaveClientCrashLog(base::Format("Failed to immediately load animation: {0} Exception: {1}",
                                                          Name(), std::string(error.what())));
        return;
    }
    FinishLoading();
}

void CharacterAnimationState::StopLoading() {
    if (!IsLoading()) return;
    _animClipAsset->EventLoaded -= ViewMethod<&CharacterAnimationState::OnAnimClipLoaded>(this);
    _state = State::Unloaded;
}

void CharacterAnimationState::FinishLoading() {
    // Sets the state to Unloaded if a background load was running, so Loaded must be assigned
    // after it.
    StopLoading();
    _state = State::Loaded;
    engine::Animation& animation = *_characterRenderer->Animation();
    animation.AddClip(_animClipAsset->GetData(), Name());
    _data = animation.State(Name());
    _data->Wrap = ToWrapMode(_task->GetDesc().m_type);
    // One reference per loaded state, however often the clip is played; Unload gives it back.
    _animClipAsset->IncRefCount();
    AnimationManager().HandleStateLoad(*this, *_animClipAsset);
}

void CharacterAnimationState::Unload() {
    StopLoading();
    if (!IsLoaded()) return;
    // The renderer may be gone by now, but the reference count and the manager's lists must be
    // corrected all the same.
    if (_characterRenderer) _characterRenderer->Animation()->RemoveClip(Name());
    _state = State::Unloaded;
    _data = nullptr;
    _animClipAsset->DecRefCount();
    AnimationManager().HandleStateUnload(*this, *_animClipAsset);
}

void CharacterAnimationState::Dispose() {
    Unload();
    _animClipAsset = nullptr;
    _bundle = nullptr;
    _characterRenderer = nullptr;
    _task = nullptr;
}

// ---- All clips of a battle

void CharacterAnimationManager::Init() {
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(_settings, "_settings");
    _tickTimeLeft = _settings->UnloadTickInterval();
}

void CharacterAnimationManager::DeInit() {
    _stats = {};
    _usedAnimations.Clear();
    _statesByAnimation.Clear();
}

CharacterAnimationManager::AssetStats* CharacterAnimationManager::StatsOf(const Clip& clip) {
    return _settings->CollectStats() ? &_stats.StatsByAsset.GetOrAdd(clip.GetName()) : nullptr;
}

void CharacterAnimationManager::HandlePlay(const Clip& clip) {
    // Counts attempts: both play methods call this before they know whether the clip can be shown.
    if (AssetStats* const stats = StatsOf(clip)) stats->PlayAttempts++;
}

void CharacterAnimationManager::HandleStateLoad(CharacterAnimationState& state, Clip& clip) {
    if (AssetStats* const stats = StatsOf(clip)) {
        _stats.AssetLoadAttempts++;
        stats->LoadAttempts++;
    }
    const base::Ref<Clip> key(&clip);
    CurrentUsageState* usage = _statesByAnimation.Find(key);
    if (!usage) {
        // The list and the dictionary must hold the same clips, since Tick walks the list and
        // UnloadIfUnused looks each clip up in the dictionary.
        _usedAnimations.Add(key);
        _statesByAnimation.Add(key, {});
        usage = _statesByAnimation.Find(key);
    }
    usage->LastUsedTime = float(engine::Time::Game());
    usage->States.Add(base::Ref(&state));
}

void CharacterAnimationManager::HandleStateUnload(CharacterAnimationState& state, Clip& clip) {
    if (AssetStats* const stats = StatsOf(clip)) {
        _stats.AssetUnloadAttempts++;
        stats->UnloadAttempts++;
    }
    const base::Ref<Clip> key(&clip);
    CurrentUsageState* const usage = _statesByAnimation.Find(key);
    // DeInit clears the dictionary without unloading anything, so states that are unloaded later
    // find no entry.
    if (!usage) return;
    usage->States.Remove(base::Ref(&state));
    if (!usage->States.empty()) return;
    _statesByAnimation.Remove(key);
    _usedAnimations.Remove(key);
}

void CharacterAnimationManager::Tick() {
    _tickTimeLeft -= engine::Time::FrameTime();
    if (_tickTimeLeft > 0) return;
    _tickTimeLeft = _settings->UnloadTickInterval();
    int32_t unloaded = 0;
    // Runs backwards because an unloaded clip leaves the list. With a maximum of 0, one clip goes
    // per interval: the count is 0 at the first test and 1 after the first success.
    for (int32_t i = _usedAnimations.Count() - 1; i >= 0 && unloaded <= _settings->MaxUnloadedAnimationsPerTick(); i--)
        unloaded += UnloadIfUnused(base::Ref(_usedAnimations[i]));
}

bool CharacterAnimationManager::UnloadIfUnused(const base::Ref<Clip>& clip) {
    CurrentUsageState& usage = _statesByAnimation[clip];
    const auto now = float(engine::Time::Game());
    if (clip->IsLoading() || std::ranges::any_of(usage.States, [](const auto& state) { return state->IsTaskUsed(); })) {
        usage.LastUsedTime = now;
        return false;
    }
    // With an unload time of 10 seconds, a clip last seen in use at 30 is kept at 40 and unloaded
    // by the first check after that.
    if (!_settings->AlwaysUnloadUnused() && now - usage.LastUsedTime <= _settings->UnloadUnusedTime()) return false;
    UnloadAnimation(usage, *clip);
    return true;
}

// Unloading the last state removes the dictionary entry and `usage` with it, so neither this
// method nor its caller may use it after the loop.
void CharacterAnimationManager::UnloadAnimation(CurrentUsageState& usage, Clip& clip) {
    const BXList<base::Ref<CharacterAnimationState>> states = usage.States; // each removes itself
    for (int32_t i = states.Count() - 1; i >= 0; i--) states[i]->Unload();
    clip.TryUnload(/*force*/ true);
}

void CharacterAnimationManager::LogAnimationStats() const {
    // Has to be called before DeInit, which resets the numbers.
    BX::Core::Logger::LogWarning("CharacterAnimationManager", BX::Core::Serialization::JsonSerializer::ToJson(_stats));
}

namespace ZR_Client {

DESCRIBE(SecondaryAnimationPlayer, Base<engine::Component>, _secondaryAnimation, _crossfadeTime,
         OPERATION(PlaySecondaryAnimation))

void SecondaryAnimationPlayer::PlaySecondaryAnimation(std::string_view animationName) {
    _secondaryAnimation->CrossFade(animationName, _crossfadeTime);
}

}
