/*
 * Keeps a state for each named clip and turns the passing of time into poses and events. Play and
 * the fades only choose the main state and how fast it gains weight. Advance then shifts the
 * weights, moves the times, collects events, hands the playing clips to the mixer and ends those
 * that are over, after which the queue may go on. RaiseEvents belongs after Advance, since it
 * calls what Advance has left in m_events.
 */
#include "engine/animation/ClipPlayer.h"

#include "base/Describe.h"
#include "engine/animation/Animations.h"

namespace engine {

DESCRIBE(ClipPlayer, Base<Component>, Clips, PlaysAutomatically, OPERATION(Play))

WrapMode ClipState::ActualWrap() const {
    const WrapMode wrap = Wrap == WrapMode::Default ? Clip->Wrap : Wrap;
    return wrap == WrapMode::Default ? WrapMode::Once : wrap;
}

// Doesn't rewind: OnEngineDisabled leaves times and weights as they are, so the first clip goes on
// from the time its state still has.
void ClipPlayer::OnEngineEnabled() {
    Animations::Current().Add(*this);
    if (PlaysAutomatically) Play();
}
void ClipPlayer::OnEngineDisabled() { Animations::Current().Remove(*this); }

// ---- Clips

BXList<base::Ref<ClipState>>& ClipPlayer::EnsureStates() const {
    // The flag is set before the loop because Add comes back here, and the two would otherwise
    // call each other without end. Clips is read just this once; what is put there later needs
    // Add. Of two clips with the same name, the later one stays.
    if (!std::exchange(m_hasStates, true))
        for (const base::Ref<Clip>& clip : Clips)
            if (clip) const_cast<ClipPlayer*>(this)->Add(clip, clip->Name());
    return m_states;
}

// A new state goes to the end even if it replaces one, which can change what Play takes as the
// usual clip.
ClipState& ClipPlayer::Add(base::Ref<Clip> clip, std::string name) {
    EnsureStates();
    Remove(name);
    const auto state = base::Make<ClipState>();
    state->Name = std::move(name);
    state->Clip = std::move(clip);
    m_states.Add(state);
    return *state;
}

void ClipPlayer::Remove(std::string_view name) {
    // Keeps the state alive until the end of the method, while m_main, the queue and the list let
    // go of it.
    const base::Ref<ClipState> state = State(name);
    if (!state) return;
    End(*state);
    std::erase_if(m_queue, [&](const Queued& queued) { return queued.State == state; });
    // The mixer knows clips by their address, which another clip could get once this one is gone.
    // If a second state has the same clip, it is simply bound anew.
    if (m_mixer) m_mixer->Forget(*state->Clip);
    m_states.Remove(state);
}

base::Ref<ClipState> ClipPlayer::State(std::string_view name) const {
    const auto& states = EnsureStates();
    const auto found = std::ranges::find_if(states, [&](const auto& state) { return state->Name == name; });
    return found == states.end() ? nullptr : *found;
}

// ---- Playing

void ClipPlayer::Play(std::string_view name) {
    const auto& states = EnsureStates();
    const base::Ref<ClipState> state = !name.empty() ? State(name) : states.empty() ? nullptr : states[0];
    if (!state) return;
    m_queue.clear();
    Begin(*state, 0);
}

void ClipPlayer::CrossFade(std::string_view name, float seconds) {
    const base::Ref<ClipState> state = State(name);
    if (!state) return;
    m_queue.clear();
    // With nothing to fade from, the state gets full weight at once.
    Begin(*state, IsPlaying() ? seconds : 0);
}

void ClipPlayer::CrossFadeQueued(std::string_view name, float seconds) {
    const base::Ref<ClipState> state = State(name);
    if (!state) return;
    if (IsPlaying())
        m_queue.push_back({state, seconds});
    else
        Begin(*state, 0);
}

void ClipPlayer::Begin(ClipState& state, float fadeSeconds) {
    state.IsPlaying = true;
    m_main = base::Ref<ClipState>(&state);
    // A fade of 0.5 seconds gives a speed of 2, so a frame of 0.1 seconds moves 0.2 of weight: the
    // main state goes from 0 to 0.2, another from 1 to 0.8.
    m_fadeSpeed = fadeSeconds > 0 ? 1 / fadeSeconds : 0;
    // Speed 0 makes the step 1, which gives the main state full weight and ends the others before
    // Begin returns.
    if (fadeSeconds <= 0) Fade(0);
}

/// Who has lost all weight ends.
void ClipPlayer::Fade(float seconds) {
    if (!m_main) return;
    const float step = m_fadeSpeed > 0 ? m_fadeSpeed * seconds : 1;
    m_main->Weight = std::min(m_main->Weight + step, 1.f);
    for (const auto& state : m_states) {
        if (state == m_main || !state->IsPlaying) continue;
        state->Weight -= step;
        if (state->Weight <= 0) End(*state);
    }
}

void ClipPlayer::End(ClipState& state) {
    state.IsPlaying = false;
    state.Weight = 0;
    state.Time = 0;
    if (m_main.Get() == &state) m_main = nullptr;
}

void ClipPlayer::Stop() {
    m_queue.clear();
    for (const auto& state : EnsureStates()) End(*state);
}
void ClipPlayer::Stop(std::string_view name) {
    if (const auto state = State(name)) End(*state);
}
void ClipPlayer::Rewind() {
    for (const auto& state : EnsureStates()) state->Time = 0;
}
void ClipPlayer::Rewind(std::string_view name) {
    if (const auto state = State(name)) state->Time = 0;
}

bool ClipPlayer::IsPlaying() const {
    return std::ranges::any_of(EnsureStates(), [](const auto& state) { return state->IsPlaying; });
}
bool ClipPlayer::IsPlaying(std::string_view name) const {
    const auto state = State(name);
    return state && state->IsPlaying;
}

// ---- The frame

/// Where in the clip a time lies that may have gone through it several times.
static float TimeInClip(const ClipState& state) {
    const float length = state.Length();
    if (state.ActualWrap() != WrapMode::Loop || length <= 0) return std::clamp(state.Time, 0.f, length);
    // The remainder has the sign of the time, so backward loops need the length added: at length
    // 2, a time of -0.5 becomes 1.5.
    const float rest = std::fmod(state.Time, length);
    return rest < 0 ? rest + length : rest;
}

void ClipPlayer::Sample() {
    if (!m_mixer) m_mixer.emplace(GetObject());
    for (const auto& state : EnsureStates())
        if (state->IsPlaying) m_mixer->Add(*state->Clip, TimeInClip(*state), state->Weight);
    m_mixer->Apply();
}

void ClipPlayer::Advance(float seconds) {
    if (!IsPlaying()) return;
    Fade(seconds);
    // References, because applying the pose can run callbacks that remove a state.
    std::vector<base::Ref<ClipState>> ended;
    for (const auto& state : m_states) {
        if (!state->IsPlaying) continue;
        Move(*state, seconds);
        const bool isOver = state->Speed < 0 ? state->Time <= 0 : state->Time >= state->Length();
        // Loop and HoldLast don't end by themselves, so what is queued waits until they are
        // stopped.
        if (isOver && state->ActualWrap() == WrapMode::Once) ended.push_back(state);
    }
    Sample(); // the last pose of those too
    for (const auto& state : ended) End(*state);
    if (m_queue.empty() || IsPlaying()) return;
    // A copy, since erasing the front would invalidate a reference to it.
    const Queued next = m_queue.front();
    m_queue.erase(m_queue.begin());
    Begin(*next.State, next.FadeSeconds);
}

void ClipPlayer::Move(ClipState& state, float seconds) {
    const float before = state.Time;
    // The time isn't wrapped for loops. CollectEvents needs the full span to see how many rounds a
    // frame went through.
    state.Time += seconds * state.Speed;
    if (!state.Clip->Events.empty() && state.Speed > 0) CollectEvents(state, before, state.Time);
}

void ClipPlayer::CollectEvents(const ClipState& state, float from, float to) {
    const float length = state.Length();
    const bool isLoop = state.ActualWrap() == WrapMode::Loop && length > 0;
    const float start = isLoop ? std::floor(from / length) * length : 0;
    for (float round = start; round <= to; round += length) {
        for (const Clip::Event& event : state.Clip->Events) {
            const float time = round + event.Time;
            // The start is left out because the frame before has covered it, except at 0, where no
            // frame came before. In a loop of length 2, going from 1.8 to 2.6 starts at round 0
            // and finds an event at 0.5 in round 2, as 2.5.
            if ((time > from || (time == from && from == 0)) && time <= to) m_events.push_back(event);
        }
        if (!isLoop) break;
    }
}

void ClipPlayer::RaiseEvents() {
    // The list is emptied first, so that an operation which makes this player collect events
    // doesn't change the list being walked.
    for (const Clip::Event& event : std::exchange(m_events, {})) {
        if (event.Text)
            GetObject().Call(event.Operation, *event.Text);
        else if (event.Number)
            GetObject().Call(event.Operation, *event.Number);
        else
            GetObject().Call(event.Operation);
    }
}

}
