/*
 * Moves each layer of a state machine through time, blends the clips into one pose and reports
 * state changes. Play only stores a request; Advance then moves the clips, takes the request or
 * else the first satisfied transition, and adds the layer to the pose. Events are gathered
 * meanwhile and raised once all layers are done. Layers point into the design's states, so Prepare
 * rebuilds them when the design is replaced.
 */
#include "engine/animation/StateMachine.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(StateMachineDesign::State, Name, Clip, Speed)
DESCRIBE(StateMachineDesign::Condition, Parameter, Test, Value)
DESCRIBE(StateMachineDesign::Transition, From, To, When, AfterRounds, FadeSeconds)
DESCRIBE(StateMachineDesign::Layer, States, Transitions)
DESCRIBE(StateMachineDesign, Base<Asset>, Layers)
DESCRIBE(StateMachine, Base<Component>, Design, Speed)

static float LengthOf(const StateMachineDesign::State& state) { return state.Clip ? state.Clip->Length : 0; }

// FNV-1a with 32 bits. The cast to uint8_t keeps the hash of non-ASCII names the same whether char
// is signed or not.
int32_t StateMachine::HashOf(std::string_view state) {
    uint32_t hash = 2166136261;
    for (const char character : state) hash = (hash ^ uint8_t(character)) * 16777619;
    return int32_t(hash);
}

void StateMachine::OnEngineEnabled() { Animations::Current().Add(*this); }
void StateMachine::OnEngineDisabled() { Animations::Current().Remove(*this); }

// Compares only the reference, so nothing restarts while the design stays the same. A new design
// discards all playback and the cached track targets; parameters survive.
void StateMachine::Prepare() {
    if (m_prepared == Design) return;
    m_prepared = Design;
    m_trackTargets.clear();
    m_layers.assign(Design ? size_t(Design->Layers.Count()) : 0, {});
}

// ---- Requests from code

template <class F> void StateMachine::Request(int32_t layer, float normalizedTime, F isWanted) {
    Prepare();
    if (layer < 0 || layer >= int32_t(m_layers.size())) return;
    // The loop doesn't stop at a match: of several, the last one counts. A later request replaces
    // one that is still waiting.
    for (const State& state : Design->Layers[layer].States)
        if (isWanted(state)) m_layers[layer].Requested = Playing{&state, normalizedTime * LengthOf(state)};
}

void StateMachine::Play(std::string_view state, int32_t layer, float normalizedTime) {
    Request(layer, normalizedTime, [&](const State& candidate) { return candidate.Name == state; });
}
void StateMachine::Play(int32_t stateHash, int32_t layer, float normalizedTime) {
    Request(layer, normalizedTime, [&](const State& candidate) { return HashOf(candidate.Name) == stateHash; });
}

float StateMachine::Number(const std::string& name) const {
    const auto found = m_parameters.find(name);
    return found == m_parameters.end() ? 0 : found->second.Value;
}

const std::string& StateMachine::StateName(int32_t layer) const {
    static const std::string none;
    const bool isPlaying = layer >= 0 && layer < int32_t(m_layers.size()) && m_layers[layer].Current.State;
    return isPlaying ? m_layers[layer].Current.State->Name : none;
}

// Time isn't wrapped at the end of a loop: 3 seconds into a clip of 2 seconds gives 1.5. A state
// of length 0 reports plain seconds.
float StateMachine::NormalizedTime(int32_t layer) const {
    if (StateName(layer).empty()) return 0;
    const Playing& playing = m_layers[layer].Current;
    const float length = LengthOf(*playing.State);
    return length > 0 ? playing.Time / length : playing.Time;
}

// ---- Update

void StateMachine::Advance(float seconds) {
    Prepare();
    if (!Design) return;
    m_pose.Begin();
    m_changes.clear();
    for (size_t i = 0; i < m_layers.size(); ++i) {
        const StateMachineDesign::Layer& design = Design->Layers[i];
        Layer& layer = m_layers[i];
        if (!layer.Current.State && !design.States.empty()) Enter(layer, {&design.States[0]}, 0);
        if (!layer.Current.State) continue;
        for (Playing* playing : {&layer.Current, &layer.Previous})
            if (playing->State) AdvanceClip(*playing, seconds * Speed * playing->State->Speed);
        layer.FadeLeft = std::max(layer.FadeLeft - seconds, 0.f);
        // The exchange clears the request, so it is used once. It takes precedence over
        // transitions and enters without a fade, even if its state is already current.
        if (const auto requested = std::exchange(layer.Requested, {}))
            Enter(layer, *requested, 0);
        else
            ApplyTransitions(design, layer);
        m_changes.push_back({&EventUpdated, layer.Current.State->Name});
        Blend(layer);
    }
    m_pose.Apply();
    // Handlers may call Play or replace Design, which can rebuild m_layers, so they run after the
    // loop. The copied names stay valid even then.
    for (const Change& change : m_changes) change.Event->SafeInvoke(change.State);
    AnimationClip::Call(std::exchange(m_events, {}), GetObject());
}

void StateMachine::AdvanceClip(Playing& playing, float seconds) {
    const float previousTime = std::exchange(playing.Time, playing.Time + seconds);
    if (const auto& clip = playing.State->Clip) clip->CollectEvents(previousTime, playing.Time, clip->Wrap, m_events);
}

void StateMachine::ApplyTransitions(const StateMachineDesign::Layer& design, Layer& layer) {
    const auto transition =
        std::ranges::find_if(design.Transitions, [&](const auto& candidate) { return IsSatisfied(candidate, layer); });
    if (transition == design.Transitions.end()) return;
    const auto next = std::ranges::find(design.States, transition->To, &State::Name);
    if (next == design.States.end()) return;
    // Parameters are shared by all layers: a trigger that layer 0 uses up here is already reset
    // when layer 1 is tested in the same frame.
    for (const StateMachineDesign::Condition& condition : transition->When)
        if (Parameter& parameter = m_parameters[condition.Parameter]; parameter.IsTrigger) parameter.Value = 0;
    Enter(layer, {&*next}, transition->FadeSeconds);
}

bool StateMachine::IsSatisfied(const StateMachineDesign::Transition& transition, const Layer& layer) const {
    const State& current = *layer.Current.State;
    // Without `From`, the transition starts in any other state.
    if (transition.From.empty() ? transition.To == current.Name : transition.From != current.Name) return false;
    // With 0.5 rounds and a clip of 2 seconds, the transition waits until 1 second. Without a clip
    // the length is 0, so it doesn't wait.
    if (transition.AfterRounds && layer.Current.Time < *transition.AfterRounds * LengthOf(current)) return false;
    return std::ranges::all_of(transition.When, [&](const StateMachineDesign::Condition& condition) {
        const float value = Number(condition.Parameter);
        switch (condition.Test) {
        case ParameterTest::IsSet: return value != 0;
        case ParameterTest::IsNotSet: return value == 0;
        case ParameterTest::IsAbove: return value > condition.Value;
        case ParameterTest::IsBelow: return value < condition.Value;
        case ParameterTest::Equals: return value == condition.Value;
        }
        return false;
    });
}

void StateMachine::Enter(Layer& layer, Playing next, float fadeSeconds) {
    if (layer.Current.State) m_changes.push_back({&EventLeft, layer.Current.State->Name});
    m_changes.push_back({&EventEntered, next.State->Name});
    // Only the current state can fade out. If it was itself still fading in, the state before it
    // is dropped.
    layer.Previous = fadeSeconds > 0 ? layer.Current : Playing();
    layer.Current = next;
    layer.FadeLeft = layer.FadeSeconds = fadeSeconds;
}

void StateMachine::Blend(const Layer& layer) {
    // Falls from 1 to 0: with 0.2 of 0.5 seconds left, the previous clip has weight 0.4 and the
    // current one 0.6.
    const float previousWeight = layer.FadeSeconds > 0 ? layer.FadeLeft / layer.FadeSeconds : 0;
    const auto add = [&](const Playing& playing, float weight) {
        if (!playing.State || !playing.State->Clip || weight <= 0) return;
        const AnimationClip& clip = *playing.State->Clip;
        const auto [targets, isNew] = m_trackTargets.try_emplace(&clip);
        if (isNew) targets->second = m_pose.Bind(GetObject(), clip);
        const bool isLoop = clip.Wrap == WrapMode::Loop && clip.Length > 0;
        // After 5 seconds, a looping clip of 2 seconds is sampled at 1; other clips hold their
        // end. The length check above matters because fmod by 0 gives NaN.
        const float time = isLoop ? std::fmod(playing.Time, clip.Length) : std::min(playing.Time, clip.Length);
        m_pose.Add(clip, targets->second, time, weight);
    };
    add(layer.Previous, previousWeight);
    add(layer.Current, 1 - previousWeight);
}

}
