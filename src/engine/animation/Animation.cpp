/*
 * Plays named clips on an object by blending their poses. Play and CrossFade only set up the
 * states' weights and fades; Advance does the rest in each frame. It moves times and weights on
 * and collects events, sets the pose with Sample, stops what has ended, starts the next queued
 * clip and raises the events last. Sample blends the playing states, then the kept pose, then the
 * overlay.
 */
#include "engine/animation/Animation.h"

#include "base/Describe.h"
#include "base/Unhandled.h"

namespace engine {

DESCRIBE(Animation, Base<Component>, Clip, Clips, PlaysAutomatically)

// ---- A single clip

float AnimationState::TimeInClip() const {
    if (Wrap != WrapMode::Loop || Length() <= 0) return std::clamp(Time, 0.0f, Length());
    // fmod keeps the sign of Time, so a loop that runs backwards needs the length added: with a
    // length of 1, 2.5 gives 0.5 and -0.25 gives 0.75.
    const float rest = std::fmod(Time, Length());
    return rest < 0 ? rest + Length() : rest;
}

void AnimationState::Stop() noexcept {
    m_isPlaying = false;
    Weight = m_fade = Time = 0;
}

// ---- Clips by name

Animation::Animation() = default;
Animation::~Animation() = default;

const std::vector<base::Ref<AnimationState>>& Animation::States() const {
    // The flag is set before the clips are added, because add calls State, which calls States
    // again. A name that is already taken is skipped, so a default clip that is also in Clips gets
    // one state.
    if (!std::exchange(m_hasStates, true)) {
        const auto add = [&](const base::Ref<AnimationClip>& clip) {
            if (clip && !State(clip->Name())) m_states.push_back(base::Make<AnimationState>(clip->Name(), clip));
        };
        for (const base::Ref<AnimationClip>& clip : Clips) add(clip);
        add(Clip);
    }
    return m_states;
}

base::Ref<AnimationState> Animation::State(std::string_view name) const {
    const auto& states = States();
    const auto found =
        std::ranges::find(states, name, [](const auto& state) -> std::string_view { return state->Name; });
    return found == states.end() ? nullptr : *found;
}

void Animation::AddClip(base::Ref<AnimationClip> clip, std::string name) {
    // The lookup also creates the states of the designers' clips, so these come first. The new
    // clip must not be null, since the state's constructor reads its Wrap.
    RemoveClip(name);
    m_states.push_back(base::Make<AnimationState>(std::move(name), std::move(clip)));
}

void Animation::RemoveClip(std::string_view name) {
    const auto state = State(name);
    if (!state) return;
    state->Stop();
    std::erase(m_states, state);
    std::erase_if(m_queue, [&](const Queued& queued) { return queued.State == state; });
}

// ---- Playing

bool Animation::Play(std::string_view name) {
    const auto state = State(name);
    if (!state) return false;
    const bool hasEnded = state->Wrap != WrapMode::Loop && state->Speed > 0 && state->Time >= state->Length();
    if (hasEnded) state->Time = 0;
    m_queue.clear();
    Start(*state, 0);
    return true;
}
void Animation::CrossFade(std::string_view name, float seconds) {
    constexpr float MinVisibleJump = 0.1f; // in seconds
    const auto state = State(name);
    if (!state) return;
    const bool isVisible = state->m_isPlaying && state->Weight > 0;
    if (isVisible && seconds > 0 && std::abs(state->TimeInClip() - state->m_shownTime) > MinVisibleJump) {
        // The clip's time was changed. Fading from the previous pose hides the jump.
        m_pose.Keep();
        // The kept pose starts at full weight and is gone after the same time as the fade: over
        // 0.2 s, it loses 5 per second.
        m_keptPoseWeight = 1;
        m_keptPoseFade = 1 / seconds;
    }
    m_queue.clear();
    Start(*state, seconds);
}
void Animation::CrossFadeQueued(std::string_view name, float seconds) {
    const auto state = State(name);
    if (!state) return;
    if (IsPlaying())
        m_queue.push_back({state, seconds});
    else
        Start(*state, seconds);
}

void Animation::Start(AnimationState& state, float fadeSeconds) {
    for (const auto& other : m_states) {
        if (other == &state || !other->m_isPlaying) continue;
        // The rate depends on the current weight, so that each clip reaches 0 after fadeSeconds:
        // from 0.5 in 0.2 s, it is -2.5 per second.
        if (fadeSeconds > 0)
            other->m_fade = -other->Weight / fadeSeconds;
        else
            other->Stop();
    }
    // Must be worked out before m_isPlaying is set below, or IsPlaying would be true in any case.
    // If nothing is playing, there is nothing to fade from, and the state gets its full weight at
    // once.
    const bool isAlone = fadeSeconds <= 0 || !IsPlaying();
    state.m_isPlaying = true;
    if (isAlone) state.Weight = 1;
    state.m_fade = isAlone ? 0 : (1 - state.Weight) / fadeSeconds;
}

void Animation::StartQueued() {
    if (m_queue.empty()) return;
    const Queued next = m_queue.front();
    for (const auto& state : m_states) {
        const float timeLeft = state->Speed < 0 ? state->Time : state->Length() - state->Time;
        // timeLeft is in clip time, so the fade is scaled by the speed: at speed 2, a fade of 0.3
        // s starts 0.6 s of clip time before the end. A looping or holding clip never counts as
        // ending and keeps the queue waiting until it fades out or stops.
        const bool isEnding = state->Wrap == WrapMode::Once && timeLeft <= next.Fade * std::abs(state->Speed);
        if (state->m_isPlaying && state->m_fade >= 0 && !isEnding) return;
    }
    m_queue.erase(m_queue.begin());
    Start(*next.State, next.Fade);
}

void Animation::PlayOverlay(base::Ref<AnimationClip> clip, const SceneObject& part, float seconds) {
    Pose::TrackTargets targets = m_pose.Bind(part, *clip);
    const float length = clip->Length;
    m_overlay = {std::move(clip), std::move(targets), /*fade*/ seconds, /*time*/ 0, /*end*/ length};
}
void Animation::FadeOutOverlay() {
    // Moves the end so that the fade-out continues from the current weight: with Fade 0.2 and Time
    // 0.1, the weight is 0.5 and End becomes 0.2. The minimum keeps a clip that is already fading
    // out from lasting longer.
    if (m_overlay.Clip) m_overlay.End = std::min(m_overlay.End, m_overlay.Time + m_overlay.Weight() * m_overlay.Fade);
}

void Animation::Stop() {
    m_queue.clear();
    m_keptPoseWeight = 0;
    m_overlay = {};
    for (const auto& state : m_states) state->Stop();
}
void Animation::Stop(std::string_view name) {
    if (const auto state = State(name)) state->Stop();
}
void Animation::Rewind() {
    for (const auto& state : m_states) state->Time = 0;
}
void Animation::Rewind(std::string_view name) {
    if (const auto state = State(name)) state->Time = 0;
}
bool Animation::IsPlaying() const {
    return std::ranges::any_of(m_states, [](const auto& state) { return state->m_isPlaying; });
}
bool Animation::IsPlaying(std::string_view name) const {
    const auto state = State(name);
    return state && state->m_isPlaying;
}

void Animation::Sample() {
    m_pose.Begin();
    for (const auto& state : m_states) {
        if (!state->m_isPlaying || state->Weight <= 0) continue;
        // Bound when the clip is first shown, then reused.
        if (!state->m_targets) state->m_targets = m_pose.Bind(GetObject(), *state->Clip);
        state->m_shownTime = state->TimeInClip();
        m_pose.Add(*state->Clip, *state->m_targets, state->m_shownTime, state->Weight);
    }
    if (m_keptPoseWeight > 0) m_pose.BlendKept(m_keptPoseWeight);
    if (m_overlay.Clip) m_pose.Overlay(*m_overlay.Clip, m_overlay.Targets, m_overlay.Time, m_overlay.Weight());
    m_pose.Apply();
}

// ---- Update

void Animation::Advance(float seconds) {
    if (!IsPlaying()) return;
    m_keptPoseWeight = std::max(0.0f, m_keptPoseWeight - m_keptPoseFade * seconds);
    if (m_overlay.Clip && (m_overlay.Time += seconds) >= m_overlay.End) m_overlay = {};
    m_events.clear();
    for (const auto& state : m_states)
        if (state->m_isPlaying) AdvanceState(*state, seconds);
    Sample();
    for (const auto& state : m_states) { // after Sample, so that a clip that ends leaves its last pose
        const bool isOver = state->Speed < 0 ? state->Time <= 0 : state->Time >= state->Length();
        const bool hasFadedOut = state->m_fade < 0 && state->Weight <= 0;
        if (state->m_isPlaying && (hasFadedOut || (state->Wrap == WrapMode::Once && isOver))) state->Stop();
    }
    StartQueued();
    // The list is moved out first, so an operation that advances this animation again can't clear
    // the events being called.
    AnimationClip::Call(std::exchange(m_events, {}), GetObject());
}

void Animation::AdvanceState(AnimationState& state, float seconds) {
    const float previousTime = state.Time;
    state.Time += seconds * state.Speed;
    state.Weight = std::clamp(state.Weight + state.m_fade * seconds, 0.0f, 1.0f);
    // The range starts at the time just before this step, so a jump made by the caller raises no
    // events for the part it skipped.
    state.Clip->CollectEvents(previousTime, state.Time, state.Wrap, m_events);
}

void Animation::OnEngineEnabled() {
    Animations::Current().Add(*this);
    if (PlaysAutomatically) Play();
}
void Animation::OnEngineDisabled() { Animations::Current().Remove(*this); }

// ---- All animated components

void Animations::Advance(float seconds) {
    // Components that are added during the loop get their first update in the next frame.
    m_updating = m_animated;
    for (const Handle<IAnimated>& animated : m_updating)
        if (animated) base::Unhandled::RunVisual([&] { animated->Advance(seconds); });
}

}
